#include "game/ship/life/services.h"

#include "game/resource/people.h"
#include "game/script/interpret.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/eventcallbacks.h"
#include "game/ship/life/objectives.h"
#include "game/ship/life/player.h"
#include "game/ship/life/staffing.h"
#include "game/ship/life/states.h"
#include "game/ship/messagequeue.h"
#include "game/ship/systems/activation.h"
#include "game/world/objects.h"
#include "tests/game/ship/flying.h"
#include "tests/support/script.h"

namespace {

class Services : public Flying {
protected:
    Ship* ship = addCruiser("Ember");
};

TEST_F(Services, DisablingTakesVitalSystemsDownOnce) {
    ship->warp->flags.set(ResourceFlag::vital);
    ship->warp->damageModifier = 0.5f;
    ship->warp->efficiency = 0.8f;
    ship->scanners->flags.clear({ResourceFlag::vital, ResourceFlag::DisableWithShip});
    shipSetDisabledMessage(ship, {"Captain", "We yield.", "yield"});
    shipDisable(ship);
    shipDisable(ship);
    EXPECT_FLOAT_EQ(ship->warp->efficiency, 0.4f);
    EXPECT_EQ(ship->scanners->efficiency, 1);
    EXPECT_FLOAT_EQ(ship->repairSpeedFactor, 0.1f);
    EXPECT_TRUE(shipMessageIsQueued(nullptr, 0));
}

TEST_F(Services, ASmallerCrewLosesItsDeadFirst) {
    ship->peopleCapacity = 100;
    ship->marineComplement = 30;
    ship->crew->count = {55, 10, 0, 5};
    EXPECT_EQ(shipSetCrewCapacity(ship, 80), 110);
    EXPECT_EQ(shipSetCrewCapacity(ship, 60), 60);
    EXPECT_EQ(ship->crew->count, (std::array{55, 5, 0, 0}));
}

TEST_F(Services, ChargedShieldsProtectTheCrew) {
    shipDamageCrew(ship, 0.6f);
    EXPECT_EQ(ship->crew->count[0], 100);
    ship->ShieldAft->charge = 0;
    shipDamageCrew(ship, 0.6f);
    EXPECT_NEAR(ship->crew->count[0], 90, 1);
}

TEST_F(Services, OfficersRunOutWhateverTheLibraryHas) {
    ship->Legendary = Officer::library;
    for (int i = 0; i < 10; ++i) shipAddRandomLegendaryOfficer(ship);
    EXPECT_EQ(ship->Legendary.word(), 0x1FFu);
}

TEST_F(Services, RepairToAPercentEndsThere) {
    ship->hull->efficiency = 0.3f;
    resourceRepairToPercent(ship->hull, 80);
    EXPECT_NEAR(ship->hull->efficiency, 0.8, 1e-5);
}

TEST_F(Services, SuppressedShieldsComeBackOnlyWhereTheyWereUp) {
    Ship* lowered = addCruiser("Lowered", {9000, 0, 0});
    resourceDeactivate(lowered->shields);
    fly(0.1);
    WorldObject body;
    shipsSetShieldSuppressor(&body);
    fly(1);
    EXPECT_FALSE(resourceIsOnline(ship->shields));
    shipsSetShieldSuppressor(nullptr);
    fly(1);
    EXPECT_TRUE(resourceIsOnline(ship->shields));
    EXPECT_FALSE(resourceIsOnline(lowered->shields));
}

TEST_F(Services, TheHailSelectionGoesWithItsEntry) {
    if (!ship->comm) addSystem(ship, "Comm");
    Ship *a = addShip("A"), *b = addShip("B"), *c = addShip("C");
    for (Ship* other : {a, b, a, c}) addCommEntry(ship, other);
    EXPECT_EQ(shipGetCommList(ship)->entries.size(), 3u);
    shipSetCommSelection(ship, {b, nullptr});
    shipRemoveCommEntry(ship, a);
    EXPECT_NE(shipGetCommSelectionHandle(ship), 0u);
    shipRemoveCommEntry(ship, b);
    EXPECT_EQ(shipGetCommSelectionHandle(ship), 0u);
}

TEST_F(Services, AnObjectiveThatIsAddedAgainBeginsAnew) {
    EXPECT_FALSE(shipObjectiveSetState(ship, "Primary", 2));
    shipObjectiveAdd(ship, "Primary", "Hold", 1);
    shipObjectiveAdd(ship, "Secondary", "Scan", 0);
    EXPECT_TRUE(shipObjectiveSetState(ship, "PRIMARY", 2));
    shipObjectiveAdd(ship, "primary", "Flee", 1);
    EXPECT_TRUE(shipObjectiveDelete(ship, "secondary"));
    ASSERT_EQ(ship->objectives->items.size(), 1u);
    EXPECT_EQ(ship->objectives->items[0].text, "Flee");
    EXPECT_EQ(ship->objectives->items[0].state, 0);
}

TEST_F(Services, AShipsOwnEventHandlerComesBeforeTheOneForAll) {
    scriptTestStart();
    const Script script("proc own { }  proc common { }");
    const auto handlerOf = [](const Ship* whose) {
        return shipGetEventCallback(whose, ShipAiEvent::terrainEntered).procedure();
    };
    shipBindEventCallback(ship, "terrainENTEREDcallback", script, script.number("own"));
    shipBindEventCallback(nullptr, "TerrainEnteredCallback", script, script.number("common"));
    shipBindEventCallback(ship, "Terrain", script, script.number("common"));
    EXPECT_EQ(handlerOf(ship), script.number("own"));
    EXPECT_EQ(handlerOf(addShip("Other")), script.number("common"));
    EXPECT_FALSE(shipGetEventCallback(ship, ShipAiEvent::terrainExited));
    shipClearEventCallbacks(ship, script);
    EXPECT_EQ(handlerOf(ship), script.number("common"));
    interpretFreeAll();
    EXPECT_FALSE(shipGetEventCallback(ship, ShipAiEvent::terrainEntered));
}

TEST_F(Services, TheBridgeWaitsForAStationToClose) {
    struct : Bridge {
        bool open = true;
        std::vector<Ship*> bound;
        bool stationIsActive(const Ship*) override { return open; }
        void stationMenuBind(Ship* shown, const uint8_t*) override { bound.push_back(shown); }
    } screens;
    bridgeInstall(&screens);
    Ship* second = addShip("Second");
    shipMakePlayerShip(ship);
    shipMakePlayerShip(second);
    fly(1);
    EXPECT_EQ(shipGetPlayer(), nullptr);
    screens.open = false;
    fly(1);
    EXPECT_EQ(screens.bound, std::vector{second});
    EXPECT_EQ(shipGetPlayer(), second);

    screens.open = true;
    shipMakePlayerShip(ship);
    shipDelete(ship);
    screens.open = false;
    fly(1);
    EXPECT_EQ(shipGetPlayer(), second);
    bridgeInstall(nullptr);
}

}  // namespace
