#include "engine3d/scene.h"

#include "engine3d/scenereader.h"
#include "tests/engine3d/modelfiles.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {

using SceneOwner = std::unique_ptr<Scene, void (*)(Scene*)>;

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        files.put("obj/hull.lwo", box({.name = "Hull"}));
        files.put("obj/dish.lwo", box({.name = "Dish"}, 0.5f));
        sceneSetObjectLoader(
            [this](std::string_view path, std::string_view, float x, float y, float z) {
                loaded.emplace_back(path);
                return objectLoad(path, x, y, z);
            });
        objectLibServices().frameTimeMs = [this] { return frameMs; };
    }
    ~SceneTest() override { objectLibServices() = {}; }

    SceneOwner load(const make::Scene& scene, Scene* into = nullptr) {
        return load(make::packScene(scene), into);
    }
    SceneOwner load(const std::string& text, Scene* into = nullptr) {
        fatal.clear();
        return SceneOwner(sceneReadText(into, text, "", "", fatal),
                          into ? [](Scene*) {} : sceneFree);
    }
    static make::SceneObject moving(std::vector<make::MotionKey> keys, bool repeats = false) {
        return {.file = "hull.lwo", .keys = std::move(keys), .repeats = repeats};
    }
    float xAt(Scene* scene, int frame) {
        scene->current()->currentFrame = frame;
        sceneApplyFrame(scene);
        return scene->objects[0]->position.x;
    }

    ModelFiles files;
    std::vector<std::string> loaded;
    std::string fatal;
    int frameMs = 0;
};

}  // namespace

TEST_F(SceneTest, ObjectsHangOnEachOtherAndShareModels) {
    const SceneOwner scene =
        load({.objects = {{.file = "hull.lwo"},
                          {.file = "dish.lwo", .parent = 1, .pivot = {1, 2, 3}},
                          {.file = "Hull.lwo", .parent = 2},
                          {.joint = "arm", .parent = 9},
                          {.joint = "arm", .parent = 5}}});
    ASSERT_TRUE(scene) << fatal;
    EXPECT_EQ(loaded, (std::vector<std::string>{"obj/hull.lwo", "obj/dish.lwo"}));
    EXPECT_EQ((*scene->info)[2].name, "Hull.lwo-1");
    EXPECT_TRUE(scene->objects[2]->points.sharedWith(scene->objects[0]->points));
    EXPECT_EQ(scene->objects[1]->parent, scene->objects[0]);
    EXPECT_EQ(scene->objects[2]->parent, scene->objects[1]);
    EXPECT_EQ(scene->objects[1]->pivot, (Vector{1, 2, 3}));
    for (int lost : {3, 4})  // a parent that isn't there, and itself
        EXPECT_EQ(scene->objects[static_cast<size_t>(lost)]->parent, scene->root);
    EXPECT_GT(scene->root->radius, 1);

    const SceneOwner circle =
        load({.objects = {{.joint = "a", .parent = 2}, {.joint = "b", .parent = 1}}});
    ASSERT_TRUE(circle);
    sceneApplyFrame(circle.get());
}

TEST_F(SceneTest, KeysAreJoinedByStepsLinesAndCurves) {
    const std::vector<make::MotionKey> keys = {
        {.frame = 0, .position = {0, 0, 0}},
        {.frame = 10, .position = {10, 0, 0}, .linear = true},
        {.frame = 20, .position = {0, 0, 0}},
        {.frame = 21, .position = {7, 0, 0}}};
    const SceneOwner scene = load({.lastFrame = 30, .objects = {moving(keys)}});
    ASSERT_TRUE(scene) << fatal;
    EXPECT_FLOAT_EQ(xAt(scene.get(), 3), 4);  // the frame that follows
    EXPECT_FLOAT_EQ(xAt(scene.get(), 9), 10);
    const float middle = xAt(scene.get(), 14);  // a curve that swings out before it comes back
    EXPECT_GT(std::abs(middle - 5), 0.5f);
    EXPECT_FLOAT_EQ(xAt(scene.get(), 19), 0);
    EXPECT_FLOAT_EQ(xAt(scene.get(), 500), 7);  // it stays at the last key
    EXPECT_FLOAT_EQ(xAt(scene.get(), -5), 0);

    // More keys than frames: nothing between them.
    const SceneOwner steps = load({.lastFrame = 1, .objects = {moving(keys)}});
    EXPECT_FLOAT_EQ(xAt(steps.get(), 5), 0);

    make::SceneObject turning = moving({{.heading = 90}});
    const SceneOwner turned = load({.objects = {turning}});
    sceneApplyFrame(turned.get());
    EXPECT_NEAR(turned->objects[0]->orientation[0][2], 1, 1e-6);
}

TEST_F(SceneTest, RepeatingObjectsBeginAgain) {
    const SceneOwner scene =
        load({.lastFrame = 100,
              .objects = {moving(
                  {{.frame = 0}, {.frame = 20, .position = {20, 0, 0}, .linear = true}}, true)}});
    for (const auto& [frame, x] :
         {std::pair{0, 1}, {19, 20}, {45, 6}, {-1, 0}, {-2, 19}, {-20, 1}, {-21, 0}})
        EXPECT_FLOAT_EQ(xAt(scene.get(), frame), static_cast<float>(x)) << frame;
}

TEST_F(SceneTest, TimeMovesAnAnimationUntilItsEnd) {
    const SceneOwner scene = load({.lastFrame = 4, .objects = {{.file = "hull.lwo"}}});
    SceneAnimation& animation = *scene->current();
    frameMs = 50;
    EXPECT_EQ(sceneAdvance(scene.get(), 1), 0);
    EXPECT_EQ(animation.currentFrame, 1);
    EXPECT_EQ(animation.elapsedMs, 17);
    frameMs = -600000;  // after a pause
    EXPECT_EQ(sceneAdvance(scene.get(), 1), 0);
    frameMs = 100;
    EXPECT_EQ(sceneAdvance(scene.get(), 1), 1);
    EXPECT_EQ(animation.currentFrame, 4);

    EXPECT_EQ(sceneSetAnimation(scene.get(), 0, -1), 1);
    sceneSetPlaying(scene.get(), false);  // one frame a call
    int calls = 1;
    while (!sceneAdvance(scene.get(), -1)) ++calls;
    EXPECT_EQ(calls, 4);
    sceneSetFrameRate(scene.get(), 0);
    EXPECT_EQ(sceneAdvance(scene.get(), 1), 0);
    EXPECT_EQ(animation.currentFrame, 0);
    sceneSetFrameRate(scene.get(), 5000);
    sceneSetPlaying(scene.get(), true);
    EXPECT_EQ(sceneAdvance(scene.get(), 1), 1);
    EXPECT_EQ(sceneAdvance(nullptr, 1), 0);
}

TEST_F(SceneTest, FurtherAnimationsMoveTheSameObjects) {
    const make::Scene first{.lastFrame = 9,
                            .objects = {{.file = "hull.lwo"}, {.file = "dish.lwo"}}};
    const SceneOwner scene = load(first);
    make::Scene second = first;
    std::swap(second.objects[0], second.objects[1]);  // found by name
    second.objects[1].keys[0].position = {3, 0, 0};
    EXPECT_EQ(load(second, scene.get()).get(), scene.get());
    EXPECT_EQ(scene->currentAnimation, 1);
    EXPECT_FLOAT_EQ(xAt(scene.get(), 0), 3);
    sceneSetAnimation(scene.get(), 0, 1);
    EXPECT_FLOAT_EQ(xAt(scene.get(), 0), 0);

    second.objects.pop_back();
    EXPECT_FALSE(load(second, scene.get()));
    EXPECT_FALSE(load("LWOB", scene.get()));
    EXPECT_TRUE(fatal.empty());
    EXPECT_EQ(scene->animations.size(), 2u);
}

TEST_F(SceneTest, InstancesShareModelsAndScaleTogether) {
    files.put("obj/hull.lwo",
              box({.name = "Hull", .texture = make::Texture{.image = "a.pcx", .size = {2, 2, 2}}}));
    const SceneOwner scene = load(
        {.lastFrame = 9,
         .objects = {moving({{.position = {2, 0, 0}}}), {.file = "hull.lwo", .pivot = {1, 0, 0}}}});
    EXPECT_EQ(sceneAddCached("a name of more than thirty-one characters", scene.get()), 1);
    Scene* found = nullptr;
    EXPECT_EQ(sceneFindCached("A name of more than thirty-one characters", found), 0);
    ASSERT_EQ(sceneFindCached("a name of more than thirty-one characters", found), 1);
    const SceneOwner instance(found, sceneFree);
    ASSERT_EQ(sceneFindCachedCopy("a name of more than thirty-one characters", found), 1);
    const SceneOwner copy(found, sceneFree);

    const float smallerCopyFrom = scene->objects[1]->mipDistances.at(0);
    sceneScale(instance.get(), 3);
    EXPECT_FLOAT_EQ(xAt(instance.get(), 0), 6);
    EXPECT_FLOAT_EQ(xAt(scene.get(), 0), 6);
    EXPECT_EQ(scene->objects[1]->pivot.x, 3);
    EXPECT_EQ(scene->objects[1]->points[7].x, 3);
    EXPECT_EQ(copy->objects[1]->points[7].x, 1);
    ASSERT_EQ(sceneFindCached("a name of more than thirty-one characters", found), 1);
    EXPECT_FLOAT_EQ(found->root->radius, instance->root->radius);
    for (const Object3D* object : found->objects)
        EXPECT_FLOAT_EQ(object->mipDistances.at(0), 3 * smallerCopyFrom);
    sceneFree(found);
    sceneFreeCache();
}

TEST_F(SceneTest, FilesAreFoundBesideTheirModels) {
    sceneSetHooks({.mapPath = [](std::string_view name) {
        return name == "dolmar_def.scs" ? std::string("ships/dolmar/") : std::string(name);
    }});
    const std::string text = make::packScene({.objects = {{.file = "hull.lwo"}}});
    files.put("ships/dolmar/high/dolmar_def.lws", text);
    files.put("ships/dolmar/high/obj/hull.lwo", box({.name = "Hull"}));
    files.put("plain.lws", text);
    for (const char* name : {"high\\dolmar_def", "plain.scs"}) {
        const SceneOwner scene(sceneLoad(nullptr, name), sceneFree);
        EXPECT_TRUE(scene) << name;
    }
    EXPECT_EQ(loaded[0], "ships/dolmar/high/obj/hull.lwo");
    EXPECT_EQ(sceneLoad(nullptr, "nowhere"), nullptr);
}

TEST_F(SceneTest, DamagedFilesTellWhy) {
    const std::string good = make::packScene(
        {.lastFrame = 9,
         .objects = {moving({{.frame = 0}, {.frame = 0}, {.frame = -3}, {.frame = 8}})}});
    ASSERT_TRUE(load(good));
    const auto broken = [&](std::string_view what, std::string_view with) {
        std::string text = good;
        text.replace(text.find(what), what.size(), with);
        EXPECT_FALSE(load(text));
        return fatal;
    };
    EXPECT_EQ(broken("FrameStep", "FrameStop"), "Expecting FrameStep, got FrameStop 1");
    EXPECT_EQ(broken("\n9\n", "\n8\n"), "Badly formed objectmotion section, got 8");
    EXPECT_EQ(broken("EndBehavior", "End"), "ObjectMotion: Expecting EndBehavior, got End 1");
    EXPECT_EQ(broken("hull.lwo", "none.lwo"), "Couldn't find object none.lwo");
    EXPECT_EQ(broken("\n4\n", "\n5\n").substr(0, 31), "Not enough data in motion line ");
    for (size_t size = 0; size < good.size(); ++size) load(good.substr(0, size));
}
