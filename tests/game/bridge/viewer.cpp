#include "game/bridge/viewer.h"

#include "engine3d/light.h"
#include "engine3d/scene.h"
#include "game/screen/namedwindows.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "tests/support/ownscreen.h"
#include "tests/support/pixels.h"

#include <numeric>

namespace {

constexpr int plain = 20, marked = 40;

class Viewer : public testing::Test {
protected:
    // Two sets with all of the model each, so that any click on it meets one.
    void open() {
        for (HighlightSet& set : both) {
            for (Object3D* const part : shipGetPlayer()->scenes.front().scene->objects) {
                set.entries.push_back({part, std::vector<int>(size_t(part->polygons.size()))});
                std::iota(set.entries.back().polygons.begin(), set.entries.back().polygons.end(),
                          0);
            }
        }
        viewerSetPolygonColours(0, kindSmooth);
        viewerSetActive(true);
        viewerCreate(
            shipGetPlayer(), sets, rectOf(120, 90, 400, 300), plain,
            {[](const HighlightSet&, bool isCurrent) { return isCurrent ? marked : plain; }});
    }

    ViewerState frames(int count = 1) {
        for (int i = 1; i < count; ++i) frames();
        stageFrame();
        return viewerDraw(sets, pick);
    }
    bool reaches(ViewerState wanted) {
        for (int i = 0; i < 60; ++i)
            if (frames() == wanted) return true;
        return false;
    }
    void click(int x, int y) {
        screen.point(x, y);
        frames(2);
        screen.button(true);
        frames(2);
        screen.button(false);
        frames(5);
    }

    uint32_t shownColor() const { return both[0].entries[0].copy->polygons[0].colour; }
    static float radii() {
        return vectorLength(viewerGetEye()->position) / viewerGetModel()->radius;
    }
    static bool looksAtModel() {
        const Object3D& eye = *viewerGetEye();
        return vectorDot(eye.orientation.column(2), vectorNormalized(eye.position)) < -0.999;
    }

    OwnScreen screen;
    HighlightSet both[2];
    std::vector<HighlightSet*> sets{nullptr, &both[0], &both[1]};
    int pick = -1;
};

// A camera that flies along z, from -3000 on by 100 a frame.
std::unique_ptr<Scene> makeFlight() {
    auto scene = std::make_unique<Scene>();
    objectAttach(scene->root, scene->objects.emplace_back(objectCreate()));
    SceneTrack track;
    track.keys.emplace_back().channels[SceneKey::z] = {-3000, 100, 0, 0};
    track.keys.push_back({.frame = 20});
    SceneAnimation& animation = scene->animations.emplace_back();
    animation.frameCount = 12;
    animation.tracks = std::make_shared<std::vector<SceneTrack>>(1, track);
    return scene;
}

TEST_F(Viewer, ClicksMarkSetsOfItsOwnCopyOnly) {
    screen.run([&] {
        const Object3D& source = *shipGetPlayer()->scenes.front().scene->objects[0];
        const Polygon before = source.polygons[0];
        const int lights = lightCount();
        open();
        EXPECT_EQ(shownColor(), plain);

        click(320, 240);
        EXPECT_EQ(viewerGetCurrentSet(), &both[0]);
        EXPECT_EQ(frames(), ViewerState::selected);
        EXPECT_EQ(shownColor(), marked);
        EXPECT_EQ(source.polygons[0].colour, before.colour);
        EXPECT_EQ(source.polygons[0].kind, before.kind);

        click(320, 240);  // the search skips the current set
        EXPECT_EQ(viewerGetCurrentSet(), &both[1]);
        click(10, 10);  // beside the view
        EXPECT_EQ(viewerGetCurrentSet(), &both[1]);
        click(125, 95);  // beside the model
        EXPECT_EQ(viewerGetCurrentSet(), nullptr);
        EXPECT_EQ(shownColor(), plain);

        viewerClose(sets);
        EXPECT_FALSE(both[0].entries[0].copy);
        EXPECT_FALSE(viewerIsActive());
        EXPECT_EQ(lightCount(), lights);
    });
}

TEST_F(Viewer, TurnsOnAfterADragAndZoomsWithinLimits) {
    screen.run([&] {
        open();
        const Vector start = viewerGetEye()->position;
        screen.point(200, 240);
        frames(3);
        EXPECT_EQ(viewerGetEye()->position, start);
        EXPECT_TRUE(looksAtModel());

        screen.button(true);
        frames(2);
        for (int x = 206; x < 290; x += 6) screen.point(x, 240), frames();
        // The side before the eye follows the pointer.
        EXPECT_GT(vectorDot(start, viewerGetEye()->orientation.column(0)), 0);
        screen.button(false);
        screen.point(290, 240);
        EXPECT_TRUE(reaches(ViewerState::idle));
        EXPECT_EQ(viewerGetRotation(), (ViewerRotation{6, 0}));
        EXPECT_EQ(viewerGetCurrentSet(), nullptr);
        EXPECT_TRUE(looksAtModel());
        screen.button(true);
        frames(2);
        EXPECT_EQ(viewerGetRotation(), ViewerRotation{});

        for (const auto& [fraction, expected] :
             {std::pair{-1.0f, 3.5f}, {-0.2f, 3.5f}, {0.8f, 0.7f}, {0.5f, 0.7f}}) {
            viewerZoomBy(fraction);
            EXPECT_NEAR(radii(), expected, 0.01) << fraction;
        }
        viewerZoomFromDefault(0.2f);
        EXPECT_NEAR(radii(), 1.4, 0.01);

        // Seen from its left, a ship points to the left.
        const ObjectTree from(objectCreate()), to(objectCreate());
        from->position = {-900, 0, 0};
        viewerAimCamera(from.get(), to.get());
        EXPECT_NEAR(viewerGetModel()->orientation.column(2).x, -1, 0.01);

        shipsFreeAll();
        EXPECT_EQ(viewerGetModel(), nullptr);
    });
}

TEST_F(Viewer, FliesOutOfOneSetBeforeItFliesToTheNext) {
    screen.run([&] {
        const auto first = makeFlight(), second = makeFlight();
        both[0].scene = first.get();
        both[1].scene = second.get();
        open();
        pick = 1;
        EXPECT_EQ(frames(), ViewerState::swinging);
        frames(8);
        EXPECT_TRUE(looksAtModel());
        EXPECT_LT(viewerGetEye()->position.z, 0);
        EXPECT_TRUE(reaches(ViewerState::flyingIn));
        frames(4);
        EXPECT_EQ(viewerGetEye()->position.z, -2500);

        pick = 2;
        EXPECT_EQ(frames(), ViewerState::flyingOut);
        EXPECT_EQ(viewerGetCurrentSet(), nullptr);
        EXPECT_TRUE(reaches(ViewerState::selected));
        EXPECT_EQ(viewerGetCurrentSet(), &both[1]);
        EXPECT_EQ(viewerGetEye(), second->objects[0]);
        EXPECT_EQ(viewerGetEye()->position.z, -1900);
        EXPECT_EQ(pick, -1);
        viewerClose(sets);
    });
}

TEST_F(Viewer, ItsOwnLightShowsTheModelShadedAndInWires) {
    int lit[2] = {};
    for (const int look : {0, 1})
        screen.stage.shoot(2 + look, [&lit, look](const Picture32& picture) {
            lit[look] = countPixels(picture, {120, 90, 400, 300},
                                    [](Tint seen) { return seen.green > 0x50; });
        });
    screen.run([&] {
        mouseHideCursor();
        lightSetAmbient(0);
        viewerSetPolygonColours(0, kindSmooth);
        for (const int& count : lit) {
            viewerSetActive(true);
            viewerCreate(shipGetPlayer(), {}, rectOf(120, 90, 400, 300), nwinColorIndex(0, 1, 0));
            for (int i = 0; i < 200 && count == 0; ++i) stageFrame(), viewerDraw();
            viewerClose();
            viewerResetPolygonColours();
        }
    });
    EXPECT_GT(lit[0], 1000);
    EXPECT_GT(lit[1], 500);
}

}  // namespace
