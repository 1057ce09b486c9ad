// How a ship ends: a chain of blasts, then either one last explosion or a hulk that drifts, bursts
// area by area and most often explodes in the end.
//
// Scripts run when a ship dies. The last explosion retires it, and the list update deletes it. In
// a network game all machines draw the same numbers from the ship's explosionSeed.
#pragma once

#include "game/names.h"

constexpr float shipBlastReach = 20.2703f;  // for each unit of explosionEnergy

// After a call that may have run scripts: the ship is neither deleted nor retired.
bool shipIsInPlay(const Ship* ship);

// Starts the 1.5 seconds of blasts, after which the ship dies.
void shipStartExplosion(Ship* ship);
void shipStartExplosionLocal(Ship* ship);  // the peers are not told
// Draws its seed, which a network game's peers get: for the blasts, or for the last explosion.
void shipAnnounceDeath(Ship* ship, bool final);
// One frame of them. False when the rest of the ship's update has to be left out.
bool shipUpdateExplosion(Ship* ship);

// The chance is that it explodes at once. Below 0 it leaves a hulk that never does.
void shipDie(Ship* ship, float explosionChance);
void shipDoFinalExplosion(Ship* ship);
Ship* shipGetKiller(const Ship* ship);  // of a hulk

enum class DeathState { none, shipDied, crewDied };   // scripts see the numbers
void shipOnPlayerDied(Ship* ship, DeathState state);  // the player goes on in the camera ship
DeathState shipsGetPlayerDeathState();
void shipsSetPlayerDeathState(DeathState state);

// Parts of the model break off; with explode, they burst from the system's debris emitter.
void resourceDestroy(Resource* resource, bool explode);
