#include "game/weapon/aim.h"

#include "base/notyet.h"

bool shipShootPhasersAt(Ship*, Ship*, const DVector&, bool, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipShootPhotonsAt(Ship*, Ship*, const DVector&, bool, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipShootSpecialAt(Ship*, Ship*, const DVector&, bool, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipShootPhasersAtSubsystem(Ship*, Ship*, const RTargetInfo&, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipShootPhotonsAtSubsystem(Ship*, Ship*, const RTargetInfo&, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipShootSpecialAtSubsystem(Ship*, Ship*, const RTargetInfo&, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipTryFire(Ship*, WeaponMount*, Ship*, const DVector&, bool, bool) {
    NOT_YET();
    return {};
}

WeaponMount* shipFindFiringMount(Ship*, ShootFlags, const DVector&) {
    NOT_YET();
    return {};
}

std::optional<DVector> computeInterceptDirection(const DVector&, const DVector&, const DVector&,
                                                 double, double) {
    NOT_YET();
    return {};
}

void shipAddAimError(Ship*, const WeaponMount*, Ship*, DVector&) { NOT_YET(); }

bool shipUpdatedBefore(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

std::optional<double> GetWeaponRange(const Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

AimSolution WhereToAim(Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipWhereToAim(Ship*, ShootFlags, Vector&) {
    NOT_YET();
    return {};
}
