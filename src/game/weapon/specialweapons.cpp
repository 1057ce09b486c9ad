#include "game/weapon/specialweapons.h"

#include "base/notyet.h"

void specialWeaponsUpdate() { NOT_YET(); }

void specialWeaponsPurge() { NOT_YET(); }

void specialWeaponsDraw() { NOT_YET(); }

void specialWeaponsFreeShip(Ship*) { NOT_YET(); }

void specialWeaponsReset() { NOT_YET(); }
