#include "game/ai/agent/shipai.h"
#include "game/ai/order/combatorders.h"
#include "game/ship/systems/generators.h"
#include "tests/game/ai/plan/story.h"

#include <gtest/gtest.h>
#include <map>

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

// A bank counts twice, with its one mount.
TEST(PowerScene, InABattleNoSystemFlickers) {
    Stage stage(Stage::Source{R"(
        include "shared/home.script"
        openSpace()
        setTeamRelationship(1, 2, enemies)
        setTeamRelationship(2, 1, enemies)
        place("Crysand Cruiser", "Lapidary", 1, 0, 0, 0)
        place("Dask Cruiser", "Salvor", 2, 0, 0, 9000)
        board(place("Varkesh Fighter", "Watcher", 3, 0, -900000, 0))
        wait 60000)"});
    stage.setFrameRate(30);
    stage.at(0.5, [] {
        orderAttack(GetOrMakeShipAI(named("Lapidary")), named("Salvor"));
        orderAttack(GetOrMakeShipAI(named("Salvor")), named("Lapidary"));
    });
    std::map<const Resource*, bool> online;
    int switches = 0;
    stage.everyFrame([&] {
        if (clockGetMissionTime() < 1) return;
        for (const char* name : {"Lapidary", "Salvor"})
            if (const Ship* ship = named(name))
                resourceForEach(ship->resources, [&](const Resource& system) {
                    const bool now = resourceIsOnline(&system);
                    const auto [known, isNew] = online.emplace(&system, now);
                    switches += std::exchange(known->second, now) != now;
                });
    });
    stage.endAt(25);
    stage.run();
    EXPECT_GT(online.size(), 60u);
    EXPECT_LT(switches, 40);
}

}  // namespace
