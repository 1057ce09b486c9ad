// What the view shows of a star system, in the real game.
#include "game/weapon/effects/warpflash.h"
#include "game/world/spaceview.h"
#include "tests/support/named.h"
#include "tests/support/pixels.h"
#include "tools/formats/lightwave.h"
#include "tools/formats/picture.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

std::string ball(float radius, std::array<uint8_t, 3> color) {
    constexpr int rows = 12, columns = 24;
    make::Model model;
    model.surfaces.push_back(
        {.name = "skin", .colour = color, .luminosity = 1, .doubleSided = true});
    const auto at = [](int row, int column) { return uint16_t(row * columns + column % columns); };
    for (int i = 0; i < (rows + 1) * columns; ++i) {
        const int row = i / columns, column = i % columns;
        const float down = 0.05f + 3.04f * float(row) / rows, around = 6.2832f * float(i) / columns;
        model.points.push_back(Vector{std::sin(down) * std::cos(around), std::cos(down),
                                      std::sin(down) * std::sin(around)} *
                               radius);
        if (row < rows)
            model.polygons.push_back({{at(row, column), at(row, column + 1),
                                       at(row + 1, column + 1), at(row + 1, column)}});
    }
    return std::string(textOf(make::packModel(model)));
}

// How many pixels are clearly of one color, and how many stars shine over the display, from the
// bridge of a ship at the system's middle.
struct Tints {
    int red = 0, green = 0, blue = 0, stars = 0;
};

Tints look(const std::string& bodies, const std::string& turn = "") {
    Stage stage(Stage::Source{R"(include "shared/space.script"
        openSpace()
        var ship = loadship("Crysand Freighter")
        board(ship)
        moveto(ship, "Sight", -1)
        )" + turn + R"(
        wait 400
        finish())"});
    stage.put("systems/sight.zrs",
              "SystemName: Sight\nSystemSect: 3:0:0\nSystemSys: 1:0:0\n"
              "BodyName: Star\nBodyType: Sun\nBodyFilename: core\n"
              "BodyCoords: 0:-3000:40000\n" +
                  bodies);
    stage.put("air.lwo", ball(9000, {0, 0, 255}));
    stage.put("corona.lwo", ball(60000, {0, 0, 255}));
    stage.put("dome.lwo", ball(1, {200, 0, 0}));
    stage.put("clusters/objects/far.lwo", ball(2000, {0, 200, 0}));
    stage.put("lumps/a/r_20000.lwo", ball(300, {0, 200, 0}));
    stage.put("gfx/puff01.bmp", textOf(make::packBmp({4, 1, {4, {255, 255, 255}}})));
    stage.put("gfx/puff01.pcx", textOf(make::packPcx(make::Picture(4, 1, 100))));
    Tints tints;
    stage.shoot(0.3, [&tints](const Picture32& picture) {
        for (const uint32_t pixel : picture.pixels) {
            const uint32_t red = pixel >> 16, green = pixel >> 8 & 255, blue = pixel & 255;
            tints.red += red > green + blue + 40;
            tints.green += green > red + blue + 40;
            tints.blue += blue > red + green + 40;
        }
        tints.stars = countPixels(picture, {0, 0, 480, 100},
                                  [](Tint seen) { return seen.brightest() > 100; });
    });
    EXPECT_EQ(stage.run().failure, "");
    return tints;
}

}  // namespace

TEST(Sights, AnAtmosphereAndABackdropAreSeenFromAfar) {
    const Tints tints = look(
        "BodyName: Air\nBodyType: Atmosphere\nAtmosphereParent: Star\n"
        "AtmosphereObject: air.lwo\nAtmosphereRadius: 9000:9000:9000\n"
        "BodyName: Far\nBodyType: Wallpaper\nCluster: far:1.3:0.1:30000\n");
    EXPECT_GT(tints.blue, 20000);
    EXPECT_GT(tints.green, 4000);
}

// The ship is outside the gas, but within its shell.
const std::string coronaOfStar =
    "BodyName: Corona\nBodyType: Atmosphere\nAtmosphereParent: Star\n"
    "AtmosphereObject: corona.lwo\nAtmosphereRadius: 39000:39000:39000\n"
    "AtmosphereGradualFalloff\n";

TEST(Sights, ACoronaIsSeenTowardItsStar) { EXPECT_GT(look(coronaOfStar).blue, 20000); }

TEST(Sights, OnTheWayOutTheStarsAreSeenAndNoCorona) {
    const Tints tints = look(coronaOfStar, "shipsetrelv(ship, 0, 3.14, 0, 0)");
    EXPECT_LT(tints.blue, 1000);
    EXPECT_GT(tints.stars, 10);
}

TEST(Sights, ABeltShowsItsRocks) {
    const Tints tints = look(
        "BodyName: Belt\nBodyType: Belt\nBeltParent: Star\n"
        "BeltInnerRadius: 20000\nBeltOutterRadius: 34000\nBeltHeight: 2000\n"
        "BeltNumberOfTracks: 1\nBeltTracks: lumps\n"
        "BeltSegmentRockCounts: 150\nBeltTrackVelocities: 1\n");
    EXPECT_GT(tints.green, 5000);
}

TEST(Sights, ANebulaFillsTheView) {
    const Tints tints = look(
        "BodyName: Veil\nBodyType: Nebula\nNebulaObject: dome.lwo\n"
        "NebulaRadius: 200000\nNebulaPosition: 0:0:-150000\n");
    EXPECT_GT(tints.red, 200000);
}

TEST(Sights, DustPassesByInFlightAndStreaksAndAFlashAtWarp) {
    Stage stage(Stage::Source{R"(include "shared/space.script"
        openSpace()
        var ship = loadship("Crysand Freighter")
        board(ship)
        shipname(loadshipat("Varkesh Fighter", 1000, 0, 6000), "Leaver")
        setshipspeed(ship, 0, 0, 100)
        wait 600
        finish())"});
    const auto count = [&stage](double second, int& pixels, auto test) {
        stage.shoot(second, [&pixels, test](const Picture32& picture) {
            pixels = countPixels(picture, {200, 130, 440, 320}, test);
        });
    };
    const auto isLit = [](Tint seen) { return seen.brightest() > 30; };
    const auto isColourful = [](Tint seen) { return std::abs(seen.red - seen.green) > 100; };
    int withDust = 0, stars = 0, ofStreaks = 0, withFlash = 0;
    count(0.2, withDust, isLit);
    stage.at(0.25, [] { spaceSetDustState(DustState::none); });
    count(0.3, stars, isLit);
    stage.at(0.35, [] { spaceSetDustState(DustState::streaks); });
    count(0.4, ofStreaks, isColourful);
    stage.at(0.45, [] { warpFlashCreate(named("Leaver"), true); });
    count(0.55, withFlash, isLit);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_GT(withDust, stars + 5);
    EXPECT_GT(ofStreaks, 0);
    EXPECT_GT(withFlash, stars + 200);
}
