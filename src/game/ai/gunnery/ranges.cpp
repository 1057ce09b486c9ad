#include "game/ai/gunnery/ranges.h"

#include "base/notyet.h"

double shipMaxWeaponRange(const Ship*) {
    NOT_YET();
    return {};
}

double shipMaxMountedWeaponRange(const Ship*) {
    NOT_YET();
    return {};
}

double shipMaxLauncherRange(const Ship*) {
    NOT_YET();
    return {};
}

double shipShortestWeaponRange(const Ship*) {
    NOT_YET();
    return {};
}

bool weaponGroupRangeExceeds(const Ship*, int, double) {
    NOT_YET();
    return {};
}

double weaponFamilyChargeFraction(const WeaponGroup*) {
    NOT_YET();
    return {};
}

bool shipWeaponsReadyToFire(const Ship*, ShootFlags) {
    NOT_YET();
    return {};
}

bool shipForeHeavyVolleyTest(const Ship*) {
    NOT_YET();
    return {};
}

bool shipPotShotWeaponsReady(const Ship*) {
    NOT_YET();
    return {};
}

WeaponMount* shipActiveSpecialMount(Ship*) {
    NOT_YET();
    return {};
}

bool shipSpecialWeaponFlagged(const Ship*) {
    NOT_YET();
    return {};
}
