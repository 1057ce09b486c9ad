// The end of a plan that leaves the ship to itself.
#pragma once

#include "game/ai/core/process.h"

// Switches the AI off and tells the ship's script that the plan is done. It never ends.
ProcessPtr TurnShipAIOff();
Plan AIOffPlan();
