#include "game/weapon/fire.h"

#include "base/notyet.h"

void shipFireWeapon(Ship*, int, int, const Vector*, const Vector*) { NOT_YET(); }

void weaponMountFire(WeaponMount*) { NOT_YET(); }

bool weaponFireAtShipTarget(Resource*, int) {
    NOT_YET();
    return {};
}

bool weaponFireBeam(WeaponMount*, bool) {
    NOT_YET();
    return {};
}

bool weaponFireProjectile(WeaponMount*, bool) {
    NOT_YET();
    return {};
}

bool weaponFireTractor(WeaponMount*, bool) {
    NOT_YET();
    return {};
}

bool weaponFireGDDS(WeaponMount*, bool) {
    NOT_YET();
    return {};
}

bool weaponFireAMFP(WeaponMount*, bool) {
    NOT_YET();
    return {};
}

void weaponOverloadDamage(Resource*) { NOT_YET(); }

void weaponMountPlayFireSound(const WeaponMount*) { NOT_YET(); }

void weaponPlayFireSoundAt(const WeaponMount*, const Vector&) { NOT_YET(); }
