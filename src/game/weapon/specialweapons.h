// The weapons' share of a frame beside their motion: the sweep that finds what shots and beams have
// hit, and the care of fields and emitters.
#pragma once

#include "game/names.h"

void specialWeaponsUpdate();  // shots hit, beams hit, emitters spray
void specialWeaponsPurge();
void specialWeaponsDraw();
void specialWeaponsFreeShip(Ship* ship);  // ends its field and its emitter
void specialWeaponsReset();               // at a mission's start and end
