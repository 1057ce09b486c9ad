#include "game/weapon/effects/weaponlights.h"

#include "base/notyet.h"

void weaponLightsUpdate() { NOT_YET(); }

void phaserWeaponLightsOn() { NOT_YET(); }

void phaserWeaponLightsOff() { NOT_YET(); }

double WeaponLightFactor() {
    NOT_YET();
    return {};
}

void WeaponLight::free() { NOT_YET(); }
