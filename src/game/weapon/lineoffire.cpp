#include "game/weapon/lineoffire.h"

#include "game/ai/combat/evaluation.h"
#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/path.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/weapon/aim.h"
#include "game/weapon/arcs.h"
#include "math/geometry.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr double nearby = 1000;                         // within it, all that is ahead counts
constexpr double narrowCone = std::numbers::sqrt3 / 2;  // beyond it, 30 degrees

bool isAhead(const LineOfFire& line, const Ship* other) {
    DVector way = shipPosition(other) - line.origin;
    const double distance = dvectorNormalize(way);
    return vec3Dot(way, line.direction) >= (distance > nearby ? narrowCone : 0);
}

// Asks blocks(place) for the other ship's predicted places, one a step, while the shot is on its
// way. Entry -1 is where that ship is now.
template <class Blocks>
bool walkPath(const LineOfFire& line, Ship* other, int firstEntry, const Blocks& blocks) {
    if (!isAhead(line, other)) return false;
    const PredictedPath& path = shipGetPredictedPath(other);
    const int entries = LookAheadSteps(path.count(), line.step);
    const double end = line.flightTime + 0.1 * line.step;
    if (line.step > end) return false;
    double time = line.step;
    for (int k = firstEntry; k < entries; ++k, time += line.step) {
        if (blocks(k < 0 ? shipPosition(other) : path.positions[static_cast<size_t>(k)]))
            return true;
        if (time > end) break;
    }
    return false;
}

bool isInTheWay(const LineOfFire& line, Ship* other) {
    switch (weaponMountKind(line.mount)) {
        case MountKind::beam:
            return beamPathHitsShip(line, other);
        case MountKind::projectile:
            return projectilePathHitsShip(line, other);
        case MountKind::other:
            break;
    }
    return pathHitsShip(line.shooter, line.target, other);
}

}  // namespace

bool shipLineOfFireBlocked(const LineOfFire& line) {
    for (Ship& other : ships()) {
        if (&other == line.shooter || &other == line.target || &other == shipGetCameraShip() ||
            other.flags.hasAny({ShipState::hidden, ShipState::absent}) ||
            other.flags2.has(ShipState2::inStatisticalBattle) ||
            !shipsInSamePlace(line.shooter, &other) ||
            shipDetectionLevel(line.shooter, &other, false) <
                shipDefaults().MinimumSensorLevelForSeeingShips)
            continue;
        if (isInTheWay(line, &other)) return true;
    }
    return false;
}

bool beamPathHitsShip(const LineOfFire& line, Ship* other) {
    const double length = line.mount->group->topSpeed * line.step;
    DVector front = line.origin;
    const int first = shipUpdatedBefore(line.shooter, other) ? 0 : -1;
    return walkPath(line, other, first, [&](const DVector& place) {
        const DVector from = std::exchange(front, front + line.direction * length);
        return DistanceFromPointToSegmentDir(from, front, line.direction, length, place) <
               1.1 * other->radius;
    });
}

bool projectilePathHitsShip(const LineOfFire& line, Ship* other) {
    const WeaponGroup& group = *line.mount->group;
    const DVector drift =
        shipOrientation(line.shooter) * DVector(line.shooter->object->localVelocity);
    double speed = group.startSpeed;
    DVector position = line.origin;
    const int first = shipUpdatedBefore(line.shooter, other) ? 1 : 0;
    return walkPath(line, other, first, [&](const DVector& place) {
        speed = std::min<double>(speed + group.acceleration * line.step, group.topSpeed);
        const DVector move = (drift + line.direction * speed) * line.step;
        const DVector from = std::exchange(position, position + move);
        return DistanceFromPointToSegment(from, position, place) < 1.2 * other->radius;
    });
}

bool pathHitsShip(const Ship* shooter, const Ship* target, const Ship* other) {
    return DistanceFromPointToSegment(shipPosition(shooter), shipPosition(target),
                                      shipPosition(other)) < other->radius;
}
