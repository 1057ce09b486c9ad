// All ships, frame by frame.
#pragma once

#include "game/names.h"

struct Vector;

// Updates every ship with its AI, deletes the retired ones, adds up the ships' jamming, moves warp
// flashes and tractor links on, and starts the next message of a ship's system.
void shipsUpdateAll();
void shipsSetPaused(int pause);  // their timers and their sounds

// The player's option, unless a script has set another speed for its mission.
double shipsGetGameSpeed();
void shipsSetGameSpeed(double speed);

// The camera ship keeps a place in another ship's frame and looks at it.
void shipsSetCameraFollow(Ship* ship, const Vector& offset);
void shipsClearCameraFollow();
Ship* shipsGetCameraFollow();
