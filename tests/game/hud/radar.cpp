#include "game/bridge/radar.h"

#include "engine3d/object.h"
#include "game/bridge/blips.h"
#include "game/hud/keys/flightcontrols.h"
#include "game/hud/verbal/engine.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "tests/support/pixels.h"
#include "tests/support/reading.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

enum class Side { none, friendly, neutral, enemy };

// By the colour that stands out round a place; the frames are amber.
Side blipNear(const Picture32& picture, int x, int y) {
    for (int row = y - 1; row <= y + 1; ++row)
        for (int column = x - 1; column <= x + 1; ++column) {
            const auto [red, green, blue] = tintAt(picture, column, row);
            if (green > 150 && green > 2 * red) return Side::friendly;
            if (red > 150 && red > 1.9 * green) return Side::enemy;
            if (red > 150 && green > 0.85 * red && blue < red / 2) return Side::neutral;
        }
    return Side::none;
}

struct Point {
    int x, y;
};
struct Places {
    double second;
    Point friendly, neutral, astern, ahead;
};

TEST(Radar, BlipsLieWhereTheShipsAreAndTellTheirSide) {
    // Worked out by hand from the ships' places in the scene, at a range of 20,000.
    constexpr Places radars[] = {
        {3, {518, 40}, {582, 83}, {535, 80}, {557, 41}},    // the heads of the stalks
        {3.8, {518, 40}, {582, 83}, {535, 80}, {557, 41}},  // and seen from outside
        {6, {547, 47}, {89, 69}, {43, 53}, {589, 56}},      // two discs
        {8, {565, 51}, {595, 71}, {573, 77}, {583, 47}},    // from above
        {11, {267, 31}, {427, 43}, {190, 34}, {329, 36}},   // the gunner's strip
    };
    Stage stage("radar");
    for (const double second : {3.1, 3.9}) stage.at(second, ExternalCamera);
    stage.at(3.95, [] { EXPECT_FALSE(verbalShowsNotice()) << "of the way back to the bridge"; });
    stage.at(7, [] { shipGetPlayer()->radarMode = static_cast<int>(RadarMode::plan); });
    int seen = 0;
    for (const Places& places : radars)
        stage.shoot(places.second, [&](const Picture32& picture) {
            SCOPED_TRACE(places.second);
            EXPECT_EQ(blipNear(picture, places.friendly.x, places.friendly.y), Side::friendly);
            EXPECT_EQ(blipNear(picture, places.neutral.x, places.neutral.y), Side::neutral);
            EXPECT_EQ(blipNear(picture, places.astern.x, places.astern.y), Side::enemy);
            EXPECT_EQ(blipNear(picture, places.ahead.x, places.ahead.y), Side::enemy);
            ++seen;
        });
    stage.at(11.05, [] {  // the guns at port have fired
        for (const auto& gun : shipGetPlayer()->weaponGroups[0].arcSystems[2]->children)
            resourceSetCharge(gun.get(), 0);
    });
    stage.shoot(11.1, [](const Picture32& picture) {
        const auto whitePixels = [&](PictureArea area) {
            return countPixels(picture, area, [](Tint seen) {
                return std::min({seen.red, seen.green, seen.blue}) > 200;
            });
        };
        EXPECT_GT(whitePixels({356, 30, 5, 10}), 5) << "the frame round what the guns point at";
        EXPECT_EQ(whitePixels({242, 74, 6, 6}), 0);
        EXPECT_GT(whitePixels({391, 74, 6, 6}), 10);
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(seen, 5);
}

TEST(Radar, ItsRangeFollowsTheTargetUntilThePlayerSetsHisOwn) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        var other = loadshipat("Dask Cruiser", 0, 0, 6000)
        board(ship)
        wait 200
        shipsettarget(ship, other)
        wait 9000)",
                              "2.6 key Z\n"});
    const auto expectRange = [&stage](double second, float ahead, float range) {
        stage.at(second, [ahead] {
            shipTargetShip(shipGetPlayer())->object->position =
                shipGetPlayer()->object->position + Vector{0, 0, ahead};
        });
        stage.at(second + 0.2, [range] { EXPECT_EQ(shipGetScanRange(shipGetPlayer()), range); });
    };
    expectRange(1, 6000, 20000);
    expectRange(1.3, 17000, 100000);  // as quick battles begin
    expectRange(1.6, 12500, 100000);
    expectRange(1.9, 9000, 20000);
    expectRange(2.2, 12500, 20000);
    expectRange(3, 6000, 100000);
    expectRange(3.3, 200000, 100000);
    stage.shoot(3.55, [](const Picture32& picture) {
        EXPECT_TRUE(readText(picture, " S ", 113)) << "the range's letter";
    });
    stage.endAt(3.6);
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
