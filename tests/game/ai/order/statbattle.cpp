#include "game/ai/order/statbattle.h"

#include "game/ai/agent/hooks.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/statmodel.h"
#include "game/core/clock.h"
#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/ship/lifecycle.h"
#include "tests/support/testship.h"

namespace {

using enum StatBatFlag;

constexpr float farAway = 1e6f;

class FarBattle : public ShipTest {
protected:
    FarBattle() {
        aiInit();
        shipStorePlayer(player);
        statBatNew(1);
    }

    // At a top speed of 1000, and all alike.
    Ship* join(void (*side)(int, Ship*), const Vector& position = {}) {
        Ship* ship = addCruiser("Ship", position);
        ship->impulse->outputParams = testCurve(10, 0, 20, 1000);
        ship->MaxAngularVelocity = ship->MaxAngularAcceleration = {0.5, 0.5, 0.5};
        ship->MaxAcceleration = {200, 200, 200};
        ship->radius = 100;
        side(1, ship);
        return ship;
    }
    Ship* joinA(const Vector& position = {-5000, 0, 0}) {
        return join(statBatAddShipToSideA, position);
    }
    Ship* joinB(const Vector& position = {5000, 0, 0}) {
        return join(statBatAddShipToSideB, position);
    }

    static StatBat& battle() { return *statBatFind(1); }
    static StatBatEntry& entryOf(const Ship* ship) {
        for (const auto& entry : battle().entries())
            if (entry->ship == ship) return *entry;
        throw std::logic_error("not in the battle");
    }
    static bool isHeld(const Ship* ship) {
        return ship->flags2.has(ShipState2::inStatisticalBattle);
    }
    static void step() { statBatUpdateAllWithStep(2); }
    void putPlayerFromRim(double distance) {
        shipStorePosition(player, battle().centre + DVector(0, battle().radius + distance, 0));
        statBatUpdateAllWithStep(0);
    }

    Ship* player = addShip("Player", {0, farAway, 0});
};

TEST_F(FarBattle, RatesDamageAndFirepowerByTheShipsState) {
    Ship* ship = addShip("Rated");
    addSystem(ship, "Hull")->efficiency = 0.5;
    addSystem(ship, "Probe")->efficiency = 0;
    addSystem(ship, "Galley")->efficiency = 0;
    EXPECT_NEAR(statBatShipDamageFraction(ship), (0.5 + 0.1) / 1.1, 1e-9);

    Ship* cruiser = joinA();
    cruiser->photons = cruiser->hull;
    for (const size_t group : {0, 1, 2}) {
        cruiser->weaponGroups[group].mounts.resize(2);
        cruiser->weaponGroups[group].damage = 25;
    }
    cruiser->weaponGroups[1].ammunition = 1;
    cruiser->weaponGroups[2].ammunition = 0;
    EXPECT_DOUBLE_EQ(statBatShipFirepower(cruiser), 50 + 50 + 0.15 * 20);
}

TEST_F(FarBattle, AStepDealsDamageByTheFormulaAndMovesByTheDamage) {
    Ship *whole = joinA(), *battered = joinB();
    statBatSetTimeDilation(1, 3);
    statBatSetTimeDilation(1, -1);
    statBatRunStatistically(1);
    entryOf(battered).damage = 0.5;
    entryOf(battered).firepower /= 2;
    step();
    const double betweenEquals = 0.003 * 0.5 * (1.25 / 2.25) * 2;
    EXPECT_NEAR(entryOf(battered).damage, 0.5 + betweenEquals, 1e-5);
    EXPECT_NEAR(entryOf(whole).damage, betweenEquals / 2, 1e-5);
    EXPECT_NEAR(vec3dLength(shipPosition(whole) - DVector(-5000, 0, 0)), 6000, 1);
    EXPECT_NEAR(vec3dLength(shipPosition(battered) - DVector(5000, 0, 0)), 3000, 1);

    const DVector before = shipPosition(whole);
    statBatUpdateAllWithStep(0.99);
    EXPECT_EQ(shipPosition(whole), before);
    statBatUpdateAllWithStep(0.82);
    EXPECT_NE(shipPosition(whole), before);
}

TEST_F(FarBattle, ShipsStayInTheSphereAndOutOfBodiesAndEachOther) {
    Ship *outer = joinA({300000, 0, 0}), *other = joinB({-300000, 0, 0});
    Ship *inPlanet = joinA({0, 100, 0}), *first = joinA({0, 0, 90000}),
         *second = joinB({0, 0, 90000});
    joinB({0, -100, -180000});
    Ship* planet = addShip("Planet");
    planet->flags2.set(ShipState2::celestialBody);
    planet->radius = 9000;
    statBatSetTimeDilation(1, 1e-6);
    statBatRunStatistically(1);
    step();
    EXPECT_NEAR(shipPosition(outer).x, 200000, 1);
    EXPECT_NEAR(shipPosition(other).x, -200000, 1);
    EXPECT_NEAR(shipDistance(inPlanet, planet), 9000 + 100 + 5000, 1);
    EXPECT_NEAR(shipDistance(first, second), 3 * 1.2 * 200, 1);

    Ship* late = joinA({0, 0, 900000});
    EXPECT_TRUE(isHeld(late));
    EXPECT_LT(vec3dLength(shipPosition(late)), 200000);
}

TEST_F(FarBattle, TheLastShipBehindAWreckIsFoundAndExplodesInItsOwnUpdate) {
    Ship *winner = joinA(), *last = joinB(), *wreck = joinB({9000, 0, 0});
    statBatRunStatistically(1);
    entryOf(wreck).damage = 0.8;
    entryOf(last).damage = 0.79;
    for (int i = 0; i < 100; ++i) step();
    EXPECT_EQ(battle().flags, (Flags<StatBatFlag>{statistical, finished, sideBLost}));
    for (const Ship* loser : {last, wreck}) {
        EXPECT_TRUE(loser->flags.has(ShipState::exploding));
        EXPECT_FALSE(isHeld(loser));
    }
    EXPECT_TRUE(isHeld(winner));

    putPlayerFromRim(0);
    EXPECT_EQ(GetShipCurrentPlanName(winner), "WaitPlan");
    EXPECT_EQ(GetShipCurrentPlanName(last), "");
    putPlayerFromRim(farAway);
    EXPECT_FALSE(isHeld(last));
    EXPECT_FALSE(isHeld(winner));  // he may have other orders by now
}

TEST_F(FarBattle, CrossingTheRimAppliesOnlyNewDamageAndLosesNoTime) {
    Ship* ship = joinA();
    joinB();
    statBatRunStatistically(1);
    step();
    entryOf(ship).damage = 0.4;
    passTime(600);
    putPlayerFromRim(205000);
    EXPECT_TRUE(isHeld(ship));
    putPlayerFromRim(199000);
    EXPECT_FALSE(isHeld(ship));
    EXPECT_NEAR(ship->hull->efficiency, 0.6, 1e-4);
    EXPECT_NEAR(ship->impulse->efficiency, 0.6, 1e-4);
    EXPECT_EQ(ship->lastUpdateTime, clockGetMissionTime());
    putPlayerFromRim(205000);
    EXPECT_FALSE(isHeld(ship));

    for (int i = 0; i < 5; ++i) {
        putPlayerFromRim(211000);
        ASSERT_TRUE(isHeld(ship));
        putPlayerFromRim(0);
    }
    EXPECT_NEAR(ship->hull->efficiency, 0.6, 1e-4);
}

TEST_F(FarBattle, ThePlayersShipKeepsItsUpdateItsPlaceAndItsHelm) {
    Ship* enemy = joinB();
    statBatRunStatistically(1);
    statBatAddShipToSideA(1, player);
    EXPECT_FALSE(isHeld(player));
    step();
    EXPECT_EQ(shipPosition(player), DVector(0, farAway, 0));
    EXPECT_FALSE(player->aiFlags.has(AiFlag::AI_FLYS_SHIP));
    step();
    EXPECT_FALSE(isHeld(enemy));
}

TEST_F(FarBattle, AShipInTwoBattlesIsHeldWhileEitherIsStatistical) {
    Ship* ship = joinA();
    statBatRunStatistically(1);
    statBatNew(2);
    statBatAddShipToSideB(2, ship);
    statBatRunStatistically(2);
    statBatRunViaAI(1);
    EXPECT_TRUE(isHeld(ship));
    statBatRunViaAI(2);
    EXPECT_FALSE(isHeld(ship));
}

TEST_F(FarBattle, ShipsChangeSidesAndLeaveAndAnEmptySideLoses) {
    Ship *turncoat = joinA(), *doomed = joinA(), *loyal = joinB();
    PutSidesOnOpposingEnemyJamTeams(1, 3, 3);
    EXPECT_EQ(loyal->team, 0);
    PutSidesOnOpposingEnemyJamTeams(1, 3, 4);
    EXPECT_EQ(turncoat->team, 3);
    EXPECT_EQ(teamGetRelationship(loyal->team, 3), teamEnemy);

    statBatAddShipToSideB(1, turncoat);
    shipDelete(doomed);
    statBatAddShipToSideA(1, doomed);
    statBatAddShipToSideA(1, nullptr);
    loyal->MaxAcceleration = turncoat->MaxAcceleration = {};
    statBatRunStatistically(1);
    EXPECT_EQ(battle().centre, DVector());
    EXPECT_TRUE(std::isfinite(entryOf(loyal).mobility));
    step();
    EXPECT_EQ(battle().flags, (Flags<StatBatFlag>{statistical, finished, sideALost}));

    statBatNew(1);
    EXPECT_TRUE(battle().entries().empty());
}

}  // namespace
