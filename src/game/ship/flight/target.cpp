#include "game/ship/flight/target.h"

#include "game/ai/combat/evaluation.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/core/teams.h"
#include "game/ship/flight/place.h"
#include "game/ship/handles.h"
#include "game/ship/life/services.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/scan.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/objects.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

constexpr float weakestScanners = 0.25f;

void tellBridge(Ship* ship) {
    if (ship == shipGetPlayer()) bridge().targetChanged(ship);
}

// The lock stays only while the target does.
TargetRecord& beginRecord(Ship* ship, bool sameTarget) {
    if (!sameTarget && ship->lockedTarget == shipTargetShip(ship)) ship->lockedTarget.reset();
    const bool locked = sameTarget && ship->target->locked;
    ship->savedTarget.reset();
    TargetRecord& record = ship->target.emplace();
    record.setTime = clockGetRealTime();
    record.locked = locked;
    shipClearSubtarget(ship);
    return record;
}

void setDistance(const Ship* ship, TargetRecord& record, float distanceSq) {
    record.distanceSq = distanceSq;
    record.rangeFlags = static_cast<int>(scanRangeFlags(ship, distanceSq).word());
}

// False when the ship has no target, and so can have no subtarget.
bool beginSubtarget(Ship* ship) {
    tellBridge(ship);
    ship->savedSubtarget.reset();
    if (!ship->target) ship->subtarget.reset();
    return ship->target.has_value();
}

// The sensors only glimpse a ship that is far away or well hidden. As long as it has no cloak, they
// don't lose it between the glimpses.
bool isFollowed(const Ship* ship, const Ship* other) {
    return other == shipTargetShip(ship) && shipsInSamePlace(ship, other) &&
           !other->flags.has(ShipState::hidden) && !other->flags.hasAny(shipCloakStates);
}

void nextSystem(Ship* ship, const Ship* target) {
    std::vector<Resource*> systems;
    for (const SubtargetEntry& entry : subtargetOrder())
        if (Resource* system = entry.enabled ? shipFindResource(target, entry.name) : nullptr)
            systems.push_back(system);
    auto next = std::ranges::find(systems, shipGetSubtargetResource(ship));
    if (next == systems.end() || ++next == systems.end()) {
        ship->subtarget.reset();
        next = systems.begin();
    }
    if (next != systems.end()) shipSetSubtarget(ship, *next);
}

void nextPoint(Ship* ship, const WorldObject* target) {
    const int count = static_cast<int>(target->targetPoints.size());
    if (count == 0) return;
    const int next = ship->subtarget ? ship->subtarget->point + 1 : 0;
    shipSetSubtargetPoint(ship, next < count ? next : 0);
}

}  // namespace

TargetRecord* shipGetTargetRecord(Ship* ship) {
    return ship && ship->target ? &*ship->target : nullptr;
}

const TargetRecord* shipGetTargetRecord(const Ship* ship) {
    return ship && ship->target ? &*ship->target : nullptr;
}

Ship* shipTargetShip(const Ship* ship) {
    const TargetRecord* record = shipGetTargetRecord(ship);
    return record && record->type == TargetType::ship ? record->ship.get() : nullptr;
}

WorldObject* shipTargetWorldObject(const Ship* ship) {
    const TargetRecord* record = shipGetTargetRecord(ship);
    return record && record->type == TargetType::object ? record->object.get() : nullptr;
}

uint32_t shipGetTargetHandle(const Ship* ship) {
    if (const Ship* target = shipTargetShip(ship)) return interpretGetShipHandle(target);
    const WorldObject* const object = shipTargetWorldObject(ship);
    return object ? interpretGetObjectHandle(object) : 0;
}

void shipSetTargetObject(Ship* ship, Ship* target) {
    if (!ship) return;
    if (!shipIsValid(target) || shipIsBeingDeleted(target)) return shipClearTarget(ship);
    TargetRecord& record = beginRecord(ship, shipTargetShip(ship) == target);
    record.type = TargetType::ship;
    record.ship = target;
    setDistance(ship, record, scanSurfaceDistanceSq(ship, target));
    if (target->radar)
        for (RadarSection& section : target->radar->sections) section.state = 0;
    if (ship == shipGetPlayer() && ship->lastSubtargetShip == target)
        shipSetSubtarget(ship, ship->lastSubtargetResource.get());
    tellBridge(ship);
    shipSendTarget(ship);
}

void shipSetTargetObject(Ship* ship, WorldObject* target) {
    if (!ship) return;
    if (!target) return shipClearTarget(ship);
    TargetRecord& record = beginRecord(ship, shipTargetWorldObject(ship) == target);
    record.type = TargetType::object;
    record.object = target;
    setDistance(ship, record, scanSurfaceDistanceSq(ship, target));
    shipNextSubtarget(ship);
    tellBridge(ship);
    shipSendTarget(ship);
}

void shipClearTarget(Ship* ship) {
    if (!ship) return;
    ship->savedTarget.reset();
    if (!ship->target) return;
    ship->target.reset();
    shipClearSubtarget(ship);
    shipSendTarget(ship);
}

void shipDismissTarget(Ship* ship) {
    if (!ship) return;
    shipClearTarget(ship);
    ship->lockedTarget.reset();
    ship->targetClearTime = clockGetRealTime();
}

bool shipCanTarget(Ship* ship, Ship* other) {
    if (!shipIsValid(ship) || !shipIsValid(other) || shipIsBeingDeleted(other)) return false;
    const Resource* scanners = ship->scanners;
    if (!resourceIsOnline(scanners) || scanners->has(ResourceFlag::destroyed) ||
        scanners->efficiency < weakestScanners)
        return false;
    return shipHasCelestialFlag(other) || shipCanSee(ship, other) || isFollowed(ship, other);
}

bool shipTargetModeAllows(const Ship* ship, const Ship* other) {
    if (!ship || !other) return false;
    return ship != shipGetPlayer() || shipTargetListHas(ship, ship->targetingMode, other);
}

bool shipTargetListHas(const Ship* ship, TargetingMode list, const Ship* other) {
    const auto isA = [&](int relation) {
        return !shipHasCelestialFlag(other) &&
               teamGetRelationship(ship->team, other->team) == relation;
    };
    switch (list) {
        case TargetingMode::enemies:
            return isA(teamEnemy);
        case TargetingMode::friends:
            return isA(teamFriend);
        case TargetingMode::neutrals:
            return isA(teamNeutral);
        case TargetingMode::recentlyWarped:
            return other->flags2.has(ShipState2::recentlyWarped);
        case TargetingMode::celestial:
            return shipHasCelestialFlag(other);
        default:
            return true;
    }
}

void shipLockTarget(Ship* ship) {
    if (!ship) return;
    ship->lockedTarget = shipTargetShip(ship);
    if (!ship->lockedTarget) return;
    ship->target->locked = true;
    ship->target->lockTime = clockGetRealTime();
}

void shipUnlockTarget(Ship* ship) {
    if (!ship) return;
    if (shipTargetShip(ship)) ship->target->locked = false;
    ship->lockedTarget.reset();
}

const Subtarget* shipGetSubtarget(const Ship* ship) {
    if (!ship || !ship->subtarget) return nullptr;
    const Subtarget& subtarget = *ship->subtarget;
    return subtarget.kind == SubtargetKind::SUB_OBJECT || subtarget.resource ? &subtarget : nullptr;
}

Resource* shipGetSubtargetResource(const Ship* ship) {
    const Subtarget* subtarget = shipGetSubtarget(ship);
    return subtarget ? subtarget->resource.get() : nullptr;
}

void shipSetSubtarget(Ship* ship, Resource* system) {
    if (!system) return shipClearSubtarget(ship);
    if (!ship || !beginSubtarget(ship) || system->ship != shipTargetShip(ship)) return;
    ship->subtarget = Subtarget{SubtargetKind::SUB_RESOURCE, system};
    ship->lastSubtargetShip = system->ship;
    ship->lastSubtargetResource = system;
}

void shipSetSubtargetPoint(Ship* ship, int point) {
    if (ship && beginSubtarget(ship))
        ship->subtarget = Subtarget{SubtargetKind::SUB_OBJECT, nullptr, point};
}

void shipClearSubtarget(Ship* ship) {
    if (ship && beginSubtarget(ship)) ship->subtarget.reset();
}

void shipNextSubtarget(Ship* ship) {
    if (const Ship* target = shipTargetShip(ship))
        nextSystem(ship, target);
    else if (const WorldObject* object = shipTargetWorldObject(ship))
        nextPoint(ship, object);
}

Resource* shipGetShieldFacing(const Ship* ship, const Ship* other) {
    const Vector v = shipGetRelativePosition(other, ship);
    const float x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
    if (z > std::max(x, y)) return v.z >= 0 ? other->ShieldFore : other->ShieldAft;
    if (y > x) return v.y >= 0 ? other->ShieldTop : other->ShieldBottom;
    return v.x >= 0 ? other->ShieldStarboard : other->ShieldPort;
}

void interpretTractorOther(Ship* ship, Ship* other) {
    if (!shipIsValid(ship) || !shipIsValid(other) || ship == other) return;
    const ShipTargeting before = *ship;
    shipSetTargetObject(ship, other);
    if (ship->tractoredShip != other) {
        tractorRelease(ship);
        tractorBeamOn(ship, nullptr);
        // The next power pass would find the former target.
        if (shipIsValid(ship)) resourceSettleEngagement(ship->tractorBeam);
    }
    if (!shipIsValid(ship)) return;
    static_cast<ShipTargeting&>(*ship) = before;
    tellBridge(ship);
    shipSendTarget(ship);
}
