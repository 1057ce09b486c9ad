#include "game/weapon/effects/gdds.h"

#include "game/core/frametime.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/gddsshells.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/weapon/fire.h"
#include "game/world/galaxy/locations.h"

#include <utility>

namespace {

constexpr double leastSeconds = 2;
constexpr double warningSeconds = 5;
constexpr float warningFraction = 0.25f;

}  // namespace

void gddsCreate(WeaponMount* mount) {
    Ship* ship = mount->group->ship;
    auto field = std::make_shared<GddsField>();
    field->ship = ship;
    field->mount = mount;
    field->strength = resourceGetParentOutput(mount->system);
    field->initialStrength = field->strength;
    field->startTime = field->lastWarningTime = mainGetFrameStartTime();
    field->endTime = field->startTime + resourceGetCharge(mount->system->parent);
    field->radius = ship->radius;
    field->shells = std::make_shared<GddsShells>();
    // A field of the same mount gives way without a trace: its system goes on being in use.
    if (ship->gdds && ship->gdds->mount != mount) gddsFree(ship->gdds.get());
    if (ship->gdds) tractorStopEffects(ship, mount);
    ship->gdds = std::move(field);
    tractorEngageEffects(ship, mount);
}

void gddsFree(GddsField* field) {
    if (!field) return;
    Ship* ship = field->ship;
    WeaponMount* mount = field->mount;
    ship->gdds.reset();
    tractorStopEffects(ship, mount);
    resourceUse(mount->system);
    resourceSetCharge(mount->system, 0);
}

GddsField* shipGetGdds(const Ship* ship) { return ship ? ship->gdds.get() : nullptr; }

bool gddsIsOn(const GddsField* field) {
    return field && mainGetFrameStartTime() - field->startTime >= leastSeconds;
}

double gddsAbsorbDamage(Ship* ship, double damage) {
    GddsField* field = shipGetGdds(ship);
    if (!field) return damage;
    weaponMountPlayFireSound(field->mount);
    const double strength = field->strength;
    if (strength < damage) {
        gddsFree(field);
        return damage - strength;
    }
    field->strength = static_cast<float>(strength - damage);
    if (field->initialStrength > 0) {
        field->previousFraction = static_cast<float>(strength) / field->initialStrength;
        field->fraction = field->strength / field->initialStrength;
    }
    return 0;
}

float gddsGetLevel(const Ship* ship) { return shipGetGdds(ship) ? ship->gdds->radius : 0; }

bool gddsTick(GddsField* field) {
    const double now = mainGetFrameStartTime();
    if (now >= field->endTime) return true;
    const bool nearlySpent =
        field->fraction <= warningFraction && field->previousFraction > warningFraction;
    const bool nearlyOver = field->endTime - now <= warningSeconds &&
                            field->endTime - field->lastWarningTime > warningSeconds;
    // The crossing is told once, not in every frame until the next hit.
    if (nearlySpent) field->previousFraction = field->fraction;
    field->lastWarningTime = now;
    if ((nearlySpent || nearlyOver) && field->ship == shipGetPlayer())
        crewReport(crewWeapons, crewLine::fieldFails);
    return false;
}

void gddsTickAll() {
    for (Ship& ship : ships())
        if (ship.gdds && gddsTick(ship.gdds.get())) gddsFree(ship.gdds.get());
}

void gddsDrawAll() {
    for (const Ship& ship : ships())
        if (ship.gdds && spaceIsCurrentLocation(ship.location))
            ship.gdds->shells->draw(*ship.object, ship.gdds->radius);
}
