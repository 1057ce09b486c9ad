#include "game/ai/gunnery/targetvalue.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/gunnery/firepower.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/arcs.h"
#include "game/world/galaxy/terrain.h"
#include "math/interpolate.h"

namespace {

constexpr float weaponValue = 5, nebulaFactor = 3;

struct Worth {
    Resource* ShipSlots::*system;
    float value;
};
constexpr Worth worths[] = {
    {&Ship::hull, 10},    {&Ship::impulse, 6},     {&Ship::warp, 6},
    {&Ship::shields, 4},  {&Ship::lifeSupport, 4}, {&Ship::auxiliary, 4},
    {&Ship::scanners, 3}, {&Ship::sensors, 3},     {&Ship::bridge, 3},
};

void setValue(Resource* system, float value) {
    if (!system) return;
    system->targetValue = value;
    resourceForEach(system->children, [value](Resource& child) { child.targetValue = value; });
}

}  // namespace

void shipInitResourceTargetValues(Ship* ship) {
    for (const auto& system : ship->resources) setValue(system.get(), 1);
    for (const Worth& worth : worths) setValue(ship->*worth.system, worth.value);
    for (const WeaponGroup& group : ship->weaponGroups)
        for (Resource* bank : group.arcSystems) setValue(bank, weaponValue);
}

double resourceTargetValue(const Resource* system) {
    if (!system) return 0;
    const Ship* ship = system->ship;
    const bool seesThroughNebula = ship && shipIsInside(ship, BodyType::nebula) &&
                                   (system == ship->sensors || system == ship->scanners);
    return system->targetValue * (seesThroughNebula ? nebulaFactor : 1);
}

double resourceChildrenTargetValue(const Resource* system) {
    if (!system) return 0;
    double sum = 0;
    for (const auto& child : system->children) sum += resourceTargetValue(child.get());
    return sum;
}

double shipTimeToDestroy(const Ship* ship, int arc, const Ship* other, int facing) {
    const double perSecond = shipExpectedWeaponDamage(ship, arc) / expectedDamageSeconds;
    if (perSecond <= 0) return never;
    const Resource* facings[] = {other->ShieldFore,      other->ShieldAft,    other->ShieldPort,
                                 other->ShieldStarboard, other->ShieldBottom, other->ShieldTop};
    double points =
        facing >= 0 && facing < std::ssize(facings) ? resourceGetCharge(facings[facing]) : 0;
    if (const Resource* hull = other->hull) {
        if (hull->damageModifier <= 0) return never;
        points += hull->efficiency / hull->damageModifier;
    }
    return points / perSecond;
}

bool shipAIOutgunnedBy(RShipAI* agent, Ship* other) {
    const Ship* own = agent->ship;
    return shipIsValid(other) && shipExpectedWeaponDamage(other, shipGetQuadrant(other, own)) >
                                     shipExpectedWeaponDamage(own, shipGetQuadrant(own, other));
}
