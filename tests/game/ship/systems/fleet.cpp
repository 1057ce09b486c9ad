// Systems of the small world's own cruiser, in the real game.
#include "game/core/gamestate.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/damage.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

int damagedSystems(const Ship* ship) {
    int count = 0;
    resourceForEach(ship->resources,
                    [&count](Resource& system) { count += system.efficiency < 1; });
    return count;
}

TEST(FleetSystems, AShotReachesTheHullOnlyThroughAFallenShield) {
    Stage stage(Stage::Source{"include \"shared/verdict.script\"\nwait 1500\nfinish()"});
    Ship* ship = nullptr;
    stage.at(0.1, [&] {
        mainBeginMission();
        ship = loadShipSystems("vcru", false, 5000, 0, 0);
    });
    stage.at(1, [&] {
        ShieldHit hit{.kind = DamageKind::impact,
                      .amount = 20,
                      .point = {5000, 3000, 0},
                      .direction = {0, -1, 0}};
        Resource* const top = ship->ShieldTop;
        ASSERT_TRUE(resourceIsOnline(top));
        resourceForEach(ship->resources, [](const Resource& system) {
            if (!resourceIsOnline(&system) || system.chargeRate <= 0) return;
            EXPECT_GT(system.charge, 0.9f * system.maxCharge) << system.name << " began uncharged";
        });
        const float charge = top->charge;
        shieldTakeHit(top, hit);
        EXPECT_LT(top->charge, charge);
        EXPECT_EQ(damagedSystems(ship), 0);

        top->charge = 0;
        hit.direction = {0, 1, 0};
        shieldTakeHit(top, hit);
        EXPECT_EQ(damagedSystems(ship), 0);
        hit.direction = {0, -1, 0};
        shieldTakeHit(top, hit);
        EXPECT_GT(damagedSystems(ship), 0);
        EXPECT_LT(ship->hull->efficiency, 1);
    });
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
