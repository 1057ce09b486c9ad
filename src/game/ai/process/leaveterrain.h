// The shortest way out of a planet's belt or gas shell.
#pragma once

#include "game/ai/core/process.h"

struct SystemBody;

// Out of a belt along its axis, on the side where the ship is; out of a shell away from its centre.
// It never ends.
ProcessPtr LeaveTerrainProcess(const SystemBody* terrain, VectorCell point, VectorCell up,
                               VectorCell heading);
