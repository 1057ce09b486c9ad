#include "game/ship/life/death.h"

#include "base/random.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/player.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/statistics.h"
#include "tests/game/ship/flying.h"

#include <algorithm>

namespace {

class Death : public Flying {
protected:
    Ship* addLargeShip(const Vector& position = {}) {
        Ship* ship = addCruiser("Ember", position, 1);
        giveModel(ship, 100);
        ship->Scale = 5;
        for (const char* name : {"D01", "D02", "D03"})
            ship->damageAreaNodes.push_back(addSystem(ship, name, ship->hull));
        return ship;
    }
    static int burstAreas(const Ship* ship) {
        int count = 0;
        for (const Resource* area : ship->damageAreaNodes)
            count += area->has(ResourceFlag::destroyed);
        return count;
    }
};

TEST_F(Death, AnExplosionTakesItsTimeAndShowsOneBlast) {
    Ship *ship = addCruiser("Ember"), *near = addCruiser("Near", {0, 0, 300}, 1);
    for (Ship* const each : {ship, near}) giveModel(each, 100);
    ship->explosionEnergy = 20;
    shipStartExplosion(ship);
    fly(1.4);
    EXPECT_EQ(effectsCount(), 0u);
    EXPECT_TRUE(shipIsInPlay(ship));
    EXPECT_EQ(near->hull->efficiency, 1);
    fly(0.3);
    EXPECT_LT(near->hull->efficiency, 1);
    EXPECT_FALSE(shipIsValid(ship));
    EXPECT_EQ(effectsCount(), 1u);
}

TEST_F(Death, APermanentHulkBurstsAreaByAreaAndStays) {
    Ship *ship = addLargeShip(), *victim = addCruiser("Victim", {9000, 0, 0});
    AddBoardingParty(ship, victim);
    shipDie(ship, -1);
    EXPECT_EQ(ship->name, "Hulk");
    EXPECT_EQ(ship->team, teamGetNeutral());
    EXPECT_TRUE(victim->boardingParties.empty());
    fly(1.7);
    EXPECT_EQ(burstAreas(ship), 0);
    fly(0.1);
    EXPECT_TRUE(ship->damageAreaNodes[2]->has(ResourceFlag::destroyed));
    EXPECT_EQ(burstAreas(ship), 1);
    fly(1.8);
    EXPECT_EQ(burstAreas(ship), 2);
    fly(600, 2);
    ASSERT_TRUE(shipIsInPlay(ship));
    EXPECT_FLOAT_EQ(ship->HitPoints, ship->Mass / 10);
    EXPECT_EQ(shipGetPeople(ship, ShipPeople::crew, PeopleKind::dead), 100);
}

TEST_F(Death, OtherHulksBlowUpInTheEnd) {
    std::vector<Ship*> hulks;
    for (float i = 0; i < 20; ++i) shipDie(hulks.emplace_back(addLargeShip({i * 9000, 0, 0})), 0);
    fly(5);
    EXPECT_EQ(std::ranges::count_if(hulks, shipIsValid), 20);
    fly(1);
    EXPECT_LT(std::ranges::count_if(hulks, shipIsValid), 8);
    fly(400, 4);
    EXPECT_EQ(std::ranges::count_if(hulks, shipIsValid), 0);
}

TEST_F(Death, FightersDieWithTheirCarrierButWingmenDont) {
    Ship* carrier = addLargeShip();
    Ship *inBay = addShip("In bay"), *outside = addShip("Outside"), *wingman = addShip("Wingman");
    inBay->flags.set(ShipState::hidden);
    inBay->flags2.set(ShipState2::carriedFighter);
    carrier->fighters = {inBay, outside};
    carrier->wingmen = {wingman};
    shipDie(carrier, -1);
    EXPECT_FALSE(shipIsInPlay(inBay));
    EXPECT_FALSE(shipIsInPlay(outside));
    EXPECT_TRUE(shipIsInPlay(wingman));
    EXPECT_EQ(effectsCount(), 1u);
}

TEST_F(Death, ThePlayerGoesOnInTheCameraShip) {
    Ship* camera = addShip("External Camera");
    shipSetCameraShip(camera);
    Ship* player = addLargeShip({0, 0, 1000});
    shipStorePlayer(player);
    shipDie(player, 0);
    EXPECT_TRUE(player->flags.has(ShipState::destroyed));
    EXPECT_EQ(shipGetPlayer(), camera);
    EXPECT_EQ(shipsGetPlayerDeathState(), DeathState::shipDied);
    EXPECT_EQ(camera->object->position, (Vector{300, 300, 1300}));
    EXPECT_NEAR(camera->object->orientation.column(2).y, -1 / std::sqrt(3), 1e-3);
}

TEST_F(Death, ACallbackMayDeleteTheDyingShip) {
    shipAddDiedCallback(shipDelete);
    Ship* ship = addLargeShip();
    shipDie(ship, 0);
    EXPECT_FALSE(shipIsValid(ship));
    EXPECT_TRUE(ship->name.empty());
    shipRemoveDiedCallback(shipDelete);
}

TEST_F(Death, AllMachinesDrawTheSameHulkFromItsSeed) {
    Ship *here = addLargeShip(), *there = addLargeShip({9000, 0, 0});
    for (Ship* ship : {here, there}) {
        randNext();
        const uint32_t running = randGetSeed();
        ship->explosionSeed = 4711;
        shipDie(ship, 0);
        EXPECT_EQ(randGetSeed(), running);
    }
    EXPECT_NE(here->currentAngularVelocity, Vector());
    EXPECT_EQ(here->currentAngularVelocity, there->currentAngularVelocity);
    EXPECT_EQ(here->object->localVelocity, there->object->localVelocity);
}

TEST_F(Death, ARemoteShipWaitsForItsOwner) {
    netState().gameActive = true;
    Ship* ship = addCruiser("Ember");
    ship->netId = 0x03000001;
    shipStartExplosion(ship);
    EXPECT_FALSE(ship->flags.has(ShipState::exploding));
    shipDie(ship, 1);
    EXPECT_TRUE(shipIsInPlay(ship));
}

TEST_F(Death, ABreachWithCountdownLeavesTheDriveRunning) {
    Ship* ship = addLargeShip();
    ship->HullClass = 2;
    ship->generators[0]->ratedOutput = 10;
    shipStartCoreBreach(ship, true, 10);
    EXPECT_NEAR(ship->explosionEnergy, 27.5348, 1e-3);
    shipStartCoreBreach(ship, false, 1);  // only once
    fly(9.9);
    EXPECT_FALSE(ship->warp->has(ResourceFlag::destroyed));
    fly(0.2);
    EXPECT_TRUE(ship->warp->has(ResourceFlag::destroyed));
    EXPECT_TRUE(ship->flags.has(ShipState::exploding));
}

TEST_F(Death, ASelfDestructionIsItsLastAttackersVictoryAndItsBlastsVictimsItsOwn) {
    Ship *ship = addCruiser("Ember", {}, 1), *enemy = addCruiser("Fang", {0, 0, 300}, 2);
    for (Ship* const each : {ship, enemy}) giveModel(each, 100);
    enemy->hull->flags.set(ResourceFlag::DeathCondition);
    ship->lastAttacker = enemy;
    ship->generators[0]->ratedOutput = 2000;
    shipStartCoreBreach(ship, true, 1);
    fly(2);
    damageStatsSetSource(enemy, true);  // his beams go on
    fly(1);
    EXPECT_EQ(damageStatsSum(enemy, ship, tallyWeapons | 1), 1);
    EXPECT_EQ(damageStatsSum(ship, enemy, tallyWeapons | 1), 1);
}

TEST_F(Death, ACoreThatCantBeLoadedStaysAboard) {
    Ship* ship = addCruiser("Ember");
    ship->WarpCore = "nothing";
    shipEjectWarpCore(ship, 10);
    EXPECT_FALSE(ship->flags2.has(ShipState2::coreBreach));
    EXPECT_FALSE(ship->warp->has(ResourceFlag::destroyed));
}

TEST_F(Death, ABreakdownStopsTheShipAndShakesOneSystem) {
    Ship* ship = addShip("Ember");
    Resource* worn = addSystem(ship, "Sensors");
    Resource *impulse = addSystem(ship, "Impulse"), *last = addSystem(ship, "Warp");
    worn->efficiency = 0.8f;
    ship->velocity.z = 100;
    impulse->powerRequest = 50;
    for (int i = 0; i < 3; ++i) breakdownAddProbability(ship, 0.1f);
    EXPECT_NEAR(breakdownAddProbability(ship, 1), 0.271, 1e-6);
    EXPECT_GT(breakdownRoll(ship, 1), 0);
    EXPECT_EQ(ship->breakdownChance, 0);
    EXPECT_EQ(ship->velocity.z, 0);
    EXPECT_EQ(impulse->powerRequest, 50);
    EXPECT_EQ(worn->efficiency, 0.8f);
    EXPECT_NEAR(impulse->efficiency, 0.85, 1e-5);
    EXPECT_EQ(last->efficiency, 1);
}

}  // namespace
