// How a plan joins a manoeuvre to its helm (helm.h): the cells between them, and what it avoids.
#pragma once

#include "game/ai/core/process.h"

// The cells that a manoeuvre shares with its helm. They begin with the ship's present course, since
// a manoeuvre need not write them at once.
struct HelmCells {
    static constexpr int avoidAll = 3;
    explicit HelmCells(const Ship* ship, int steerFlags = avoidAll);

    VectorCell point, up, heading;
    IntCell flags;
};

// Shots aren't dodged where that would spoil an attack on the target.
ProcessPtr AdjustCollisionAvoidanceFlags(ShipCell target, IntCell flags);
ProcessPtr SetFullCollisionAvoidanceFlags(IntCell flags);

ProcessPtr helmFor(const HelmCells& cells, ShipCell reference = {});  // RUpdateShipCoords
ProcessPtr helmNear(const HelmCells& cells, ShipCell target);         // with adjusted flags
