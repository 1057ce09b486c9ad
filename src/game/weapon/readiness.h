// How soon weapons can fire. A weapon and its bank charge apart, and both have to be full.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"

bool shipCloakStopsFire(const Ship* ship);

struct WeaponReadiness {
    bool ready = false;
    double time = -1;  // seconds until it is charged; -1: unusable or busy

    explicit operator bool() const { return ready; }
};
WeaponReadiness weaponGetReadyTime(const Resource* weapon);
bool weaponIsUsable(const Resource* weapon);  // it and its bank are online

// Seconds until the first mount in these arcs can fire: 0 now, weaponNeverReady when none will.
constexpr double weaponNeverReady = 1000;
double shipPhaserReadyTime(const Ship* ship, ShootFlags arcs);
double shipWeaponReadyTime(const Ship* ship, ShootFlags flags);
double shipSpecialReadyTime(const Ship* ship, ShootFlags arcs);
