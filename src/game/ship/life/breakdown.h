// How ships fail by themselves: breakdowns under stress, and the breach of the warp core.
#pragma once

#include "game/names.h"

// Adds an independent chance to that of this frame, and returns the one before.
float breakdownAddProbability(Ship* ship, float chance);
// Once a frame. Returns by how much the chance beat the roll, or 0.
float breakdownRoll(Ship* ship, float seconds);
void breakdownApply(Ship* ship);  // it tumbles, stops, and a healthy system suffers

// With a countdown the warp drive works until the blast. A ship breaches or ejects only once.
void shipStartCoreBreach(Ship* ship, bool countdown, float delaySeconds);
void shipShowCoreBreach(Ship* ship);  // of another machine's ship
void shipEjectWarpCore(Ship* ship, float fuseSeconds);
void shipRollCoreBreach(Ship* ship, float seconds);  // once a frame: a ruined drive may breach
