#include "game/ship/systems/macros.h"

#include "tests/support/fulldisk.h"
#include "tests/support/testship.h"

namespace {

class Macros : public ShipTest {
protected:
    Macros() { ship->fileName = "vcru"; }

    OpenDataFolder folder;
    Ship* ship = addCruiser("Ember");
};

TEST_F(Macros, APowerMacroSwitchesAsksAndOrders) {
    ship->priorityResource = ship->warp;
    folder.put("ships/vcru/macros/vcru07.pmc",
               "Warp:0:0:0\r\n#Hull:0:0:0\nimpulse: 1: 12.5: 300: 3\r\nSensors:0:9.9:2\n"
               "Cloak:5:15:1\nHull :0:0:0\nHull:0:0\nProbe:0:nan:1\nBridge:0:1e99:1\n" +
                   std::string(79, '#') + "Comm:0:0:0\n");
    applyPowerMacro(ship, 7);
    runSystems();
    EXPECT_EQ(ship->impulse->powerRequest, 12.5);
    EXPECT_EQ(ship->impulse->abovePowerLowPriority, 128);
    EXPECT_EQ(ship->impulse->powerLowPriority, 3);
    EXPECT_FALSE(resourceIsOnline(ship->sensors));
    EXPECT_TRUE(ship->cloak->has(ResourceFlag2::engaged));
    EXPECT_EQ(ship->cloak->powerRequest, 10);
    EXPECT_EQ(ship->priorityResource, nullptr);
    for (const Resource* untouched :
         {ship->warp, ship->hull, ship->probe, ship->bridge, ship->comm})
        EXPECT_EQ(untouched->receivedPower, 20) << untouched->name;
    EXPECT_EQ(loadPowerMacroName(ship, 7), "Warp:0:0:0");
    EXPECT_EQ(loadPowerMacroName(ship, 6), "");
}

TEST_F(Macros, ThePlayersCopyReplacesTheDefault) {
    folder.put("ships/vcru/macros/vcru02.dmc", "Default\nWarp:0.5:1\n");
    folder.put("ships/vcru/macros/vcru04.dmc", "Fifth\nWarp:0.5:1\n");
    folder.put("macros/vcru02.dmc", "Mine\nhull: 0.25: 1\nImpulse:-3:0\nSensors:0.5");
    ship->impulse->repairPriority = 1;
    EXPECT_FALSE(loadDamageMacro(ship, 4));
    EXPECT_FALSE(loadDamageMacro(ship, 1));
    EXPECT_TRUE(loadDamageMacro(ship, 2));
    EXPECT_EQ(loadDamageMacroName(ship, 2), "Mine");
    EXPECT_EQ(ship->hull->repairPriority, 0.25);
    EXPECT_TRUE(ship->hull->has(ResourceFlag::repairLock));
    for (const Resource* none : {ship->warp, ship->impulse, ship->sensors})
        EXPECT_EQ(none->repairPriority, 0) << none->name;
}

TEST_F(Macros, ANewTitleKeepsEveryOtherLine) {
    std::string lines = "#" + std::string(200, '-') + "\r\n";
    for (int i = 0; i < 150; ++i) lines += "Nowhere:0.5:1\n";
    folder.put("ships/vcru/macros/vcru01.dmc", "Default\r\n" + lines);
    folder.put("ships/vcru/macros/vcru02.dmc", "Only a title");
    folder.put("ships/vcru/macros/vcru03.dmc", "D\n" + lines);
    const std::string titles[] = {"A", "B", "C", "D"};
    EXPECT_TRUE(damageMacroTitlesSave(ship, titles));
    EXPECT_EQ(folder.written("macros/vcru01.dmc"), "B\n" + lines);
    EXPECT_EQ(folder.written("macros/vcru02.dmc"), "C\n");
    EXPECT_EQ(folder.written("macros/vcru03.dmc"), "") << "the game's own may become better";
    EXPECT_FALSE(loadDamageMacro(ship, 0));
}

TEST_F(Macros, SavedOrdersComeBackAndSurviveAFullDisk) {
    ship->hull->repairPriority = 0.125;
    ship->hull->flags.set(ResourceFlag::repairLock);
    ASSERT_TRUE(saveDamageMacro(ship, 3, "Hull first"));
    ship->hull->repairPriority = 0;
    ship->hull->flags.set(ResourceFlag::repairLock, false);
    {
        const FullDisk full(20);
        EXPECT_FALSE(saveDamageMacro(ship, 3, "Hull last"));
    }
    EXPECT_TRUE(loadDamageMacro(ship, 3));
    EXPECT_EQ(loadDamageMacroName(ship, 3), "Hull first");
    EXPECT_EQ(ship->hull->repairPriority, 0.125);
    EXPECT_TRUE(ship->hull->has(ResourceFlag::repairLock));
}

}  // namespace
