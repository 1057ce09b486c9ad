#include <gtest/gtest.h>

#include "game/ship/systems/generators.h"
#include "tests/game/ai/plan/story.h"

namespace {

double sumOfGrants(const Ship* ship) {
    double sum = 0;
    resourceForEach(ship->resources, [&](const Resource& system) {
        if (system.powerLowPriority < 128) sum += system.powerRequest;
    });
    return sum;
}

TEST(PowerScene, TheFacingUnderFireIsStrengthenedBeforeEachHitAndOnlyThen) {
    Stage stage("power");
    int hits = 0, frames = 0, strongFrames = 0;
    float charge = 0;
    bool wasStrong = false;
    stage.everyFrame([&] {
        const Ship* ship = named("Guarded");
        if (!ship || clockGetMissionTime() < 0.3) return;
        const Resource* facing = ship->ShieldStarboard;
        if (facing->charge < charge - 1) {
            ++hits;
            EXPECT_TRUE(wasStrong) << "hit " << hits;
        }
        charge = facing->charge;
        wasStrong = facing->receivedPower == facing->outputParams.phigh;
        ++frames;
        strongFrames += wasStrong;
        EXPECT_LT(ship->ShieldPort->receivedPower, 1.1f * ship->ShieldPort->outputParams.plow);
        for (const Ship* each : {ship, static_cast<const Ship*>(named("Runner"))})
            EXPECT_LE(sumOfGrants(each), shipTotalPowerOutput(each) + 0.01) << each->name;
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_GE(hits, 4);
    EXPECT_LT(strongFrames, frames / 3);
}

}  // namespace
