#include "engine3d/objectlights.h"

#include "engine3d/object.h"
#include "tests/engine3d/modelfiles.h"

#include <gtest/gtest.h>

namespace {

// A box with a lamp of this name a little above its top.
ObjectTree lampBox(std::vector<std::string> lampNames, ModelFiles& files) {
    make::Model model = boxModel({{.name = "Hull"}});
    for (std::string& name : lampNames) {
        model.surfaces.push_back({.name = std::move(name)});
        model.points.push_back({0, 2 + float(model.surfaces.size()), 0});
        model.polygons.push_back(
            {{uint16_t(model.points.size() - 1)}, uint16_t(model.surfaces.size() - 1)});
    }
    files.put("lamp.lwo", make::packModel(model));
    return ObjectTree(objectLoad("lamp.lwo", 0, 0, 0));
}

Vector lightOn(const Object3D* object, int polygon) {
    return object->vertexColours[static_cast<size_t>(object->polygons[polygon].firstSlot)];
}

}  // namespace

TEST(ObjectLights, GlobalOnesShineWhereTheirModelIs) {
    ModelFiles files;
    lightSetLocationHook([](const Location& place) { return place.sector[0] == 4; });
    ObjectTree object = lampBox({"$star:255,0,51:500:0.75:2:8", "$bare:"}, files);
    ASSERT_EQ(object->lights.size(), 2u);
    const Light& star = *object->lights[0];
    EXPECT_FLOAT_EQ(star.blue, 0.2f);
    EXPECT_EQ(star.range, 500);
    EXPECT_TRUE(star.flags.has(LightFlag::flickers));
    EXPECT_EQ(object->lights[1]->range, 0);

    const ObjectTree clone(objectClone(object.get()));
    ASSERT_EQ(clone->lights.size(), 2u);
    lightUpdateActive();
    EXPECT_TRUE(lightActive().empty());
    clone->lights[0]->location.sector[0] = 4;
    lightUpdateActive();
    EXPECT_EQ(lightActive().size(), 1u);
    object.reset();
    EXPECT_EQ(lightCount(), 2);
}

TEST(ObjectLights, AttachedOnesGoOutWithTheirPart) {
    ModelFiles files;
    const ObjectTree object = lampBox({"001_Mast_FIXED!lamp:255,255,255:8:3:50"}, files);
    ASSERT_TRUE(object->attachedLights);
    constexpr int top = 3, bottom = 2;
    EXPECT_GT(lightOn(object.get(), top).x, 0);
    EXPECT_EQ(lightOn(object.get(), bottom), Vector());
    const auto slot = static_cast<size_t>(object->polygons[top].firstSlot);
    EXPECT_EQ(object->vertexFlags[slot], 3);

    const ObjectTree clone(objectClone(object.get()));
    objectUpdateLights(clone.get(), "Mast");
    EXPECT_NEAR(lightOn(clone.get(), top).x, 0, 1e-6);
    EXPECT_GT(lightOn(object.get(), top).x, 0);
    const Vector before = lightOn(object.get(), top);
    objectPrelight(object.get());  // again, as after a change of its polygons
    EXPECT_EQ(lightOn(object.get(), top), before);
}

TEST(ObjectLights, SpotsShineTowardTheirSecondPoint) {
    ModelFiles files;
    const ObjectTree away = lampBox({"spot-d:255,255,255:8:0:50:30", "spot-D"}, files);
    ASSERT_TRUE(away->attachedLights);
    EXPECT_EQ((*away->attachedLights)[0].spotClass, 2);
    EXPECT_EQ(lightOn(away.get(), 3), Vector());  // the second point lies above
    const ObjectTree lost = lampBox({"$star:1,1,1:5:1", "spot-d:255,255,255:8"}, files);
    EXPECT_FALSE(lost->attachedLights);
    EXPECT_TRUE(lost->lights.empty());
    EXPECT_EQ(lightCount(), 0);
}
