// A ship in the reach of its target's weapons opens the distance, and goes on shooting.
#pragma once

#include "game/ai/core/process.h"

#include <string_view>

struct PlanKit;

// Never ends. The angle is that of its way out to the line from the target.
ProcessPtr FlyAwayFromTargetShipProcess(ShipCell target, NumberCell angle, VectorCell point,
                                        VectorCell up, VectorCell heading);
// A learning leaf of 10 to 20 seconds.
Plan FlyAwayFromTargetShipPlan(std::string_view name, Ship* target, double angle);

// Flies the manoeuvre for those seconds, avoiding all, and shoots.
ProcessPtr withdrawalTree(const PlanKit& kit, ProcessPtr manoeuvre);
