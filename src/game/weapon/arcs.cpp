#include "game/weapon/arcs.h"

#include "game/ai/gunnery/bearing.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/weapon/readiness.h"
#include "game/world/objects.h"
#include "math/rotation.h"

#include <optional>

namespace {

int quadrantOf(double x, double z) {
    if (z + x < 0) return x < z ? 2 : 1;
    return x < z ? 0 : 3;
}

bool coversAny(const WeaponMount& mount, ShootFlags arcs) {
    for (int arc = 0; arc < weaponArcCount; ++arc)
        if (arcs.hasAny(shootArc(arc)) && weaponMountCoversQuadrant(&mount, arc)) return true;
    return false;
}

const Object3D* targetObject(const Ship* ship) {
    if (const Ship* target = shipTargetShip(ship)) return target->object;
    const WorldObject* target = shipTargetWorldObject(ship);
    return target ? target->object : nullptr;
}

DMatrix inDoubles(const Matrix& m) {
    DMatrix result;
    return mat3dFromFloat(result, m);
}

// Applies each object from this one up to the ship's own, whether or not they hang on it.
template <class Step>
DVector throughParents(DVector v, const Object3D* object, const Ship* ship, const Step& step) {
    const Object3D* last = nullptr;
    for (; object; object = object->parent) v = step(v, *(last = object));
    return last == ship->object ? v : step(v, *ship->object);
}

}  // namespace

int shipGetQuadrant(const Ship* ship, const Ship* other) {
    if (!shipIsValid(other)) return 0;
    const Matrix& axes = ship->object->orientation;
    const DVector way = DVector(other->object->position) - DVector(ship->object->position);
    return quadrantOf(vec3Dot(way, DVector(axes.column(0))), vec3Dot(way, DVector(axes.column(2))));
}

ShootFlags directionToArcFlag(const Vector& inShipFrame) {
    return shootArc(quadrantOf(inShipFrame.x, inShipFrame.z));
}

bool weaponMountCoversQuadrant(const WeaponMount* mount, int arc) {
    if (arc < 0 || arc >= weaponArcCount || !mount->system || !mount->group) return false;
    const Resource* bank = mount->system->parent;
    return bank && bank == mount->group->arcSystems[static_cast<size_t>(arc)];
}

bool weaponMountMatchesShootFlags(const WeaponMount* mount, ShootFlags flags) {
    return coversAny(*mount, flags) &&
           shootGroup(weaponGroupIndex(mount->group)).hasAll(flags & shootAllGroups);
}

bool shipMountInArcs(const Ship* ship, int mountIndex, ShootFlags flags) {
    const int group = shootFirstGroup(flags);
    if (group < 0) return false;
    const auto& mounts = ship->weaponGroups[static_cast<size_t>(group)].mounts;
    return mountIndex >= 0 && mountIndex < std::ssize(mounts) &&
           coversAny(mounts[static_cast<size_t>(mountIndex)], flags);
}

bool shipPhaserMountInArcs(const Ship* ship, int mountIndex, ShootFlags arcs) {
    return shipMountInArcs(ship, mountIndex, (arcs & shootAllArcs) | Shoot::primary);
}

bool shipSpecialMountInArcs(const Ship* ship, int mountIndex, ShootFlags arcs) {
    return shipMountInArcs(ship, mountIndex, (arcs & shootAllArcs) | Shoot::special);
}

MountKind weaponMountKind(const WeaponMount* mount) {
    if (mount->group->flags.has(WeaponFlag::beam)) return MountKind::beam;
    return mount->group->flags.has(WeaponFlag::projectile) ? MountKind::projectile
                                                           : MountKind::other;
}

int weaponGroupIndex(const WeaponGroup* group) {
    return static_cast<int>(group - group->ship->weaponGroups.data());
}

WeaponMount* shipPickPhaserMount(Ship* ship, ShootFlags arcs) {
    return shipPickPhotonMount(ship, (arcs & shootAllArcs) | Shoot::primary);
}

WeaponMount* shipPickPhotonMount(Ship* ship, ShootFlags flags) {
    const int group = shootFirstGroup(flags);
    const Object3D* target = targetObject(ship);
    if (group < 0 || !target) return nullptr;
    for (WeaponMount& mount : ship->weaponGroups[static_cast<size_t>(group)].mounts)
        if (coversAny(mount, flags) && weaponGetReadyTime(mount.system) &&
            mountPointInArc(ship, DVector(target->position), &mount))
            return &mount;
    return nullptr;
}

WeaponMount* shipPickSpecialMount(Ship* ship, ShootFlags arcs) {
    return shipPickPhotonMount(ship, (arcs & shootAllArcs) | Shoot::special);
}

WeaponMount* shipPickAimMount(Ship* ship, ShootFlags flags) {
    for (const ShootFlags groups :
         {ShootFlags(Shoot::primary), shootTorpedoes, ShootFlags(Shoot::special)})
        if (WeaponMount* mount = shipPickPhotonMount(ship, flags & (groups | shootAllArcs)))
            return mount;
    return nullptr;
}

DVector objectToWorldD(const DVector& point, const Object3D* object, const Ship* ship) {
    return throughParents(point, object, ship, [](const DVector& v, const Object3D& each) {
        return DVector(each.position) + inDoubles(each.orientation) * (v - DVector(each.pivot));
    });
}

DVector objectDirectionToWorldD(const DVector& direction, const Object3D* object,
                                const Ship* ship) {
    return vec3Normalized(throughParents(
        direction, object, ship,
        [](const DVector& v, const Object3D& each) { return inDoubles(each.orientation) * v; }));
}

MountPose mountWorldPose(const Ship* ship, const WeaponMount* mount) {
    return {objectToWorldD(DVector(mount->position), mount->object.get(), ship),
            objectDirectionToWorldD(DVector(mount->direction), mount->object.get(), ship)};
}

DVector shipFrameToWorld(const Ship* ship, const DVector& point) {
    return DVector(ship->object->position) + inDoubles(ship->object->orientation) * point;
}

DVector shipFrameFromWorld(const Ship* ship, const DVector& point) {
    return mat3dTransMulVec(inDoubles(ship->object->orientation),
                            point - DVector(ship->object->position));
}

ShipMotionState shipGetMotionState(const Ship* ship) {
    const Object3D& object = *ship->object;
    if (netIsRemoteObject(ship))
        return {shipWorldVelocity(ship), DVector(object.localVelocity),
                DVector(object.localAcceleration), DVector(ship->currentAngularVelocity)};
    if (ship->lastFrameMs <= 0)
        return {shipWorldVelocity(ship), DVector(object.localVelocity), {}, {}};

    const auto& places = ship->positionHistory;
    const DMatrix before = inDoubles(ship->orientationHistory[1]);
    const DMatrix now = inDoubles(ship->orientationHistory[2]);
    const double rate = 1000.0 / ship->lastFrameMs;
    ShipMotionState state;
    state.worldVelocity = (places[2] - places[1]) * rate;
    state.localVelocity = mat3dTransMulVec(now, state.worldVelocity);
    state.angularVelocity = mat3dToRotationVector(mat3dTransposeMul(before, now)) * rate;
    if (ship->previousFrameMs > 0) {
        const DVector earlier =
            mat3dTransMulVec(before, places[1] - places[0]) * (1000.0 / ship->previousFrameMs);
        state.localAcceleration = (state.localVelocity - earlier) * rate;
    }
    return state;
}
