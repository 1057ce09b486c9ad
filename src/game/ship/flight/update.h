// One frame of one ship: its systems, crew, AI, target, cloak, explosion, animation and history.
//
// The steps have a fixed order and use two clocks. Systems go by the mission time since the ship's
// last full update, so a ship that has skipped frames catches up; what is seen goes by the frame's
// step. A ship that another machine owns runs only the steps that all machines share.
#pragma once

#include "game/names.h"

void updateShip(Ship* ship);  // only the list update calls it
