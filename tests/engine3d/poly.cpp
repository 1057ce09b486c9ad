#include "engine3d/poly.h"

#include "engine3d/deferred.h"
#include "engine3d/executelist.h"
#include "engine3d/polyrender.h"
#include "engine3d/targetview.h"
#include "engine3d/texture.h"
#include "engine3d/viewspace.h"
#include "tests/engine3d/shapes.h"
#include "tests/engine3d/stage.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t white = 0xFFFFFF, red = 0xFF0000, blue = 0x0000FF;
constexpr uint32_t solidRed = 0x80FF0000u, solidBlue = 0x800000FFu, solidWhite = 0x80FFFFFFu;

int countPixels(const EngineStage& stage, uint32_t colour) {
    const auto picture = stage.picture();
    return static_cast<int>(std::ranges::count(picture, colour));
}

class Drawing : public testing::Test {
protected:
    float draw(const ObjectTree& object, uint32_t flags = polyDrawFullBright) {
        float depth = 0;
        stage.frame([&] { depth = polyDrawObject(object.get(), flags); });
        return depth;
    }
    EngineStage stage;
};

TEST_F(Drawing, OnlyWhatTheViewCanSee) {
    const ObjectTree object = square(50);
    const struct {
        Vector position;
        float result;
        bool drawn;
    } cases[] = {
        {{0, 0, 500}, 500, true},      {{0, 0, -500}, -1, false},  {{0, 0, -60}, -60, false},
        {{2000, 0, 500}, -1, false},   {{0, 900, 500}, -1, false}, {{260, 0, 500}, 500, true},
        {{0, 0, 79000}, 79000, false},
    };
    for (const auto& c : cases) {
        objectSetPositionVector(object.get(), c.position);
        EXPECT_EQ(draw(object), c.result) << c.position.x << ' ' << c.position.z;
        EXPECT_EQ(countPixels(stage, white) > 0, c.drawn) << c.position.x << ' ' << c.position.z;
    }
    int left, top, right, bottom;
    polyGetLastScreenRect(left, top, right, bottom);
    EXPECT_EQ(right - left, 2) << "an object smaller than a pixel is known by that pixel";
}

TEST_F(Drawing, AChildIsDrawnOnlyThroughItsRoot) {
    const ObjectTree root = square(10, kindFlat, solidRed);
    Object3D* child = square(10, kindFlat, solidBlue).release();
    objectAttach(root.get(), child);
    objectSetPosition(root.get(), -30, 0, 300);
    objectSetPosition(child, 60, 0, 0);
    objectComputeBounds(root.get());
    stage.frame([&] { EXPECT_EQ(polyDrawObject(child, 0), -1); });
    draw(root);
    EXPECT_GT(countPixels(stage, red), 100);
    EXPECT_NEAR(countPixels(stage, red), countPixels(stage, blue), 100);
}

TEST_F(Drawing, ASquareBeyondEveryEdgeFillsTheScreen) {
    const ObjectTree object = square(5000);
    objectSetPosition(object.get(), 0, 0, 100);
    objectSetAngles(object.get(), 0.9f, 0, 0.5f);  // through the near plane and all sides
    draw(object);
    int left, top, right, bottom;
    polyGetLastScreenRectClamped(left, top, right, bottom);
    EXPECT_EQ(right, 639);
    EXPECT_GT(countPixels(stage, white), 640 * 480 / 2);
}

// A bent sheet of small faces: wherever its edges meet, every pixel is drawn.
TEST_F(Drawing, NeighboursLeaveNoGap) {
    constexpr int n = 24;
    std::vector<Vector> points;
    std::vector<std::vector<uint16_t>> faces;
    for (int y = 0; y <= n; ++y)
        for (int x = 0; x <= n; ++x)
            points.push_back({static_cast<float>(x - n / 2) * 37.3f,
                              static_cast<float>(y - n / 2) * 31.7f,
                              static_cast<float>((x * 7 + y * 13) % 11) * 3.1f});
    for (int y = 0; y < n; ++y)
        for (int x = 0; x < n; ++x) {
            const auto p = [&](int dx, int dy) {
                return static_cast<uint16_t>((y + dy) * (n + 1) + x + dx);
            };
            faces.push_back({p(0, 0), p(0, 1), p(1, 1)});
            faces.push_back({p(0, 0), p(1, 1), p(1, 0)});
        }
    const ObjectTree sheet = shape(points, faces);
    for (const float bank : {0.0f, 0.37f, 1.234f}) {
        objectSetPosition(sheet.get(), 0, 0, 400);
        objectSetAngles(sheet.get(), 0.2f, -0.3f, bank);
        draw(sheet);
        EXPECT_EQ(countPixels(stage, white), 640 * 480);
    }
}

TEST(Screen, ALargerOneShowsTheSameView) {
    const auto share = [](int width, int height) {
        EngineStage stage(width, height);
        const ObjectTree object = square(100);
        objectSetPosition(object.get(), 40, 30, 1000);
        stage.frame([&] { polyDrawObject(object.get(), polyDrawFullBright); });
        return countPixels(stage, white) / static_cast<double>(width * height);
    };
    EXPECT_NEAR(share(1024, 768) / share(640, 480), 1, 0.03);
}

TEST_F(Drawing, DestroyedPartsGiveWayToTheirWreck) {
    double now = 100;
    objectLibServices().gameTime = [&now] { return now; };
    const ObjectTree object = shape({{-30, -10, 0},
                                     {-30, 10, 0},
                                     {-10, 10, 0},
                                     {-10, -10, 0},
                                     {10, -10, 0},
                                     {10, 10, 0},
                                     {30, 10, 0},
                                     {30, -10, 0}},
                                    {{0, 1, 2, 3}, {4, 5, 6, 7}});
    objectSetPosition(object.get(), 0, 0, 300);
    const int part = objectAddPart(object.get(), "Wing");
    object->polygons[0].fixedParts = 1u << part;
    object->polygons[0].colour = solidRed;
    object->polygons[1].brokenPart = part + 1;
    object->polygons[1].appearAfter = 2;
    object->polygons[1].disappearAfter = 5;
    object->polygons[1].colour = solidBlue;
    object->polygons[1].set(PolygonFlag::steady);
    const auto shows = [&](uint32_t colour) {
        draw(object);
        return countPixels(stage, colour) > 0;
    };
    EXPECT_TRUE(shows(red));
    EXPECT_FALSE(shows(blue));
    objectUpdateLights(object.get(), "Wing");
    const struct {
        double time;
        bool wreck;
    } cases[] = {{101, false}, {102, true}, {105, true}, {105.5, false}};
    for (const auto& c : cases) {
        now = c.time;
        EXPECT_FALSE(shows(red));
        EXPECT_EQ(shows(blue), c.wreck) << c.time;
    }
    objectLibServices() = {};
}

TEST_F(Drawing, BrightLightGivesTheFullColourAndNoMore) {
    const ObjectTree object = square(100, kindSmooth, 0x80808080u);
    objectSetPosition(object.get(), 0, 0, 300);
    object->polygons[0].luminosity = 3;
    draw(object);
    EXPECT_NEAR(static_cast<int>(stage.pixel(320, 240) >> 16), 128, 8);
}

TEST_F(Drawing, TheDenserFogCounts) {
    const ObjectTree object = square(100);
    objectSetPosition(object.get(), 0, 0, 300);
    int clear = 255;
    objectLibServices().atmosphereGetFogAlpha = [&clear] { return clear; };
    d3d_SetFogParams(1, make::transparent, 0, 1, 1, 0.25f);  // black, and thin at this distance
    draw(object);
    EXPECT_GT(stage.pixel(320, 240) & 0xFF, 200u);
    clear = 0;
    draw(object);
    EXPECT_LT(stage.pixel(320, 240) & 0xFF, 16u);
    d3d_SetFogParams(0, 0, 0, 0, 0, 0);
    objectLibServices() = {};
}

TEST_F(Drawing, RenderLevelsDrawLess) {
    const ObjectTree object = square(100, kindTextured, solidRed);
    objectSetPosition(object.get(), 0, 0, 300);
    const struct {
        int level;
        bool filled;
    } cases[] = {{0, false}, {1, false}, {2, false}, {3, true}, {4, true}, {6, true}};
    for (const auto& c : cases) {
        polySetRenderLevel(c.level);
        draw(object);
        EXPECT_EQ(stage.pixel(320, 240) == red, c.filled) << c.level;
    }
    polySetRenderLevel(2);
    polySetColourOverride(-make::shade(make::Ramp::grey, 15));
    draw(object);
    EXPECT_GT(countPixels(stage, 0), 640 * 480 - 4000);
    EXPECT_LT(countPixels(stage, 0), 640 * 480 - 500) << "four edges";
}

TEST_F(Drawing, SwitchedOffItForgetsTheLastRectangle) {
    const ObjectTree object = square(100);
    objectSetPosition(object.get(), 0, 0, 300);
    EXPECT_TRUE(polyToggleDrawing());
    draw(object);
    int left, top, right, bottom;
    polyGetLastScreenRect(left, top, right, bottom);
    EXPECT_EQ(left, INT32_MAX - 1);
    EXPECT_EQ(countPixels(stage, white), 0);
}

// --- What waits until the scene is drawn --------------------------------------------------------

ObjectTree glass(float z, uint32_t colour, float alpha) {
    ObjectTree object = square(z / 4, kindTranslucent, colour);
    objectSetPosition(object.get(), 0, 0, z);
    object->polygons[0].weight = alpha;
    return object;
}

TEST_F(Drawing, TranslucentPolygonsLieFromFarToNear) {
    const ObjectTree far = glass(3000, solidWhite, 1), middle = glass(2000, solidRed, 1),
                     near = glass(1000, solidBlue, 0.5f);
    stage.frame([&] {
        for (const ObjectTree* object : {&near, &far, &middle})
            polyDrawObject(object->get(), polyDrawFullBright);
    });
    const uint32_t pixel = stage.pixel(320, 240);
    EXPECT_NEAR(static_cast<int>(pixel >> 16), 127, 9) << "red shines through the blue half";
    EXPECT_NEAR(static_cast<int>(pixel & 0xFF), 127, 9);
    EXPECT_NEAR(static_cast<int>(pixel >> 8 & 0xFF), 0, 9) << "and covers the white";
}

TEST_F(Drawing, AnOverlayPolygonComesAfterTheOthers) {
    const ObjectTree marker = glass(1000, solidBlue, 1), other = glass(1000, solidRed, 1);
    marker->polygons[0].set(PolygonFlag::overlay);
    stage.frame([&] {
        polyDrawObject(marker.get(), polyDrawFullBright);
        polyDrawObject(other.get(), polyDrawFullBright);
    });
    EXPECT_EQ(stage.pixel(320, 240), blue);
}

TEST_F(Drawing, HudPolygonsLieOverHullsBeforeTheEye) {
    const ObjectTree hull = square(100, kindFlat, solidRed);
    objectSetPosition(hull.get(), 0, 0, 20);
    const HudPoint corners[] = {{100, 100}, {200, 100}, {200, 200}, {100, 200}};
    stage.frame([&] {
        EXPECT_TRUE(polyDrawHudPolygon(corners, 0, 0, 1, 1));
        polyDrawObject(hull.get(), polyDrawFullBright);
    });
    EXPECT_EQ(stage.pixel(150, 150), blue);
    EXPECT_EQ(stage.pixel(250, 150), red);
}

TEST_F(Drawing, AFrameTakesSixtyFourHudPolygons) {
    const std::vector<HudPoint> corners(4), tooMany(32);
    for (int frame = 0; frame < 2; ++frame)
        stage.frame([&] {
            EXPECT_FALSE(polyDrawHudPolygon(tooMany, 1, 1, 1, 1));
            for (int i = 1; i < 64; ++i) EXPECT_TRUE(polyDrawHudPolygon(corners, 1, 1, 1, 1));
            EXPECT_FALSE(polyDrawHudPolygon(corners, 1, 1, 1, 1));
        });
}

TEST_F(Drawing, PointsAfterTheSceneTestItsDepth) {
    const ObjectTree hull = square(100, kindFlat, solidRed);
    objectSetPosition(hull.get(), 0, 0, 300);
    int hidden = 0, seen = 0;
    stage.frame([&] { polyDrawObject(hull.get(), polyDrawFullBright); },
                [&] {
                    const BufferAccess screen(lockColourAndDepth);
                    hidden = screen.depthTest(320, 240, 65535 * 3 / 4);
                    seen = screen.depthTest(5, 5, 65535 * 3 / 4);
                });
    EXPECT_FALSE(hidden);
    EXPECT_TRUE(seen);
}

// --- The HUD's target view ----------------------------------------------------------------------

TEST_F(Drawing, TheTargetAppearsInItsSmallViewToo) {
    const ObjectTree target = square(50, kindFlat, solidRed);
    objectSetPosition(target.get(), -150, 0, 600);
    stage.frame([&] {
        polySetTargetView(target.get(), 500, 20, 600, 120, target->radius);
        polyDrawObject(target.get(), polyDrawFullBright);
        polyClearTargetView();
    });
    EXPECT_EQ(stage.pixel(550, 70), red);
    EXPECT_EQ(stage.pixel(480, 70), 0u);
    EXPECT_EQ(stage.pixel(150, 240), red) << "and where it is";
    stage.frame([&] { polyDrawObject(target.get(), polyDrawFullBright); });
    EXPECT_EQ(stage.pixel(550, 70), 0u);
}

TEST_F(Drawing, AStandInReplacesTheTargetsChildrenThere) {
    const ObjectTree target = square(10, kindFlat, solidRed),
                     standIn = square(40, kindFlat, solidBlue);
    Object3D* child = square(40, kindFlat, solidWhite).release();
    objectAttach(target.get(), child);
    objectSetPosition(target.get(), -150, 0, 600);
    objectComputeBounds(target.get());
    const auto drawTarget = [&] {
        stage.frame([&] {
            polySetTargetView(target.get(), 500, 20, 600, 120, 50);
            polyDrawObject(target.get(), polyDrawFullBright);
            polyClearTargetView();
        });
    };
    polySetTargetViewObject(standIn.get());
    drawTarget();
    EXPECT_EQ(countPixels(stage, white) > 0, true);
    EXPECT_EQ(stage.pixel(575, 70), blue);
    EXPECT_EQ(target->firstChild, child);
    EXPECT_EQ(standIn->parent, nullptr);
    drawTarget();
    EXPECT_EQ(stage.pixel(575, 70), white) << "the next target has its own parts";
}

// --- Textures -----------------------------------------------------------------------------------

// Left half red, right half blue.
class Textured : public Drawing {
protected:
    Textured() {
        objectSetAlphaImageLoader([](std::string_view name, std::string_view, bool) {
            ObjectImage image{64, 64, 0, {}, {}};
            // Frames of a cycling texture are as green as their digit tells.
            const bool cycles = name.starts_with("cy");
            const int frame = cycles ? std::stoi(std::string(name.substr(2, 1)), nullptr, 16) : 0;
            for (int i = 0; i < 64 * 64; ++i)
                image.texels.push_back(static_cast<uint16_t>(cycles        ? frame << 7
                                                             : i % 64 < 32 ? 0xF800
                                                                           : 0x001F));
            return image;
        });
    }
    ~Textured() override { objectSetAlphaImageLoader(nullptr); }

    ObjectTree wall(float half, std::string_view image) {
        ObjectTree object = square(half, kindTextured);
        int width, height;
        const int id = textureLoad(image, {}, width, height);
        object->polygons[0].textureId = TextureRef(id);
        object->polygons[0].texWidthMinus1 = object->polygons[0].texHeightMinus1 = 63;
        object->texCoords = SharedArray<TexCoord>({{2, 64}, {2, 0}, {62, 0}, {62, 64}});
        textureRelease(id);
        return object;
    }
};

TEST_F(Textured, StayInPlaceHoweverTheirDepthIsChanged) {
    const ObjectTree object = wall(400, "wall.pcx");
    objectSetPosition(object.get(), 0, 0, 500);
    objectSetAngles(object.get(), 0, 1.1f, 0);
    const auto seam = [&](uint32_t flags) {
        draw(object, polyDrawFullBright | flags);
        for (int x = 0; x < 640; ++x)
            if ((stage.pixel(x, 240) & 0xFF) > 128) return x;
        return -1;
    };
    // The middle of the wall is at the middle of the view.
    EXPECT_NEAR(seam(0), 320, 3);
    EXPECT_NEAR(seam(polyDrawBehindAll), 320, 3);
}

TEST_F(Textured, ColoursCycleSixteenTimesASecond) {
    double now = 0;
    objectLibServices().frameStartTime = [&now] { return now; };
    const ObjectTree object = wall(100, "cy0fire.pcx");
    objectSetPosition(object.get(), 0, 0, 300);
    for (const int frame : {0, 5, 15, 16}) {
        now = frame / 16.0 + 0.01;
        draw(object);
        EXPECT_EQ(stage.pixel(320, 240) >> 10 & 63, static_cast<uint32_t>(frame % 16 * 4));
    }
    objectLibServices() = {};
}

TEST_F(Textured, DistancesChooseTheirSmallerCopy) {
    const ObjectTree object = wall(100, "wall.pcx");
    objectSetPosition(object.get(), 0, 0, 300);
    const int id = object->polygons[0].textureId;
    const auto levelDrawn = [&] {
        d3d_ReleaseTextures();
        draw(object);
        for (int level = 0; level < 5; ++level)
            if (d3d_HasTexture(textureGetIndexOffset(id, level))) return level;
        return -1;
    };
    EXPECT_EQ(levelDrawn(), 0);
    polyMipControls().detailReduction = 2;
    EXPECT_EQ(levelDrawn(), 2);
    polySaveMipControls();
    EXPECT_EQ(levelDrawn(), 0);
    polyRestoreMipControls();
    EXPECT_EQ(levelDrawn(), 2);
    polyMipControls().detailReduction = 0;
    object->mipDistances = {100, 250, 400};  // on a small screen, which this is
    EXPECT_EQ(levelDrawn(), 2);

    // What is drawn as a whole may have a table for all its parts.
    const ObjectTree ship(objectCreate());
    ship->radius = object->radius;
    objectAttach(ship.get(), object.get());
    objectSetPosition(object.get(), 0, 0, 0);
    objectSetPosition(ship.get(), 0, 0, 300);
    const auto levelOfPart = [&] {
        d3d_ReleaseTextures();
        draw(ship);
        return d3d_HasTexture(textureGetIndexOffset(id, 2)) ? 2 : 0;
    };
    EXPECT_EQ(levelOfPart(), 2);
    ship->mipDistances = {1000, 2000};
    EXPECT_EQ(levelOfPart(), 0);
    objectDetach(object.get());
}

// A wall of 64 texels that is 100 units high has 64 pixels at a distance of about 1000.
TEST_F(Textured, CopiesGetSmallerAsTheirTexelsCrowd) {
    const ObjectTree object = wall(50, "wall.pcx");
    objectComputeMipDistances(object.get());
    ASSERT_GE(object->mipDistances.size(), 2u);
    EXPECT_NEAR(object->mipDistances[0], 1000 * 1.6, 200);
    EXPECT_EQ(object->mipDistances[1], 2 * object->mipDistances[0]);
    const float before = object->mipDistances[0];
    objectScale(object.get(), 3, 3, 3);
    EXPECT_NEAR(object->mipDistances[0], 3 * before, 1);
}

TEST_F(Textured, ATextureThatIsGoneLeavesThePlainColour) {
    const ObjectTree object = wall(100, "wall.pcx");
    objectSetPosition(object.get(), 0, 0, 300);
    textureProfileReset();
    draw(object);
    EXPECT_EQ(stage.pixel(320, 240), white);
}

TEST_F(Textured, ARippleMovesTheTextureAndEndsWithItsObject) {
    const ObjectTree object = wall(100, "wall.pcx");
    objectSetPosition(object.get(), 0, 0, 300);
    draw(object);
    const auto still = stage.picture();
    object->flags.set(ObjectFlag::ripple);
    object->levelX = 2;
    draw(object);
    EXPECT_NE(stage.picture(), still);
    int shift, amplitude;
    polyGetRipple(shift, amplitude);
    EXPECT_EQ(shift, -1);
}

}  // namespace
