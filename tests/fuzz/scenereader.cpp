// Damaged LightWave scenes: they load or they don't, and what loads can be played.
#include "engine3d/scenereader.h"

#include "base/log.h"
#include "tests/engine3d/modelfiles.h"
#include "tests/fuzz/seeds.h"

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    logSetSink([](std::string_view) {});
    sceneSetObjectLoader(
        [](std::string_view, std::string_view, float, float, float) { return objectCreate(); });
    const std::string text = make::packScene(
        {.lastFrame = 30,
         .objects = {{.file = "hull.lwo",
                      .keys = {{.frame = 0},
                               {.frame = 10, .position = {1, 2, 3}, .heading = 90, .linear = true},
                               {.frame = 20},
                               {.frame = 21}},
                      .repeats = true},
                     {.file = "hull.lwo", .parent = 1, .pivot = {1, 2, 3}},
                     {.joint = "arm", .parent = 2}}});
    fuzzSeed(*argc, *argv, "scene", {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    std::string fatal;
    const std::unique_ptr<Scene> scene(sceneReadText(nullptr, text, "", "", fatal));
    if (!scene) return 0;
    if (!sceneReadText(scene.get(), text, "", "", fatal)) return 0;
    const std::unique_ptr<Scene> instance(sceneCloneInstance(scene.get()));
    for (int animation : {0, 1}) {
        for (int direction : {1, -1}) {
            sceneSetAnimation(instance.get(), animation, direction);
            sceneSetPlaying(instance.get(), false);
            for (int frame = 0; frame < 40; ++frame) {
                sceneApplyFrame(instance.get());
                sceneAdvance(instance.get(), direction * (1 + frame));
            }
        }
    }
    sceneScale(instance.get(), 2);
    return 0;
}
