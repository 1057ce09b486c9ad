#include "game/ai/gunnery/bearing.h"

#include "game/ai/agent/photon.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/facings.h"
#include "game/ship/systems/lookup.h"
#include "game/weapon/arcs.h"
#include "game/weapon/attackinfo.h"
#include "game/weapon/targetinfo.h"
#include "math/rotation.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double reachMargin = 500;
constexpr double longestLife = 1e9;  // ms

double angleOffAxis(const Ship* ship, const DVector& point, const WeaponMount* mount) {
    const MountPose pose = mountWorldPose(ship, mount);
    return SafeAcos(vec3Dot(vec3Normalized(point - pose.position), pose.axis));
}

bool groupBears(const WeaponGroup& group, const DVector& point, double allowance) {
    return group.ammunition != 0 &&
           std::ranges::any_of(group.mounts, [&](const WeaponMount& mount) {
               return mount.system && !mount.system->has(ResourceFlag::destroyed) &&
                      mountCanHitPointWithin(group.ship, point, &mount, allowance);
           });
}

// On the gunner's side and near the middle, where a shot that strays still meets the hull.
std::optional<SystemPlace> placeToAimAt(const Ship* ship, const Resource* system) {
    const DVector middle = shipPosition(system->ship);
    const DVector front =
        middle + vec3Normalized(shipPosition(ship) - middle) * system->ship->radius;
    return resourceFindPlace(
        system, std::numeric_limits<double>::infinity(),
        [&](const DVector& point) { return vec3dLengthSquared(point - front); });
}

}  // namespace

bool mountCanAimAt(const Ship* ship, const DVector& point, const WeaponMount* mount) {
    return mountCanHitPointWithin(ship, point, mount, 0);
}

bool mountCanAimAtFloat(const Ship* ship, const Vector& point, const WeaponMount* mount) {
    return mountCanAimAt(ship, DVector(point), mount);
}

bool mountPointInArc(const Ship* ship, const DVector& point, const WeaponMount* mount,
                     double* offAxis) {
    const double angle = angleOffAxis(ship, point, mount);
    if (offAxis) *offAxis = angle;
    return angle <= mount->arc;
}

bool mountCanHitPointWithin(const Ship* ship, const DVector& point, const WeaponMount* mount,
                            double allowance) {
    return mount && angleOffAxis(ship, point, mount) <= mount->arc + allowance;
}

bool shipCanAimAtShip(const Ship* ship, const Ship* other, double allowance) {
    return shipIsValid(other) && shipCanAimAtPoint(ship, shipPosition(other), allowance);
}

bool shipCanAimAtPoint(const Ship* ship, const DVector& point, double allowance) {
    return std::ranges::any_of(ship->weaponGroups, [&](const WeaponGroup& group) {
        return groupBears(group, point, allowance);
    });
}

bool shipFiringArcTest(const Ship* ship, const Ship* other, double margin) {
    if (!shipIsValid(ship) || !shipIsValid(other)) return false;
    const double needed = shipDistance(ship, other) - ship->radius - other->radius - reachMargin;
    return std::ranges::any_of(other->weaponGroups, [&](const WeaponGroup& group) {
        return group.ammunition != 0 && group.range >= needed &&
               std::ranges::any_of(group.mounts, [&](const WeaponMount& mount) {
                   return mountCanHitPointWithin(other, shipPosition(ship), &mount, margin);
               });
    });
}

bool shipHasSideArcWeapon(const Ship* ship) {
    for (const size_t group : {0u, 1u, 2u, 4u})
        for (const WeaponMount& mount : ship->weaponGroups[group].mounts)
            if (weaponMountIsUsable(&mount) &&
                weaponMountMatchesShootFlags(&mount, {Shoot::port, Shoot::starboard}))
                return true;
    return false;
}

int mountShotLifetime(const WeaponMount* mount) {
    const WeaponGroup& group = *mount->group;
    const int usual = mount->flightTime > 0 ? mount->flightTime : group.flightTime;
    const Ship* target = shipTargetShip(group.ship);
    if (!shipIsValid(target) || group.topSpeed <= 0) return usual;
    const double reach = group.range + group.ship->radius + target->radius;
    if (shipDistance(group.ship, target) > reach) return usual;
    const double life =
        1000 * PhotonTimeToCover(reach, group.startSpeed, group.topSpeed, group.acceleration);
    return life >= 0 && life < longestLife ? static_cast<int>(life) : usual;
}

const RTargetInfo* attackInfoBestPoint(const Ship* ship, const AttackInfo* info) {
    if (!info) return nullptr;
    const auto offCentre = [ship](const RTargetInfo& target) {
        return vec3dLengthSquared(shipFrameFromWorld(ship, target.WorldCoords(ship)));
    };
    const RTargetInfo* best = nullptr;
    double most = 0;
    for (const RTargetInfo& target : info->targets) {
        const double value = target.GetTargetValue(ship);
        if ((best && value < most) || target.IsGone(ship)) continue;
        // Of equals the one nearest the middle: shots at the tip of a hull would often pass it.
        if (best && value == most && offCentre(target) >= offCentre(*best)) continue;
        best = &target;
        most = value;
    }
    return best;
}

const AttackInfo* shipAttackInfoOn(const Ship* ship, const Ship* target) {
    const std::span<const AttackInfo> points = shipGetAttackInfo(target);
    if (points.empty()) return nullptr;
    const DVector from = shipFrameFromWorld(target, shipPosition(ship));
    return &*std::ranges::min_element(
        points, {}, [&](const AttackInfo& info) { return vec3dLengthSquared(info.point - from); });
}

const Resource* shipSystemAimedAt(const Ship* ship, const Ship* target) {
    const Resource* chosen = shipGetSubtargetResource(ship);
    if (chosen && chosen->ship == target) return chosen;
    if (!shipHasMode(ship, AgentMode::preferredTarget)) return nullptr;
    return shipFindResource(target, ship->ai->preferredTarget);
}

DVector shipAttackPointOn(const Ship* ship, const Ship* target) {
    if (!shipIsValid(target)) return {};
    if (const Resource* system = shipSystemAimedAt(ship, target))
        if (const auto place = placeToAimAt(ship, system)) return place->point;
    const AttackInfo* info = shipAttackInfoOn(ship, target);
    return info ? info->PointInWorld(target) : shipPosition(target);
}

RelativeBearing shipBearingTo(const Ship* ship, const Ship* other) {
    const DVector way = shipFrameFromWorld(ship, shipPosition(other));
    return {way.x, way.z, std::atan2(std::hypot(way.x, way.y), way.z)};
}

bool shipFacingShieldIsFirst(const Ship* ship, const Ship* other) {
    return !shipTargetFacingShieldDown(ship, other);
}

void vec3MulMat3f(DVector& v, const Matrix& m) {
    v = {vec3Dot(v, DVector(m.column(0))), vec3Dot(v, DVector(m.column(1))),
         vec3Dot(v, DVector(m.column(2)))};
}
