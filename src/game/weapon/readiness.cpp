#include "game/weapon/readiness.h"

#include "base/notyet.h"

WeaponReadiness weaponGetReadyTime(const Resource*) {
    NOT_YET();
    return {};
}

double shipPhaserReadyTime(const Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

double shipWeaponReadyTime(const Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

double shipSpecialReadyTime(const Ship*, ShootFlags) {
    NOT_YET();
    return {};
}
