#include "engine3d/light.h"
#include "game/core/netstate.h"
#include "game/resource/people.h"
#include "game/ship/life/services.h"
#include "game/ship/lifecycle.h"
#include "game/ship/navobjectives.h"
#include "game/ship/systems/autopaint.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/scan.h"
#include "game/ship/systems/sensors.h"
#include "game/ship/systems/shading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/objects.h"
#include "tests/support/testship.h"

namespace {

class Readouts : public ShipTest {
protected:
    Ship *ship = addCruiser("Ember"), *other = addShip("Fang", {0, 0, 3000});
    Resource* bank = ship->weaponGroups[0].arcSystems[0];
};

TEST_F(Readouts, LookUpsGoInPreOrder) {
    const Resource* deep = addSystem(other, "Twin", addSystem(other, "First"));
    addSystem(other, "Twin");
    EXPECT_EQ(shipFindResource(other, "TWIN"), deep);
    EXPECT_EQ(shipFindResourceByParent(other, "twin", "first"), deep);
    EXPECT_EQ(shipFindResourceByParent(other, "first", ""), nullptr);
    addSystem(ship, "D01", bank)->flags.set(ResourceFlag::damageArea);
    const Resource* second = addSystem(ship, "Fwd Phasers 2", bank);
    EXPECT_EQ(shipFindWeaponResource(ship, 1), second);
    EXPECT_EQ(shipFindWeaponResource(ship, 2), nullptr);
}

TEST_F(Readouts, APaintGroupNeedsAllItsSystems) {
    const std::string names[] = {"Warp", "Teapot", "hull"};
    EXPECT_EQ(shipAddPaintGroup(ship, names, 0b011), 0);
    EXPECT_FALSE(ship->warp->has(ResourceFlag::damagePainted));
    EXPECT_EQ(shipAddPaintGroup(ship, names, 0b101), 1);
    EXPECT_EQ(ship->damageAreas[0].resources, (std::vector{ship->warp, ship->hull}));
}

TEST_F(Readouts, PercentStepAndIndex) {
    EXPECT_EQ(resourceOutputPercent(ship->warp), 200);
    ship->warp->outputParams.olow = 0;
    EXPECT_EQ(resourceOutputPercent(ship->warp), 100);
    EXPECT_EQ(resourceOutputPercent(ship->cloak), 0);
    for (auto [power, step] : {std::pair{9.f, 0}, {10, 1}, {12.5f, 2}, {19.8f, 4}, {20, 5}}) {
        ship->warp->receivedPower = power;
        EXPECT_EQ(resourcePowerLevelStep(ship->warp), step) << power;
    }

    EXPECT_EQ(resourceDisplayIndex(ship->ShieldPort), 3);
    Resource* aft = ship->weaponGroups[0].arcSystems[1] = addSystem(ship, "Aft", bank->parent);
    switchOn(addSystem(ship, "D01", aft))->flags.set(ResourceFlag::damageArea);
    EXPECT_FALSE(resourceHasActiveChild(aft));
    WeaponMount mount;
    mount.group = &ship->weaponGroups[0];
    addSystem(ship, "Aft 1", aft)->mount = &mount;
    EXPECT_EQ(resourceDisplayIndex(aft), 1);
    EXPECT_EQ(resourceDisplayIndex(ship->warp), -1);
}

TEST_F(Readouts, DamageControl) {
    damageInitRepairSections(ship);
    EXPECT_FLOAT_EQ(bank->repairPriority, 1.f / 13);
    EXPECT_EQ(bank->parent->repairPriority, 0);
    // Shares are kept as they were set, and come back only when there is none at all.
    for (Resource* section : damageRepairSections(ship)) section->repairPriority = 0;
    ship->warp->repairPriority = 1;
    damageRestoreRepairSections(ship);
    EXPECT_EQ(bank->repairPriority, 0);
    ship->warp->repairPriority = 0;
    damageRestoreRepairSections(ship);
    EXPECT_FLOAT_EQ(bank->repairPriority, 1.f / 13);
    for (auto [efficiency, text] : {std::pair{1.f, "---"},
                                    {0.75f, "MINOR"},
                                    {0.35f, "HEAVY"},
                                    {0.15f, "CRITICAL"},
                                    {0.0001f, "EXTENSIVE"},
                                    {0.f, "DESTROYED"}})
        EXPECT_EQ(damageLevelText(efficiency), text);
    const auto [weeks, days, hours, minutes, seconds] = damageSplitClock(788645.9);
    EXPECT_EQ((std::array{weeks, days, hours, minutes, seconds}), (std::array{1, 2, 3, 4, 5}));
    for (const double beyond : {1e30, HUGE_VAL, std::nan("")})
        EXPECT_EQ(damageSplitClock(beyond).weeks, 1653439153);

    other->displayName = "Star BASE";
    EXPECT_EQ(damageBaseRepairFactor(ship), 1);
    netState().gameActive = netState().basesRepair = true;
    EXPECT_EQ(damageBaseRepairFactor(ship), 4);
    EXPECT_EQ(damageBaseRepairFactor(other), 1);
    other->raceLetter = 'D';
    EXPECT_EQ(damageBaseRepairFactor(ship), 1);
}

TEST_F(Readouts, RangeBandsNamesAndBearings) {
    ship->object->radius = 400, other->object->radius = 600;
    EXPECT_EQ(scanSurfaceDistanceSq(ship, other), 4e6f);
    for (WeaponGroup& group : ship->weaponGroups) group.range = 0;
    ship->weaponGroups[0].range = 3000, ship->weaponGroups[4].range = 60000;
    for (auto [distanceSq, bits] : {std::pair{0.f, 0x61Fu},
                                    {6.25e6f, 0x61E},
                                    {2e8f, 0x41A},
                                    {6.25e8f, 0x410},
                                    {2.5e9f, 0x410},
                                    {3e9f, 0x420},
                                    {4e9f, 0x20}})
        EXPECT_EQ(scanSensorRangeFlags(ship, distanceSq).word(), bits) << distanceSq;
    EXPECT_EQ(scanSensorRangeFlags(other, 0), ScanRange::sensorsBroken);

    other->className = "Raider";
    EXPECT_EQ(scanReadoutText(ship, other, 1.5f), "Fang");
    EXPECT_EQ(scanReadoutText(ship, other, 0.5f), "Raider");
    EXPECT_NE(scanReadoutText(other, ship, 2), "Ember");

    other->object->orientation = {{{0, 0, 0.6f}, {0, 0, -0.8f}, {0, 0, 0.01f}}};
    EXPECT_EQ(scanNoisyBearing(other, 2), "089-mark-306");
    other->object->orientation = {{{0, 0, 0}, {0, 0, 1}, {0, 0, 0}}};
    for (int i = 0; i < 20; ++i) {
        const int mark = std::stoi(scanNoisyBearing(other, 0).substr(9));
        EXPECT_TRUE(mark >= 48 && mark <= 90) << mark;
    }
}

TEST_F(Readouts, WeakSensorsLoseTheTargetOnlyWhileShieldsAreSuppressed) {
    shipStorePlayer(ship);
    ship->location = other->location = spaceGetStoredLocation();
    ship->target =
        TargetRecord{.type = TargetType::ship, .ship = other, .object = {}, .locked = true};
    ship->crew->experience = 1.5f;
    shipUpdateSensorDropout(ship);
    EXPECT_EQ(ship->target->rangeFlags, static_cast<int>(scanRangeFlags(ship, 9e6f).word()));
    ship->crew->experience = 1;
    ship->sensors->efficiency = 0.04f;
    shipUpdateSensorDropout(ship);
    EXPECT_EQ(ship->target->distanceSq, 9e6f);

    WorldObject body;
    shipsSetShieldSuppressor(&body);
    shipUpdateSensorDropout(ship);
    passTime(0.45);
    shipUpdateSensorDropout(ship);
    EXPECT_FALSE(ship->target);
    passTime(0.6);
    shipUpdateSensorDropout(ship);
    EXPECT_TRUE(ship->target);
    shipUpdateSensorDropout(ship);
    EXPECT_FALSE(ship->target);
    shipsSetShieldSuppressor(nullptr);
    shipUpdateSensorDropout(ship);
    ASSERT_TRUE(ship->target);
    EXPECT_EQ(ship->target->ship, other);

    ship->savedTarget = std::exchange(ship->target, {});
    shipDelete(other);
    shipUpdateSensorDropout(ship);
    EXPECT_FALSE(ship->savedTarget);
}

TEST_F(Readouts, SurfacesGlowWithTheSystemsAndABodyDividesByNothing) {
    const auto& levels = lightGetLevelTable();
    ship->weaponSystems[1] = ship->weaponSystems[0];
    bank->children[0]->charge = 25;
    ship->flags.set(ShipState::warpEntering);
    ship->warpValue = 4;
    shipSetShadingLevels(ship);
    EXPECT_EQ((std::array{levels[1], levels[2], levels[5], levels[9]}),
              (std::array{1.f, 0.625f, 0.25f, 0.f}));
    other->generators = {};
    other->MaxVelocity = 0;
    shipSetShadingLevels(other);
    for (size_t i = 1; i <= 10; ++i) EXPECT_EQ(levels[i], 0) << i;
}

TEST_F(Readouts, NavigationObjectivesKeepTheirPlace) {
    using enum NavObjectiveKind;
    EXPECT_TRUE(navAddObjective(ship, "home", "Orm", "Orm", system));
    EXPECT_FALSE(navAddObjective(ship, "HOME", "Tal", "Tal", system));
    navAddObjective(ship, "moon", "Nowhere", "A moon", body);
    navAddObjective(ship, "front", "Tal", "Tal", system);
    EXPECT_TRUE(navSetObjectiveValue(ship, "Home", 0));
    EXPECT_EQ(navGetSystemObjective(ship, 0)->name, "front");
    EXPECT_EQ(navGetSystemObjective(ship, 1), nullptr);
    navSetObjectiveValue(ship, "home", 1);
    EXPECT_EQ(navListSystemObjectives(ship), (std::vector<std::string>{"Orm", "Tal"}));
    EXPECT_TRUE(navListInSystemObjectives(ship).empty());
}

}  // namespace
