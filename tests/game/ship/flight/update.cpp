#include "game/ship/flight/update.h"

#include "game/core/clock.h"
#include "game/resource/marines.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/gunneryaim.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/death.h"
#include "tests/game/ship/flying.h"

#include <numbers>

namespace {

TEST_F(Flying, AShipWithoutHealthyCrewDiesAndIsDeleted) {
    Ship* ship = addCruiser("Ember");
    Ship* unmanned = addShip("Buoy", {9000, 0, 0});
    ship->crew->count = {0, 40, 0, 0};
    fly(0.05);
    EXPECT_FALSE(shipIsValid(ship));
    EXPECT_TRUE(shipIsValid(unmanned));
}

TEST_F(Flying, ALostCrewStopsAllRepairsAndOnlyThePlayersCounts) {
    Ship* player = addPlayer();
    Ship* other = addCruiser("Other", {9000, 0, 0});
    other->flags.set(ShipState::crewLost);
    fly(0.05);
    EXPECT_TRUE(other->flags.has(ShipState::disabled));
    EXPECT_EQ(other->repairSpeedFactor, 0);
    EXPECT_EQ(shipsGetPlayerDeathState(), DeathState::none);
    player->flags.set(ShipState::crewLost);
    fly(0.05);
    EXPECT_EQ(shipsGetPlayerDeathState(), DeathState::crewDied);
    EXPECT_EQ(shipGetPlayer(), player);
}

TEST_F(Flying, SabotageInterferesOnceHoweverManyAreAtIt) {
    Ship* ship = addCruiser("Ember");
    for (const char* name : {"A", "B"})
        AddBoardingParty(addShip(name, {9000, 0, 0}, 1), ship)->targets = {"warp"};
    fly(0.1);
    EXPECT_FLOAT_EQ(ship->warp->interference, 0.6f);
    ship->boardingParties.clear();
    fly(0.05);
    EXPECT_EQ(ship->warp->interference, 0);
}

TEST_F(Flying, RepairsMakeUpForTheFramesThatWereSkipped) {
    Ship *steady = addCruiser("Steady"), *away = addCruiser("Away", {9000, 0, 0});
    fly(0.05);
    for (Ship* ship : {steady, away}) {
        ship->warp->efficiency = 0.5f;
        ship->warp->repairPriority = 1;
    }
    away->flags2.set(ShipState2::inStatisticalBattle);
    fly(2);
    EXPECT_GT(steady->warp->efficiency, 0.5f);
    EXPECT_EQ(away->warp->efficiency, 0.5f);
    away->flags2.clear(ShipState2::inStatisticalBattle);
    fly(0.05);
    EXPECT_NEAR(away->warp->efficiency, steady->warp->efficiency, 1e-4);
}

TEST_F(Flying, ABankIsRepairedTwiceAsFastAsATopLevelSystem) {
    Ship* ship = addCruiser("Ember");
    fly(0.05);
    Resource* const bank = ship->weaponGroups[0].arcSystems[0];
    for (Resource* system : {ship->warp, bank}) {
        system->efficiency = 0.5f;
        system->repairPriority = 1;
    }
    fly(2);
    const float gain = (ship->warp->efficiency - 0.5f) / ship->warp->damageModifier;
    EXPECT_GT(gain, 0);
    EXPECT_NEAR((bank->efficiency - 0.5f) / bank->damageModifier, 2 * gain, gain / 100);
}

TEST_F(Flying, AHeldShipIsUpdatedOnceAndAWebOpensAfterEighteenSeconds) {
    Ship *held = addCruiser("Held"), *holder = addCruiser("Holder", {900, 0, 0});
    held->tractorHolder = holder;
    holder->tractoredShip = held;
    held->flags2.set(ShipState2::caged);
    fly(17.5, 0.25);
    EXPECT_TRUE(held->flags2.has(ShipState2::caged));
    fly(1, 0.25);
    EXPECT_FALSE(held->flags2.has(ShipState2::caged));
    held->tractorHolder = holder->tractoredShip = nullptr;
}

TEST_F(Flying, TheCloakFadesEnemiesAwayAndFriendsToAQuarter) {
    addPlayer();
    Ship *enemy = addCruiser("Enemy", {900, 0, 0}, 1), *ally = addCruiser("Ally", {-900, 0, 0});
    for (Ship* ship : {enemy, ally}) {
        cloakInstallHooks(ship);
        shipCloakOn(ship);
    }
    fly(2);
    EXPECT_NEAR(enemy->object->visibility, 0.5, 0.03);
    EXPECT_NEAR(ally->object->visibility, 0.625, 0.03);
    fly(2.3);
    EXPECT_TRUE(enemy->flags.has(ShipState::cloaked));
    EXPECT_TRUE(enemy->object->flags.has(ObjectFlag::hidden));
    EXPECT_FALSE(ally->object->flags.has(ObjectFlag::hidden));
    EXPECT_EQ(ally->object->visibility, 0.25f);

    // A breach drops the cloak, and it can't be raised again.
    shipStartCoreBreach(enemy, true, 60);
    EXPECT_FALSE(enemy->object->flags.has(ObjectFlag::hidden));
    shipCloakOn(enemy);
    fly(2.2);
    EXPECT_TRUE(enemy->flags.has(ShipState::decloaked));
    EXPECT_EQ(enemy->object->visibility, 1);
}

TEST_F(Flying, BeyondTheSystemsEdgeLiesTheNextOne) {
    Ship* ship = addShip("Ember");
    shipPlaceAt(ship, 0x1p26f + 1024, 0, 0);
    shipCrossSystemEdge(ship);
    EXPECT_EQ(ship->object->position.x, -0x1p26f + 1024);
    EXPECT_EQ(ship->positionHistory[0], DVector(ship->object->position));
    EXPECT_EQ(ship->location.system, (Location::Triple{1, 0, 0}));
}

TEST_F(Flying, TheLastShipThatWarpedIsOneThatStillExists) {
    Ship *first = addShip("First"), *second = addShip("Second");
    shipNoteWarpOut(first);
    fly(10, 1);
    shipNoteWarpOut(second);
    shipDelete(second);
    EXPECT_EQ(shipGetLastWarpedShip(), first);
    fly(21, 1);
    EXPECT_EQ(shipGetLastWarpedShip(), nullptr);
    EXPECT_FALSE(first->flags2.has(ShipState2::recentlyWarped));
}

TEST_F(Flying, CommandsStayWithinWhatTheDriveAllows) {
    Ship* ship = addCruiser("Ember");
    ship->MaxAngularVelocity = {1, 1, 1};
    shipSetAngularVelocity(ship, 1, -50);
    const float limit = ship->angularVelocity.y;
    EXPECT_LT(limit, 0);
    shipStartEmergencyTurn(ship);
    shipSetAngularVelocity(ship, 1, -50);
    EXPECT_FLOAT_EQ(ship->angularVelocity.y, 2 * limit);

    ship->velocity = {500, 0, 500};
    shipAccelerate(ship, 0, 0, -1);
    EXPECT_EQ(ship->velocity, (Vector{500, 0, shipGetFullPowerImpulseSpeed(ship)}));
}

TEST_F(Flying, TheGunsTurnGentlyOrFollowTheTarget) {
    Ship* player = addPlayer();
    player->flags2.set(ShipState2::gunnery);
    optionsPadlock() = 0;
    for (int frame = 0; frame < 30; ++frame) {
        player->gunneryYaw.commandedRate = player->gunneryPitch.commandedRate = 1;
        shipUpdateGunneryAim(player, 0.1);
    }
    EXPECT_FLOAT_EQ(player->gunneryYaw.rate, 0.838f);
    EXPECT_FLOAT_EQ(player->gunneryPitch.angle, std::numbers::pi_v<float> / 4);
    EXPECT_LT(player->aimDirection.y, 0);

    optionsPadlock() = 1;
    shipSetTargetObject(player, addShip("Abeam and below", {800, -600, 0}));
    shipUpdateGunneryAim(player, 0.1);
    EXPECT_LT(vectorDistance(player->aimDirection, {0.8f, -0.6f, 0}), 1e-5);
}

}  // namespace
