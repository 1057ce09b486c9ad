#include "game/ai/gunnery/bearing.h"

#include "base/notyet.h"

bool mountCanAimAt(const Ship*, const DVector&, const WeaponMount*) {
    NOT_YET();
    return {};
}

bool mountCanAimAtFloat(const Ship*, const Vector&, const WeaponMount*) {
    NOT_YET();
    return {};
}

bool mountPointInArc(const Ship*, const DVector&, const WeaponMount*, double*) {
    NOT_YET();
    return {};
}

bool mountCanHitPointWithin(const Ship*, const DVector&, const WeaponMount*, double) {
    NOT_YET();
    return {};
}

bool shipCanAimAtShip(const Ship*, const Ship*, double) {
    NOT_YET();
    return {};
}

bool shipCanAimAtPoint(const Ship*, const DVector&, double) {
    NOT_YET();
    return {};
}

bool shipFiringArcTest(const Ship*, const Ship*, double) {
    NOT_YET();
    return {};
}

bool shipHasSideArcWeapon(const Ship*) {
    NOT_YET();
    return {};
}

int mountTargetInReach(const WeaponMount*) {
    NOT_YET();
    return {};
}

const RTargetInfo* attackInfoBestPoint(const Ship*, const AttackInfo*) {
    NOT_YET();
    return {};
}

const AttackInfo* shipAttackInfoOn(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

DVector shipAttackPointOn(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

Bearing shipBearingTo(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

bool shipFacingShieldIsFirst(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

void vec3MulMat3f(DVector&, const Matrix&) { NOT_YET(); }
