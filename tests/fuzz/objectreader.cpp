// Damaged LightWave objects: they load or they don't, and what loads can be used.
#include "engine3d/objectreader.h"

#include "base/log.h"
#include "engine3d/light.h"
#include "engine3d/objecthit.h"
#include "tests/engine3d/modelfiles.h"
#include "tests/fuzz/seeds.h"

namespace {

// Made when it is first asked for: the library's own state has to be there before.
ModelFiles& files() {
    static ModelFiles the;
    return the;
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    make::Model model = boxModel({{.name = "012_Wing_FIXED_Hull_BROKEN_20_5",
                                   .luminosity = 0.5f,
                                   .smoothAngle = 1.0f,
                                   .texture = make::Texture{.image = "hull.pcx"}},
                                  {.name = "001_Mast!lamp-d[Phot]:255,255,255:8:3:50:30"},
                                  {.name = "lamp-D"},
                                  {.name = "$star:255,0,51:500:0.75:2:8:45"}});
    for (uint16_t i = 1; i < 4; ++i) model.polygons.push_back({{i}, i});
    fuzzSeed(*argc, *argv, "all", make::packModel(model));
    for (make::Mapping mapping : {make::Mapping::cylindrical, make::Mapping::spherical}) {
        model.surfaces[0].texture->mapping = mapping;
        fuzzSeed(*argc, *argv, mapping == make::Mapping::cylindrical ? "round" : "ball",
                 make::packModel(model));
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string fatal;
    files().pictures.clear();
    // The reader itself, and then all that the game makes of a model.
    if (!ObjectTree(objectReadLWOB("model_1_2.lwo", {data, size}, fatal))) return 0;
    files().put("model.lwo", Bytes(data, data + size));
    const ObjectTree object(objectLoad("model.lwo", 0, 0, 0));
    const ObjectTree clone(objectClone(object.get()));
    objectUpdateLights(clone.get(), "Wing");
    lightUpdateActive();
    int polygon;
    Object3D* hit;
    objectRayHit({0, 0, -9}, {0, 0, 1}, clone.get(), polygon, hit, 0);
    objectSphereHit({0, 0, -1}, clone.get(), 0.5f, 1);
    objectScale(clone.get(), 2, 2, 2);
    if (object->points.size() < 100) objectsPolygonsIntersect(object.get(), clone.get());
    return 0;
}
