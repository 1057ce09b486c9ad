// Processes that tell a plan what its ship perceives.
#pragma once

#include "game/ai/core/process.h"

ProcessPtr IfSeesThenSucceedElseFail(ShipCell other);  // at once
// The range is from centre to centre.
ProcessPtr SucceedWhenWeCanSeeEnemyAndHeIsWithinRange(ShipCell enemy, NumberCell range);

// --- These never end, and write nothing while the other ship is gone
ProcessPtr GetShipPosition(ShipCell other, VectorCell point);  // where it is believed to be
// The ship's own distance from the centre, kept between the bounds.
ProcessPtr AdjustLoiterRadius(VectorCell centre, NumberCell least, NumberCell most,
                              NumberCell radius);
