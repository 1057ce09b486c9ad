// All ships, frame by frame.
#pragma once

// Updates every ship with its AI, deletes the retired ones, adds up the ships' jamming, moves warp
// flashes and tractor links on, and starts the next message of a ship's system.
void shipsUpdateAll();
void shipsSetPaused(int pause);  // their timers and their sounds
