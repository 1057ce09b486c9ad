// How the player's targets are picked: the nearest ship, or the next one round.
//
// Only what is in the present star system, is seen by the player's sensors and fits his targeting
// mode is picked. Where there is nothing, the target is cleared.
#pragma once

#include "game/names.h"

void shipAutoTarget(Ship* ship);  // nothing but for the player's ship
// Without automatic selection both lock what they find.
void shipTargetNext(Ship* ship);
void shipTargetPrev(Ship* ship);
void shipTargetNextObject(Ship* ship);  // backward through ships and world objects

// Once a frame: drops a target that the sensors have lost, brings a locked one back, and with
// automatic selection replaces one that has not been locked within 4 seconds.
void shipUpdateTarget(Ship* ship);
