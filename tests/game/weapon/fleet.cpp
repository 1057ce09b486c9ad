// The small world's arms in the real game, watched from the side.
#include "game/ai/gunnery/trigger.h"
#include "game/ship/flight/target.h"
#include "tests/support/named.h"
#include "tests/support/pixels.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

// A shot's faint light on the hulls doesn't count.
int litPixels(const Picture32& picture) {
    return countPixels(picture, {60, 130, 520, 220},
                       [](Tint seen) { return seen.brightest() > 60; });
}

float shieldCharge(const Ship* ship) {
    float sum = 0;
    for (const Resource* facing : shipShieldFacings(ship)) sum += facing->charge;
    return sum;
}

struct Show {
    const char* people;
    Shoot group;
    double seenAfter;  // seconds
    bool harms = true;
    int pixels = 100;  // that light up
};

class FleetArms : public testing::TestWithParam<Show> {};

INSTANTIATE_TEST_SUITE_P(
    , FleetArms,
    testing::Values(Show{"Allumbrine", Shoot::primary, 0.25}, Show{"Varkesh", Shoot::primary, 0.1},
                    Show{"Varkesh", Shoot::secondary, 0.25}, Show{"Crysand", Shoot::secondary, 0.5},
                    Show{"Allumbrine", Shoot::special, 1}, Show{"Varkesh", Shoot::special, 1},
                    Show{"Nolvari", Shoot::special, 3.4, false},
                    Show{"Dask", Shoot::special, 1, false, 30}));

TEST_P(FleetArms, AreSeenAndHit) {
    const Show show = GetParam();
    Stage stage(Stage::Source{std::string(R"(include "shared/space.script"
        openSpace()
        board(loadshipat("Varkesh Fighter", 0, 0, 0))
        shipname(loadshipat("Crysand Freighter", 3000, 0, 5000), "Target")
        shipname(loadshipat(")") +
                              show.people + R"( Cruiser", -800, 0, 5000), "Gun")
        wait 4200
        finish())"});
    int before = 0;
    float charge = 0, least = 1e9f;
    stage.at(0.2, [] {
        Ship* gun = named("Gun");
        matrixRotationY(gun->object->orientation, 1.5707964f);
        shipSetTargetObject(gun, named("Target"));
    });
    stage.shoot(0.5, [&](const Picture32& picture) { before = litPixels(picture); });
    stage.at(0.6, [&] {
        charge = shieldCharge(named("Target"));
        shipFireWeaponsAtTarget(named("Gun"), {show.group, Shoot::fore});
    });
    stage.shoot(0.6 + show.seenAfter, [&](const Picture32& picture) {
        EXPECT_GT(litPixels(picture), before + show.pixels);
    });
    stage.everyFrame([&] {
        if (charge > 0 && named("Target")) least = std::min(least, shieldCharge(named("Target")));
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(least < charge - 10, show.harms) << least << " of " << charge;
}

}  // namespace
