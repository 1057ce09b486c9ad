#include "game/ai/power/allocation.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/motion/limits.h"
#include "game/ai/power/management.h"
#include "game/ai/power/needs.h"
#include "game/ai/power/weaponpower.h"
#include "game/resource/crew.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"
#include "game/world/galaxy/starsystem.h"
#include "tests/support/testship.h"

#include <map>
#include <set>

namespace {

using Names = std::vector<std::string>;

class PowerGrants : public ShipTest {
protected:
    PowerGrants() {
        SetAIDifficulty(1);
        ship = addCruiser("Own", {}, 1);
        enemy = addCruiser("Enemy", {0, 0, 3000}, 2);
        ship->ecm = addSystem(ship, "ECM");
        GetOrMakeShipAI(ship)->toldToAttack = enemy;
        shipDefaults().MaxTractorRange = 8000;
        arm();
    }

    // One forward mount on the bank that every test cruiser has.
    void arm() {
        WeaponGroup& group = ship->weaponGroups[0];
        bank = ship->weaponSystems[0]->children[0].get();
        group.ship = ship;
        group.range = 5000;
        group.ammunition = 10;
        group.arcSystems[0] = bank;
        WeaponMount& mount = group.mounts.emplace_back();
        mount.direction = {0, 0, 1};
        mount.arc = 0.5f;
        mount.system = bank->children[0].get();
        mount.group = &group;
    }

    // Of the systems that have had their minimum; the six facings count as one.
    Names orderOfGrants() const {
        std::map<int, std::string> granted;
        resourceForEach(ship->resources, [&](const Resource& system) {
            const bool laterFacing = system.parent == ship->shields && &system != ship->ShieldFore;
            if (system.powerLowPriority < lowestPowerPriority && !laterFacing)
                granted[system.powerLowPriority] = system.name;
        });
        Names names;
        for (const auto& [priority, name] : granted) names.push_back(name);
        return names;
    }

    Ship *ship, *enemy;
    Resource* bank = nullptr;
};

TEST_F(PowerGrants, EachModeServesItsSystemsInItsOwnOrder) {
    const std::string life = "Life Support", drive = "Impulse", eyes = "Scanners",
                      shields = "ShieldFore", guns = "Fwd Phasers", beam = "Tractor Beam",
                      ecm = "ECM";
    const std::pair<PowerMode, Names> rows[] = {
        {PowerMode::flyingAway, {life, drive, eyes, shields, guns, ecm}},
        {PowerMode::fightingInPlace, {life, eyes, guns, shields, drive, ecm}},
        {PowerMode::goingTowardsEnemy, {life, drive, eyes, guns, shields, ecm}},
        {PowerMode::boarding, {life, drive, eyes, "Transporter", guns, shields, ecm}},
        {PowerMode::tractoring, {life, drive, beam, eyes, guns, shields, ecm}},
        {PowerMode::searchingForCloaked, {life, drive, eyes, shields, guns, ecm}},
        {PowerMode::fightingWhileTractoring, {life, eyes, guns, shields, beam, drive, ecm}},
        {PowerMode::usingGdds, {life, drive, eyes, guns, shields, beam, ecm}},
        {PowerMode::warping, {life, "Warp", drive, eyes, shields, guns, ecm}},
    };
    for (const auto& [mode, order] : rows) {
        powerAllocate(ship, enemy, mode);
        EXPECT_EQ(orderOfGrants(), order) << int(mode);
        EXPECT_EQ(ship->lifeSupport->powerLowPriority, 0);
        EXPECT_EQ(ship->ai->powerMode, mode);
        powerAllocate(ship, nullptr, mode);  // and none needs the other ship
    }
}

TEST_F(PowerGrants, TheBudgetIsChargedForWhatIsGrantedAndNeverOverdrawn) {
    Resource* system = ship->ecm;  // works from 10 to 20
    PowerBudget budget{.left = 25};
    EXPECT_TRUE(powerGrantUpTo(system, budget, 4));
    EXPECT_EQ(system->powerRequest, 4);
    EXPECT_EQ(budget.left, 21);
    EXPECT_TRUE(powerGrantUpTo(system, budget, -30));
    EXPECT_EQ(budget.left, 21);
    EXPECT_TRUE(powerGrantUpTo(system, budget, 100));
    EXPECT_EQ(system->powerRequest, 21);
    EXPECT_FALSE(powerGrantRest(system, budget));
    EXPECT_EQ(system->powerRequest, 21);
    EXPECT_FALSE(powerGrantMinimum(system, budget));
    EXPECT_EQ(system->powerRequest, 0);
    EXPECT_EQ(budget.left, 0);

    budget.left = 25;
    ship->flags.set(ShipState::cloaked);
    system->flags.set(ResourceFlag::cloakBlocked);
    EXPECT_TRUE(powerGrantMinimum(system, budget));
    ship->medical->outputParams.plow = -1;
    EXPECT_TRUE(powerGrantMinimum(ship->medical, budget));
    ship->warp->efficiency = 1 - ship->warp->outputParams.dhigh;
    EXPECT_FALSE(powerGrantMinimum(ship->warp, budget));
    EXPECT_EQ(budget.left, 25);
}

TEST_F(PowerGrants, InNeedSystemsFailOneByOneAndComeBackWhenThereIsPowerToSpare) {
    shipResetPowerPriorities(ship);
    const double enough = shipPowerToRun(ship);  // 10 for each
    const auto runningWith = [&](double power) {
        ship->generators[0]->ratedOutput = float(power);
        powerAllocate(ship, enemy, PowerMode::fightingInPlace);
        runSystems();
        int running = 0;
        resourceForEach(ship->resources,
                        [&](const Resource& system) { running += resourceIsOnline(&system); });
        return running;
    };
    const int all = runningWith(enough);
    EXPECT_GT(all, 20);
    EXPECT_EQ(runningWith(enough - 15), all - 2);
    EXPECT_EQ(runningWith(enough - 5), all - 2);
    EXPECT_EQ(runningWith(enough + 10), all);
}

TEST_F(PowerGrants, AShipThatClosesKeepsPowerForScannersAndOneBankButARunnerDoesNot) {
    ship->generators[0]->ratedOutput = 45;
    ship->tractoredShip = enemy;  // so the drive wants all its 20
    powerAllocate(ship, enemy, PowerMode::goingTowardsEnemy);
    EXPECT_EQ(ship->impulse->powerRequest, 15);
    EXPECT_EQ(bank->powerRequest, 10);
    powerAllocate(ship, enemy, PowerMode::flyingAway);
    EXPECT_EQ(ship->impulse->powerRequest, 20);
    EXPECT_EQ(bank->powerRequest, 0);
}

TEST_F(PowerGrants, OnlyBanksThatCanHitAnEnemyCount) {
    EXPECT_EQ(shipLeastPowerToFire(ship, nullptr), 10);
    for (const Vector place : {Vector(0, 0, -3000), Vector(0, 0, 90000)}) {
        enemy->object->position = place;
        EXPECT_EQ(shipLeastPowerToFire(ship, enemy), 0);
    }
    enemy->object->position = {0, 0, 3000};
    ship->weaponGroups[0].ammunition = 0;
    EXPECT_EQ(shipLeastPowerToFire(ship, enemy), 0);
}

TEST_F(PowerGrants, ASoundLauncherIsOverchargedOnlyAsItFiresAtShortRange) {
    WeaponGroup& tubes = ship->weaponGroups[1] = std::exchange(ship->weaponGroups[0], {});
    tubes.mounts[0].group = &tubes;
    const auto requests = [&] {
        std::set<float> seen;
        for (int frame = 0; frame < 30; ++frame) {
            powerAllocate(ship, enemy, PowerMode::fightingInPlace);
            seen.insert(bank->powerRequest);
        }
        return seen;
    };
    tubes.range = 9000;
    EXPECT_EQ(requests(), std::set{10.f});
    tubes.mounts[0].system->flags2.set(ResourceFlag2::engageRequested);
    EXPECT_EQ(requests(), (std::set{12.5f, 15.f}));
    bank->efficiency = 0.96f;
    EXPECT_EQ(requests(), std::set{12.5f});
    tubes.range = 4000;
    EXPECT_EQ(requests(), std::set{10.f});
}

TEST_F(PowerGrants, BoardersFightUntilTheFacingShieldIsDownAndAWarpLeavesThePlayerAlone) {
    const auto modeAfter = [&](ProcessPtr process) {
        ship->ai->powerMode = PowerMode::none;
        process->SetReactor(&ship->ai->reactor);
        EXPECT_EQ(process->Execute(), Status::running);
        return ship->ai->powerMode;
    };
    EXPECT_EQ(modeAfter(PowerManagementWhileBoarding(ShipCell(enemy))), PowerMode::fightingInPlace);
    enemy->ShieldAft->charge = 0;
    EXPECT_EQ(modeAfter(PowerManagementWhileBoarding(ShipCell(enemy))), PowerMode::boarding);
    EXPECT_EQ(modeAfter(MonitorPowerForNonPlayerOnly(IntCell(1))), PowerMode::none);
    EXPECT_EQ(modeAfter(MonitorPowerForNonPlayerOnly({})), PowerMode::warping);
}

TEST_F(PowerGrants, APreviewOverdrawsAndChangesNothing) {
    resourceDeactivate(ship->scanners);
    const auto snapshot = [&] {
        std::vector<std::tuple<float, int, int, uint32_t>> all;
        resourceForEach(ship->resources, [&](const Resource& r) {
            all.emplace_back(r.powerRequest, r.powerLowPriority, r.abovePowerLowPriority,
                             r.flags.word());
        });
        return all;
    };
    ship->tractoredShip = enemy;
    const auto before = snapshot();
    const PowerPreview preview = powerPreview(ship, enemy, PowerMode::flyingAway, 50);
    EXPECT_EQ(preview.impulse, 20);
    EXPECT_EQ(preview.left, 50 - 10 - 20 - 10 - 60 - 10);
    EXPECT_EQ(snapshot(), before);
}

TEST_F(PowerGrants, AnEmergencyTurnGetsEnoughPowerToCount) {
    ship->impulse->outputParams = testCurve(10, 100, 100, 1000);
    resourcePrepareTree(ship->impulse);
    ship->emergencyTurnTime = 2;
    powerAllocate(ship, enemy, PowerMode::flyingAway);
    runSystems();
    EXPECT_TRUE(shipEmergencyTurnPowered(ship));
}

TEST_F(PowerGrants, DamageAndWoundsCallForRepairsAndTheDoctorButNotOnTheEasyLevel) {
    ship->warp->efficiency = 0.6f;
    PeopleTransfer(ship->crew.get(), PeopleKind::healthy, PeopleKind::wounded, 30);
    EXPECT_DOUBLE_EQ(shipInjuredFraction(ship), 0.25);
    powerAllocate(ship, enemy, PowerMode::flyingAway);
    EXPECT_NEAR(ship->warp->repairPriority, 0.5001, 1e-5);
    EXPECT_EQ(ship->hull->repairPriority, 0);
    EXPECT_LT(ship->damageControl->abovePowerLowPriority, ship->medical->abovePowerLowPriority);
    EXPECT_EQ(ship->medical->powerRequest, 20);

    SetAIDifficulty(0);
    ship->ecm = nullptr;
    powerAllocate(ship, enemy, PowerMode::flyingAway);
    EXPECT_FALSE(ship->damageControl->has(ResourceFlag::switchedOn));
    SetAIDifficulty(1);
}

// Hurt generators don't get well by themselves.
TEST_F(PowerGrants, WithoutAnEnemyRepairsComeBeforeAllThatLittlePowerCanRun) {
    ship->warp->efficiency = 0.6f;
    ship->generators[0]->ratedOutput = 40;
    const auto repairs = [&](Ship* other) {
        resourceDeactivate(ship->damageControl);
        powerAllocate(ship, other, PowerMode::goingTowardsEnemy);
        runSystems();
        return resourceIsOnline(ship->damageControl);
    };
    EXPECT_FALSE(repairs(enemy));
    EXPECT_TRUE(repairs(nullptr));
    EXPECT_TRUE(resourceIsOnline(ship->lifeSupport));
    SetAIDifficulty(0);
    EXPECT_FALSE(repairs(nullptr));
    SetAIDifficulty(1);
}

TEST_F(PowerGrants, ShieldsGetAllInACoronaNothingInANebulaAndStayDownOnOrder) {
    ship->terrain = 1u << int(BodySubtype::corona);
    powerAllocate(ship, enemy, PowerMode::flyingAway);
    EXPECT_EQ(ship->ShieldTop->powerRequest, 20);
    ship->terrain = 1u << int(BodyType::nebula);
    powerAllocate(ship, enemy, PowerMode::flyingAway);
    EXPECT_EQ(ship->ShieldTop->powerLowPriority, lowestPowerPriority);
    ship->terrain = 0;
    for (const ShieldOrder order : {ShieldOrder::down, ShieldOrder::up}) {
        powerAllocate(ship, enemy, PowerMode::flyingAway, order);
        runSystems();
        EXPECT_EQ(resourceIsOnline(ship->ShieldTop), order == ShieldOrder::up);
    }
}

}  // namespace
