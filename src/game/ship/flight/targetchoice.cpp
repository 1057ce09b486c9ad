#include "game/ship/flight/targetchoice.h"

#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/core/options.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/locations.h"
#include "game/world/objectfile.h"
#include "game/world/objects.h"

#include <algorithm>

namespace {

constexpr double patience = 4;  // real seconds for which a choice stands without a lock

bool isEligible(Ship* candidate) {
    Ship* const player = shipGetPlayer();
    return candidate != player && !shipIsExternalCamera(candidate) &&
           !candidate->flags.has(ShipState::unscannable) &&
           spaceIsCurrentLocation(candidate->location) && shipCanTarget(player, candidate) &&
           shipTargetModeAllows(player, candidate);
}

bool isEligible(const WorldObject* candidate) {
    return candidate->type != ObjectType::debris && candidate->type != ObjectType::background &&
           !candidate->flags.hasAny({WorldObjectFlag::notDrawn, WorldObjectFlag::noTarget}) &&
           spaceIsCurrentLocation(candidate->location);
}

// The first eligible one that the steps lead to; null starts at the end of the list.
template <class Thing>
Thing* firstEligible(const Thing* from, Thing* (*step)(const Thing*)) {
    Thing* candidate = step(from);
    while (candidate && !isEligible(candidate)) candidate = step(candidate);
    return candidate;
}

Ship* nearestEligible(const Ship* player) {
    Ship* nearest = nullptr;
    double nearestDistanceSq = 0x1p52;
    for (Ship& candidate : ships()) {
        if (!isEligible(&candidate)) continue;
        const double distanceSq =
            vectorLengthSquared(candidate.object->position - player->object->position);
        if (distanceSq >= nearestDistanceSq) continue;
        nearest = &candidate;
        nearestDistanceSq = distanceSq;
    }
    return nearest;
}

void choose(Ship* ship, Ship* target) {
    shipSetTargetObject(ship, target);
    if (ship->target) ship->target->lockTime = clockGetRealTime();
}

void cycle(Ship* ship, Ship* (*step)(const Ship*)) {
    if (!ship) return;
    Ship* const next = firstEligible<Ship>(shipTargetShip(ship), step);
    choose(ship, next ? next : firstEligible<Ship>(nullptr, step));
    if (hudGetTargetAutoSelect())
        shipUnlockTarget(ship);
    else
        shipLockTarget(ship);
}

void selectAutomatically(Ship* ship) {
    const double now = clockGetRealTime();
    if (TargetRecord* record = shipGetTargetRecord(ship)) {
        // There he reads what a scan has found, or sends his marines across.
        if (bridge().stationIsActive(ship)) record->setTime = now;
        // What a station or a script has chosen has no lock time.
        const double since = std::max(record->setTime, record->lockTime);
        if (record->locked || since + patience >= now) return;
    }
    if (const Ship* target = shipTargetShip(ship)) {
        // The order for the nearest enemy serves with every list, and so does its target.
        if (ship->targetingMode != TargetingMode::enemies &&
            shipTargetListHas(ship, TargetingMode::enemies, target))
            return;
        if (Ship* const nearest = nearestEligible(ship); nearest != target) choose(ship, nearest);
    } else if (ship->targetClearTime + patience < now) {
        shipAutoTarget(ship);
    }
}

}  // namespace

void shipAutoTarget(Ship* ship) {
    if (ship && ship == shipGetPlayer()) choose(ship, nearestEligible(ship));
}

void shipTargetNext(Ship* ship) { cycle(ship, shipGetNext); }
void shipTargetPrev(Ship* ship) { cycle(ship, shipGetPrev); }

void shipTargetNextObject(Ship* ship) {
    if (!ship) return;
    const auto takeShip = [ship](const Ship* from) {
        Ship* const found = firstEligible<Ship>(from, shipGetPrev);
        if (found) shipSetTargetObject(ship, found);
        return found != nullptr;
    };
    const auto takeObject = [ship](const WorldObject* from) {
        WorldObject* const found = firstEligible<WorldObject>(from, objmgrPrev);
        if (found) shipSetTargetObject(ship, found);
        return found != nullptr;
    };
    const WorldObject* const object = shipTargetWorldObject(ship);
    const bool found =
        object ? takeObject(object) || takeShip(nullptr) || takeObject(nullptr)
               : takeShip(shipTargetShip(ship)) || takeObject(nullptr) || takeShip(nullptr);
    if (!found) shipClearTarget(ship);
}

void shipUpdateTarget(Ship* ship) {
    if (ship->target && ship->target->type == TargetType::ship &&
        !shipCanTarget(ship, shipTargetShip(ship)))
        shipClearTarget(ship);

    Ship* const locked = ship->lockedTarget.get();
    if (locked && locked != shipTargetShip(ship) && shipCanTarget(ship, locked)) {
        shipSetTargetObject(ship, locked);
        shipLockTarget(ship);
    }
    if (hudGetTargetAutoSelect() && ship == shipGetPlayer()) selectAutomatically(ship);
}
