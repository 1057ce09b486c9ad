#include "game/ship/systems/damage.h"

#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/resource/marines.h"
#include "game/ship/life/death.h"
#include "game/ship/lifecycle.h"
#include "game/ship/messagequeue.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/lifesupport.h"
#include "game/ship/systems/messages.h"
#include "game/ship/systems/repair.h"
#include "game/ship/systems/statistics.h"
#include "tests/support/testship.h"

namespace {

using enum DamageKind;

double pointsLost(const Resource* system) {
    return (1 - system->efficiency) / system->damageModifier;
}

class Damage : public ShipTest {
protected:
    Ship* ship = addCruiser("Ember");
    Ship* enemy = addShip("Fang");
};

TEST_F(Damage, AFacingDeflectsPaysAndLetsTheRestThrough) {
    struct Case {
        float output, charge;
        bool bleeds, online;
        float chargeAfter, through, delay;
    };
    const Case cases[] = {
        {0.6f, 50, false, true, 10, 0, 0}, {0.6f, 30, false, true, 0, 10, 30},
        {1.5f, 50, true, true, 50, 2, 0},  {0.6f, 50, false, false, 50, 100, 0},
        {1.0f, 0, false, true, 0, 100, 0},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(&row - cases);
        Resource* facing = addCruiser("Target")->ShieldFore;
        facing->output = row.output, facing->charge = row.charge;
        facing->flags.set(ResourceFlag::online, row.online);
        shieldTakeHit(facing, {.amount = 100, .bleedsThrough = row.bleeds, .straightToHull = true});
        EXPECT_NEAR(facing->charge, row.chargeAfter, 0.001);
        EXPECT_NEAR(pointsLost(facing->ship->hull), row.through, 0.001);
        EXPECT_EQ(facing->rechargeDelay, row.delay);
    }
}

TEST_F(Damage, ARemoteShipsHitGoesToItsOwner) {
    struct Owner : Peers {
        void netSendShieldDamage(Resource*, const ShieldHit& hit) override { point = hit.point; }
        Vector point;
    } owner;
    peersInstall(&owner);
    netState().gameActive = true;
    ship->netId = 0x02000001;
    objectSetPosition(ship->object, 100, 0, 0);
    shieldTakeHit(ship->ShieldFore, {.amount = 100, .point = {130, 0, 5}});
    EXPECT_EQ(owner.point, (Vector{30, 0, 5}));
    EXPECT_EQ(ship->ShieldFore->charge, 100);
    peersInstall(nullptr);
}

TEST_F(Damage, SystemsAndHullShareATenthOnce) {
    ship->hullDamageReceivers = {ship->probe};
    resourceDamage(ship->warp, ordinary, 50);
    EXPECT_NEAR(pointsLost(ship->warp), 45, 0.001);
    EXPECT_NEAR(pointsLost(ship->hull), 5, 0.001);
    resourceDamage(ship->impulse, internal, 50);
    EXPECT_NEAR(pointsLost(ship->impulse), 50, 0.001);
    EXPECT_EQ(ship->probe->efficiency, 1);
    resourceDamage(ship->hull, collision, 50);
    EXPECT_NEAR(pointsLost(ship->probe), 21.5, 0.001);
    EXPECT_NEAR(pointsLost(ship->hull), 50, 0.001);

    ship->bridge->flags.set(ResourceFlag::ImmuneNormal);
    resourceDamage(ship->bridge, internal, 50);
    resourceDamage(ship->bridge, impact, 10);
    EXPECT_NEAR(pointsLost(ship->bridge), 9, 0.001);
}

TEST_F(Damage, SpillsToParentSiblingsAndChildren) {
    Resource* parent = addSystem(enemy, "Parent");
    Resource *hit = addSystem(enemy, "Hit", parent), *sibling = addSystem(enemy, "Other", parent);
    Resource* child = addSystem(enemy, "Child", hit);
    hit->damageParams.toParent = 0.5f;
    sibling->damageParams.fromParent = 0.2f;
    child->damageParams.fromParent = 0.3f;
    resourceDamage(hit, ordinary, 10);
    for (auto [system, points] : {std::pair{hit, 10.0}, {parent, 5}, {sibling, 0.5}, {child, 3}})
        EXPECT_NEAR(pointsLost(system), points, 0.001) << system->name;
}

TEST_F(Damage, HullHitsHurtTheCrewUnlessTheShipIsInvulnerable) {
    damageStatsSetSource(enemy, true);
    ship->flags.set(ShipState::invulnerable);
    resourceDamage(ship->hull, ordinary, 100);
    EXPECT_EQ(ship->crew->count[0], 100);
    EXPECT_EQ(ship->hull->efficiency, 1);
    ship->flags.clear(ShipState::invulnerable);
    resourceDamage(ship->hull, ordinary, 100);
    const auto [healthy, wounded, critical, dead] = ship->crew->count;
    EXPECT_NEAR(wounded, 39, 1);
    EXPECT_NEAR(critical, 25.5, 0.5);
    EXPECT_NEAR(dead, 6.5, 0.5);
    EXPECT_EQ(damageStatsSum(enemy, ship, tallyWeapons), 200);
    EXPECT_EQ(damageStatsSum(enemy, ship, tallyWeapons | 0x4003), dead);
}

TEST_F(Damage, TheKillIsTalliedAndOutlivesTheShip) {
    damageStatsSetSource(enemy, true);
    damageStatsSetTarget(ship);
    damageStatsMarkKilled();  // nobody is credited with his own side's losses
    EXPECT_EQ(damageStatsSum(enemy, ship, tallyWeapons | 1), 0);
    enemy->team = ship->team + 1;
    resourceDamage(ship->hull, ordinary, 1e30f);
    EXPECT_TRUE(ship->flags.has(ShipState::exploding));
    EXPECT_TRUE(ship->hull->has(ResourceFlag::destroyed));
    Ship* const late = addShip("Late");
    late->team = enemy->team;
    damageStatsSetSource(late, true);
    shipDie(ship, 0);
    effectsFreeAll();  // the blast's light
    EXPECT_EQ(damageStatsSum(late, ship, tallyWeapons | 1), 0);
    damageStatsSetSource(nullptr, false);
    damageStatsMarkKilled();
    shipDelete(ship);
    EXPECT_EQ(damageStatsSum(enemy, ship, tallyWeapons | tallyBoarders | 1), 1);
    EXPECT_EQ(damageStatsSum(nullptr, ship, tallyWeapons | tallyBoarders | 1), 2);
    EXPECT_EQ(damageStatsSum(nullptr, addShip("New"), tallyWeapons | 1), 0);
    EXPECT_EQ(damageStatsSum(nullptr, nullptr, 1), 0);
    EXPECT_EQ(damageStatsSum(nullptr, nullptr, tallyWeapons | 0x4004), 0);
}

TEST_F(Damage, WhoeverHitsTheWreckOfAnAccidentHasKilledNobody) {
    damageStatsSetSource(enemy, true);  // of the same side
    resourceDamage(ship->hull, ordinary, 1e30f);
    Ship* const late = addShip("Late");
    late->team = ship->team + 1;
    damageStatsSetSource(late, true);
    shipDie(ship, 0);
    effectsFreeAll();  // the blast's light
    EXPECT_EQ(damageStatsSum(nullptr, ship, tallyWeapons | 1), 0);
}

TEST_F(Damage, TheLastVitalSystemDisablesTheShip) {
    ship->warp->flags.set(ResourceFlag::vital);
    ship->impulse->flags.set(ResourceFlag::vital);
    resourceOnDamaged(ship->warp);
    EXPECT_FLOAT_EQ(ship->repairSpeedFactor, 0.9f);
    EXPECT_FALSE(ship->flags.has(ShipState::disabled));
    resourceOnDamaged(ship->impulse);
    EXPECT_TRUE(ship->flags.has(ShipState::disabled));
    resourceSetWorking(ship->warp);
    EXPECT_TRUE(ship->flags.has(ShipState::disabled));
    resourceSetWorking(ship->impulse);
    EXPECT_FALSE(ship->flags.has(ShipState::disabled));
    EXPECT_EQ(ship->repairSpeedFactor, 1);
}

TEST_F(Damage, ADestroyedSystemMaimsItsLinksForGood) {
    ship->warp->murderSuicide = {{ship->impulse, 40}, {ship->warp, 500}};
    ship->impulse->repairPriority = ship->warp->repairPriority = 1;
    resourceDamage(ship->warp, internal, 100.5f);
    ship->impulse->efficiency = 0.1f;
    resourceRepairList(ship->resources, 1000, 1, 1);
    EXPECT_FLOAT_EQ(ship->impulse->efficiency, 0.6f);
    EXPECT_EQ(ship->warp->efficiency, 0);
}

TEST_F(Damage, RepairWorkIsSharedByPriority) {
    Resource* bank = ship->weaponGroups[0].arcSystems[0];
    Resource* weapon = bank->children[0].get();
    ship->warp->efficiency = bank->efficiency = weapon->efficiency = 0.5f;
    ship->warp->repairPriority = 1, bank->repairPriority = 3, ship->hull->repairPriority = 50;
    weapon->damageParams.repairFromParent = 0.5f;
    const double sum = resourceSumRepairPriority(ship->resources);
    EXPECT_EQ(sum, 4);
    resourceRepairList(ship->resources, 2, 2, 1 / sum);
    EXPECT_FLOAT_EQ(ship->warp->efficiency, 0.51f);
    EXPECT_FLOAT_EQ(bank->efficiency, 0.56f);  // once for each level above it, too
    EXPECT_FLOAT_EQ(weapon->efficiency, 0.53f);
}

TEST_F(Damage, RepairBringsBackWhatDamageNotTheCaptainSwitchedOff) {
    resourceOnDamaged(ship->warp);
    resourceDeactivate(ship->impulse);
    runSystems(1);
    ship->generators[0]->ratedOutput = 5;
    EXPECT_TRUE(resourceRepair(ship->warp, 20));
    EXPECT_FLOAT_EQ(ship->warp->efficiency, 1.2f);
    EXPECT_FALSE(ship->warp->has(ResourceFlag::working));

    ship->generators[0]->ratedOutput = 10000;
    resourceOnDamaged(ship->sensors);
    for (Resource* system : {ship->warp, ship->impulse, ship->sensors}) resourceRepair(system, 0);
    runSystems();
    EXPECT_TRUE(resourceIsOnline(ship->warp));
    EXPECT_TRUE(resourceIsOnline(ship->sensors));
    EXPECT_FALSE(resourceIsOnline(ship->impulse));
}

TEST_F(Damage, WithoutLifeSupportTheCrewFaintsUntilTheShipIsDisabled) {
    shipStorePlayer(ship);
    shipSetMessage(ship, "Life Support", M_LIFE_OFFLINE, "Engineer", "We have no air!", "");
    ship->crew->count[0] = 201;
    AddBoardingParty(enemy, ship)->targets = {"life support"};
    resourceDeactivate(ship->lifeSupport);
    runSystems();
    shipUpdateLifeSupport(ship);
    EXPECT_EQ(ship->crew->count[1], 2);
    // Destroying it as well doesn't start a second countdown.
    resourceDamage(ship->lifeSupport, internal, 500);
    EXPECT_EQ(ship->lifeSupportKiller, enemy);
    EXPECT_TRUE(shipMessageIsQueued(ship->lifeSupport, M_LIFE_OFFLINE));
    shipClearMessageQueue();
    ship->crew->count[0] = 3;
    runSystems(6.5);
    EXPECT_FALSE(shipMessageIsQueued(ship->lifeSupport, M_LIFE_OFFLINE)) << "all know by now";
    EXPECT_EQ(ship->crew->count[0], 1);
    EXPECT_FALSE(ship->flags.has(ShipState::disabled));
    runSystems(3);
    EXPECT_TRUE(ship->flags.has(ShipState::disabled));
}

}  // namespace
