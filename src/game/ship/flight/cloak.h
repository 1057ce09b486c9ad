// The cloaking device: a ship is decloaked, cloaking, cloaked or decloaking.
//
// The device is one of the ship's systems and starts the fade when it gets its power. The player's
// friends fade only to a quarter; all others vanish. The shimmer is in show/shimmer.h.
#pragma once

#include "game/names.h"

void shipCloakOn(Ship* ship);
void shipCloakOff(Ship* ship);
void cloakInstallHooks(Ship* ship);  // for the loader

// What a peer tells.
void shipBeginCloaking(Ship* ship);
void shipBeginDecloaking(Ship* ship);

void shipCloakImmediately(Ship* ship);
void shipDecloakImmediately(Ship* ship);

// Once a frame.
void shipUpdateCloakFade(Ship* ship);
void shipUpdateCloakTimers(Ship* ship);
