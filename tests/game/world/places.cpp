// The small world's own systems, where a scene can't tell.
#include "game/ship/flight/place.h"
#include "game/ship/ship.h"
#include "game/ship/systems/resource.h"
#include "game/world/galaxy/starsystem.h"
#include "tests/support/pixels.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

Stage::Source tour(const std::string& way) { return {"include \"shared/tour.script\"\n" + way}; }

// Of the pixels in the upper middle of the picture, where no display lies.
double shareOf(const Picture32& picture, bool (*fits)(Tint)) {
    constexpr PictureArea middle{220, 100, 200, 200};
    return double(countPixels(picture, middle, fits)) / (middle.width * middle.height);
}

}  // namespace

TEST(Places, TheVeilsFogFillsThePictureAndEndsWithTheGas) {
    // It looks back, at the black half of the sky.
    Stage stage(
        tour("arriveIn(\"Issuvane\")\nmoveobject(ship, 150000, 50000, 850000)\n"
             "shipsetrelv(ship, 0, 3.14, 0, 0)\nwait 1000\n"
             "moveobject(ship, 150000, 50000, 700000)\n"));
    const auto isViolet = [](Tint seen) { return seen.blue > 50 && seen.red > seen.green; };
    stage.shoot(0.8, [&](const Picture32& seen) { EXPECT_GT(shareOf(seen, isViolet), 0.8); });
    stage.shoot(1.6, [&](const Picture32& seen) { EXPECT_LT(shareOf(seen, isViolet), 0.05); });
    stage.endAt(1.8);
    EXPECT_EQ(stage.run().failure, "");
}

// His hull is tested polygon by polygon, unlike the others'.
TEST(Places, ARockHurtsThePlayerWhoFliesIntoIt) {
    Stage stage(tour("arriveIn(\"Kelmarr\")\nflyAt(\"Old Brannoch\", 0, -25000, -123000, 0, 0)\n"));
    stage.at(0.3, [] { shipGetPlayer()->rockWatchRadius = 12000; });
    stage.at(0.5, [] {
        Ship* const ship = shipGetPlayer();
        ASSERT_FALSE(ship->nearbyRocks.empty());
        ASSERT_EQ(ship->hull->efficiency, 1);
        const NearbyRock rock = std::ranges::max(ship->nearbyRocks, {}, &NearbyRock::radius);
        shipPlaceAt(ship, rock.position - Vector{0, 0, rock.radius + ship->radius});
    });
    stage.at(2, [] { EXPECT_LT(shipGetPlayer()->hull->efficiency, 0.97); });
    stage.endAt(2.1);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Places, ARaiderHuntsAFreighterAtKelmarrAndNoClassIsScanned) {
    Stage stage(
        tour("wait 200\narriveIn(\"Kelmarr\")\nwait 200\n"
             "expect(shipIsEnemyOfMine(ship, findobj(\"Gnash\")), \"a raider\")\n"
             "expect(findobj(\"Late Harvest\"), \"a freighter\")\nfinish()\n"));
    stage.at(0.1, [] { systemFindByName("Kelmarr")->encounterChance = 1; });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_FALSE(std::filesystem::exists(stage.userFolder() / "ships"));
}
