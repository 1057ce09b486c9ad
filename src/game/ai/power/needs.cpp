#include "game/ai/power/needs.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/gunnery/guns.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/power/usable.h"
#include "game/resource/crew.h"
#include "game/ship/flight/collide.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>

namespace {

struct RepairWeight {
    Resource* ShipSlots::*system;
    double weight;
    bool withChildren = false;
};
constexpr RepairWeight repairWeights[] = {
    {&Ship::auxiliary, 0.25},   {&Ship::shuttle, 0},           {&Ship::probe, 0},
    {&Ship::transporter, 0.25}, {&Ship::tractorBeam, 0.25},    {&Ship::cloak, 0.2},
    {&Ship::sensors, 1},        {&Ship::communications, 0.05}, {&Ship::security, 0.02},
    {&Ship::warp, 1.25},        {&Ship::medical, 0.25},        {&Ship::lifeSupport, 0.25},
    {&Ship::impulse, 0.5},      {&Ship::hull, 1, true},        {&Ship::damageControl, 1},
    {&Ship::shields, 1},
};
constexpr double leastRepairPriority = 0.0001;

constexpr double transporterFullReach = 5000, transporterHalfReach = 15000;

bool isHeldBack(const Ship* ship) {
    if (GetAIDifficulty() != 0) return false;
    Ship* player = shipGetPlayer();
    return !shipIsValid(player) || !GetOrMakeShipAI(player)->IsFriend(ship);
}

void switchOffIfOn(Resource* system) {
    if (resourceActivationPendingOrOn(system)) resourceDeactivate(system);
}

// Near enough for the other's weapons, and far enough for them to miss.
bool ecmPaysOff(const Ship* ship, const Ship* other) {
    if (!shipIsValid(other)) return false;
    const double gap = shipGapDistance(ship, other);
    return gap <= shipMaxWeaponRange(other) && gap > 5 * ship->radius;
}

}  // namespace

bool resourceSetRepairPriorityByDamage(Resource* resource, bool withChildren, double weight) {
    if (!resource) return false;
    resource->repairPriority = 0;
    if (resource->flags.hasAny({ResourceFlag::destroyed, ResourceFlag::damageArea}) ||
        resource->maxEfficiency <= 0)
        return false;
    const double damage = resource->maxEfficiency - resource->efficiency;
    bool damaged = damage > 0;
    if (damaged) resource->repairPriority = float(damage * weight + leastRepairPriority);
    if (withChildren)
        for (const auto& child : resource->children)
            damaged |= resourceSetRepairPriorityByDamage(child.get(), true, weight);
    return damaged;
}

bool shipUpdateRepairPriorities(Ship* ship) {
    bool damaged = false;
    for (const RepairWeight& row : repairWeights)
        damaged |=
            resourceSetRepairPriorityByDamage(ship->*row.system, row.withChildren, row.weight);
    for (Resource* group : ship->weaponSystems) {
        damaged |= resourceSetRepairPriorityByDamage(group, true, 1);
        resourceSetRepairPriorityByDamage(group, false, 0);
    }
    return damaged;
}

double shipInjuredFraction(const Ship* ship) {
    double living = 0, healthy = 0;
    for (const PeopleGroup* group : {ship->crew.get(), ship->militia.get(), shipGetMarines(ship)}) {
        living += PeopleGetLiving(group);
        healthy += PeopleGetQuantity(group, PeopleKind::healthy);
    }
    return living < 1 ? 0 : (living - healthy) / living;
}

double shipImpulsePowerTarget(const Ship* ship) {
    if (!resourceBelowLimit(ship->impulse)) return 0;
    if (ship->tractoredShip) return resourceGetPowerHigh(ship->impulse);
    const double speed = std::min(ship->velocity.z, shipGetFullPowerImpulseSpeed(ship));
    // An emergency turn needs more than its level.
    const double turn = ship->emergencyTurnTime != 0 ? shipEmergencyTurnPowerLevel(ship) + 0.01 : 0;
    return std::max(
        {shipImpulsePowerForOutput(ship, speed), shipImpulsePowerAgainstGravity(ship), turn});
}

double transporterPowerForTarget(const Resource* transporter, const Ship* other, double output) {
    if (!transporter || !shipIsValid(other)) return 0;
    const double distance = shipGetSurfaceDistance(transporter->ship, other);
    if (distance > transporterHalfReach) return 0;
    const double beyond = std::max(distance - transporterFullReach, 0.0);
    const double factor = 1 - 0.5 * beyond / (transporterHalfReach - transporterFullReach);
    return resourcePowerForOutput(transporter, output / factor);
}

bool shipEcmUsable(const Ship* ship) {
    return !shipIsInside(ship, BodyType::nebula) && !ship->flags.hasAny(shipCloakStates);
}

void shipGrantCloakMinimum(Ship* ship, PowerBudget& budget) {
    Resource* cloak = ship->cloak;
    if (!cloak || shipIsInside(ship, BodyType::nebula)) return;
    if (shipHasMode(ship, AgentMode::stayCloaked) ||
        ship->flags.hasAny({ShipState::cloaked, ShipState::cloaking}) || cloak->activationEvent ||
        cloak->has(ResourceFlag2::activating))
        powerGrantMinimum(cloak, budget);
}

void shipGrantScannerPower(Ship* ship, const Ship* other, PowerBudget& budget) {
    if (shipWeaponsReadyToFire(ship, shootUsualWeapons) ||
        shipHasMode(ship, AgentMode::guidedTorpedo)) {
        powerGrantRest(ship->scanners, budget);
    } else if (shipIsValid(other)) {
        const double power = shipScannerPowerToSeeDefault(ship, other);
        if (resourceLeastPower(ship->scanners) < power)
            powerGrantExtra(ship->scanners, budget, power);
    }
}

void shipGrantRepairsFirst(Ship* ship, bool damaged, PowerBudget& budget) {
    if (damaged && !isHeldBack(ship)) powerGrantMinimum(ship->damageControl, budget);
}

void shipGrantDamageControlAndEcm(Ship* ship, const Ship* other, bool damaged,
                                  PowerBudget& budget) {
    if (isHeldBack(ship)) {
        switchOffIfOn(ship->ecm);
        switchOffIfOn(ship->damageControl);
        return;
    }
    const Ref<Resource> ecm = shipEcmUsable(ship) ? ship->ecm : nullptr;
    const Ref<Resource> repairs = damaged ? ship->damageControl : nullptr;
    if (ecmPaysOff(ship, other)) {
        for (const auto* system : {&ecm, &repairs}) powerGrantMinimum(system->get(), budget);
        powerGrantRest(ecm.get(), budget);
    } else {
        if (shipIsValid(other)) powerGrantMinimum(repairs.get(), budget);
        if (powerGrantMinimum(ecm.get(), budget)) powerGrantRest(ecm.get(), budget);
    }
    // All that they could take would leave a ship adrift in the middle of a fight.
    if (!shipIsValid(other)) powerGrantRest(repairs.get(), budget);
}
