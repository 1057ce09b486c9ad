// Firing a weapon, in two phases.
//
// A request checks the ship's state, spends ammunition, stores the aim in the mount and engages the
// mount's system. In the ship's next power pass that system's hook calls the group's fire routine,
// which tests the charge and makes the beam, shot, link or field.
#pragma once

#include "game/names.h"
#include "game/ship/systems/resource.h"

struct Vector;

// Without a direction the mount fires along its axis; without an aim point, to its full range.
void shipFireWeapon(Ship* ship, int mountIndex, int group, const Vector* direction,
                    const Vector* aimPoint);
void weaponMountFire(WeaponMount* mount);  // along its axis
inline void weaponChoiceFire(WeaponMount* chosen) { weaponMountFire(chosen); }

// The hook of every mount's system. With any problem it fires nothing.
bool weaponFireAtShipTarget(Resource* weapon, ResourceProblems problems);

// The fire routines. As a test they only tell whether they would fire.
bool weaponFireBeam(WeaponMount* mount, bool testOnly);
bool weaponFireProjectile(WeaponMount* mount, bool testOnly);
bool weaponFireTractor(WeaponMount* mount, bool testOnly);
bool weaponFireGDDS(WeaponMount* mount, bool testOnly);
bool weaponFireAMFP(WeaponMount* mount, bool testOnly);

// What a firing does to a bank that gets more power than it is made for.
void weaponOverloadDamage(Resource* weapon);

void weaponMountPlayFireSound(const WeaponMount* mount);
void weaponPlayFireSoundAt(const WeaponMount* mount, const Vector& point);
