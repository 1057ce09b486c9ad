#include "game/weapon/arcs.h"

#include "base/notyet.h"

int shipGetQuadrant(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

ShootFlags directionToArcFlag(const Vector&) {
    NOT_YET();
    return {};
}

bool weaponMountCoversQuadrant(const WeaponMount*, int) {
    NOT_YET();
    return {};
}

bool weaponMountMatchesShootFlags(const WeaponMount*, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipMountInArcs(const Ship*, int, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipPhaserMountInArcs(const Ship*, int, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipSpecialMountInArcs(const Ship*, int, ShootFlags) {
    NOT_YET();
    return {};
}

MountKind weaponMountKind(const WeaponMount*) {
    NOT_YET();
    return {};
}

int weaponGroupIndex(const WeaponGroup*) {
    NOT_YET();
    return {};
}

WeaponMount* shipPickPhaserMount(Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

WeaponMount* shipPickPhotonMount(Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

WeaponMount* shipPickSpecialMount(Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

WeaponMount* shipPickAimMount(Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

DVector worldToObjectD(const DVector&, const Object3D*, const Ship*) {
    NOT_YET();
    return {};
}

DVector worldDirectionToObjectD(const DVector&, const Object3D*, const Ship*) {
    NOT_YET();
    return {};
}

MountPose mountTargetToLocal(const Ship*, const WeaponMount*) {
    NOT_YET();
    return {};
}

ShipMotionState shipGetMotionState(const Ship*) {
    NOT_YET();
    return {};
}
