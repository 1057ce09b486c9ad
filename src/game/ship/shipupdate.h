// All ships, frame by frame.
#pragma once

#include "game/names.h"

void shipsUpdateAll();  // their AI included
void shipsSetPaused(int pause);
Ship* shipsGetShieldSuppressor();

// Damages one system of the ship by chance: what is left of a shot after a drained shield.
void shipDamageRandomSystem(Ship* ship, float amount);
