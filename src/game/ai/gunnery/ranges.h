// How far a ship's weapons reach, and whether they are ready.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"

struct WeaponGroup;

constexpr int specialGroup = 4;  // of a ship's five weapon groups

bool weaponMountIsUsable(const WeaponMount* mount);  // neither it nor its bank is too damaged

// All are 0 for a ship without such weapons.
double shipMaxWeaponRange(const Ship* ship);
double shipMaxMountedWeaponRange(const Ship* ship);  // 0 for a hulk too
double shipMaxLauncherRange(const Ship* ship);       // all groups but the primary one
// At most 30000. Weapons that weaken on their way or charge slowly count for less.
double shipShortestWeaponRange(const Ship* ship);
bool weaponGroupRangeExceeds(const Ship* ship, int group, double distance);
double weaponFamilyChargeFraction(const WeaponGroup* group);  // the least seconds for a full charge

bool shipWeaponsReadyToFire(const Ship* ship, ShootFlags flags);  // within two frames
bool shipForeHeavyVolleyTest(
    const Ship* ship);  // no kind of heavy forward weapon is still charging
bool shipPotShotWeaponsReady(const Ship* ship);  // no forward weapon is

WeaponMount* shipActiveSpecialMount(Ship* ship);  // or null
bool shipSpecialWeaponFlagged(const Ship* ship);
