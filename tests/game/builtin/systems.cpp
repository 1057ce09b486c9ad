// The builtins for a ship's systems, its figures and its people.
#include "base/text.h"
#include "game/builtin/registrar.h"
#include "game/hud/verbal/fleetcommander.h"
#include "game/resource/marines.h"
#include "game/ship/handles.h"
#include "game/ship/lifecycle.h"
#include "game/ship/shipcallbacks.h"
#include "tests/support/testship.h"

#include <gmock/gmock.h>

namespace {

class SystemBuiltins : public ShipTest {
protected:
    SystemBuiltins() {
        interpretInitGameOpcodes();
        shipAddDeleteCallback([](Ship* deleted) { interpretRemoveHandle(deleted); });
    }

    // The handles of the two ships are in "ship" and "other".
    int valueOf(const std::string& expression, const std::string& before = "") {
        scriptOutput().clear();
        const Script script(
            textFormat("var value  var ship = %d  var other = %d\n%s\nvalue = %s\nwait 9999",
                       static_cast<int>(shipHandle), static_cast<int>(otherHandle), before.c_str(),
                       expression.c_str()));
        run(30, 0);
        return script.program() ? script.global(0) : -999;
    }
    void perform(const std::string& lines) { EXPECT_EQ(valueOf("1", lines), 1) << scriptOutput(); }

    Ship *ship = addCruiser("Ember", {}, 1), *other = addCruiser("Fang", {0, 0, 900}, 2);
    uint32_t shipHandle = interpretGetShipHandle(ship), otherHandle = interpretGetShipHandle(other);
};

TEST_F(SystemBuiltins, ReadAndChangeFigures) {
    ship->warp->output = 65532;
    ship->sensors->interference = 0.25f;
    ship->object->localVelocity.z = 50;
    ship->MaxVelocity = 200, other->MaxVelocity = 0;
    AddBoardingParty(other, ship)->people.count = {7, 2};
    struct Case {
        const char *before, *expression;
        int value;
    };
    const Case cases[] = {
        {"", R"(getshippower(ship, "warp"))", 65532},
        {"", "getshipspeed(ship) + getshipspeed(other)", 25},
        {"", R"(getShipResEff(ship, "Sensors"))", 75},
        {"", R"(getShipResEff(ship, "Teapot") + shipgetresefeff(ship, "Teapot"))", -1},
        {"", R"(shipcheckresource(ship, "Hull") + shipcheckresource(0, "Hull"))", 1},
        {R"(turnon(ship, "Teapot"))", R"(getResState(ship, "Warp"))", 1},
        {R"(damageShipSys(other, "Hull", 75))", R"(getshipstat(other, "Hull"))", 25},
        {R"(shipRepairResource(other, "Hull", 50))", R"(getshipstat(other, "Hull"))", 50},
        {"shipsetnumphotons(ship, 70000)", "shipgetnumphotons(ship)", 4464},
        {"setscore(10)  incrementScore(5)", "getscore()", 15},
        {"shipConvertCrew(ship, 9)  shipConvertCrew(ship, -5)", "shipCountPeople(ship, 2, 0)", 4},
        {"", "shipCountPeople(ship, 3, 4) + shipCountPeople(ship, 0, -1)", 9},
        {"shipSetMaxMarines(ship, 12)", "shipCountPeople(ship, 1, 0)", 12},
        {"", "countEnemyMarines(ship, other) + countEnemyMarines(other, ship)", 7},
        {R"(setBoardingPartyTarget(ship, other, "Hull"))",
         R"(not (getBoardingPartyTarget(ship, other) != "Hull"))", 1},
        {"setExperience(ship, 1, 9)", "not (getExperience(ship, 1) != 1.5)", 1},
    };
    for (const Case& row : cases)
        EXPECT_EQ(valueOf(row.expression, row.before), row.value)
            << row.expression << scriptOutput();
}

TEST_F(SystemBuiltins, AHundredPercentDestroyWhateverTheHitPoints) {
    for (const float hitPoints : {41.f, 47.f, 55.f, 61.f, 750.f}) {
        Resource* system = addSystem(ship, std::to_string(static_cast<int>(hitPoints)));
        system->damageModifier = 1 / hitPoints;
        perform("damageShipSys(ship, \"" + system->name + "\", 100)");
        EXPECT_TRUE(system->has(ResourceFlag::destroyed)) << hitPoints;
    }
    ship->ArmorRating = 0;
    perform(R"(damageSubSys(ship, "Shields", 1))");
    EXPECT_EQ(ship->ShieldAft->efficiency, 1);
}

TEST_F(SystemBuiltins, AWarpChecksTheNameBeforeTheShip) {
    const std::pair<const char*, const char*> cases[] = {
        {R"(warp(0, "Nowhere", "any", ""))", "Invalid system name passed to warp."},
        {R"(warp(ship, "Nowhere", 1, 2))", "Invalid arg 3 to warp"},
        {R"(warpto(ship, "Nowhere", "any"))", "Invalid arg 3 to warp"},
        {R"(setwarpposition(ship, 1, "far", 3))", "Invalid type given to moveobject"},
    };
    for (const auto& [call, complaint] : cases) {
        EXPECT_NE(valueOf("1", call), 1) << call;
        EXPECT_THAT(scriptOutput(), testing::HasSubstr(complaint));
    }
}

TEST_F(SystemBuiltins, GiveOrders) {
    perform(
        R"(throttleResource(ship, "Warp", 1.5, 1, 0)  throttleResource(ship, "Impulse", 0.75, 0, 1)
               modifyResource(ship, "Sensors", 0)  DoThingToOtherShip(ship, "Security", other)
               interpretAddLegendaryOfficer(ship, 0x1FF)  addRandomLegendaryOfficer(ship)
               interpretRemoveLegendaryOfficer(ship, 6)  setFleetCommander(ship, other, "Hail Fang"))");
    runSystems();
    EXPECT_EQ(ship->warp->receivedPower, 15);
    EXPECT_EQ(ship->impulse->receivedPower, 15);
    EXPECT_FALSE(resourceIsOnline(ship->sensors));
    EXPECT_TRUE(ship->security->marines->transport);
    EXPECT_EQ(ship->Legendary.word(), 0x1F9u);
    EXPECT_EQ(verbalFleetCommanderText(), "Hail Fang");
    shipDelete(other);
    EXPECT_EQ(verbalFleetCommanderText(), "Hail Fleet Commander");
}

TEST_F(SystemBuiltins, WrongArgumentsEndTheScriptWithTheReason) {
    shipDelete(other);
    const std::pair<const char*, const char*> cases[] = {
        {R"(getshipstat(0, "Hull"))", "getShipStat:  invalid tag (!ship)."},
        {R"(getshipstat(ship + 50, "Hull"))", "getShipStat:  too few objs."},
        {R"(getshippower(other, "Hull"))", "getShipPower:  invalid ship."},
        {R"(getshippower(ship, "Teapot"))", "getShipPower:  invalid resource."},
        {R"(turnoff(other, "Hull"))", "Invalid ship handle passed to turnoff."},
        {R"(damageSubSys(ship, "Hull", 1))", "No SubResources on Hull resource."},
        {R"(shipEnableResource(ship, "%s"))", "shipEnableResource: Couldn't find resource %s"},
        {"getCommPrecision(ship, other)", "getCommPrecision:  bad ship 1"},
        {"restoreCrew(other)", "restoreCrew:  bad ship."},
    };
    for (const auto& [call, message] : cases) {
        EXPECT_NE(valueOf("1", call), 1) << call;
        EXPECT_THAT(scriptOutput(), testing::HasSubstr(message));
    }
}

}  // namespace
