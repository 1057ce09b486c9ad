// Processes that keep a number up to date for others. Only a division can end. No plan uses them at
// present.
#pragma once

#include "game/ai/core/process.h"

ProcessPtr MinOfProcess(NumberCell a, NumberCell b, NumberCell result);
ProcessPtr MaxOfProcess(NumberCell a, NumberCell b, NumberCell result);
ProcessPtr AddProcess(NumberCell a, NumberCell b, NumberCell result);
ProcessPtr SubtractProcess(NumberCell a, NumberCell b, NumberCell result);
ProcessPtr MultiplyProcess(NumberCell a, NumberCell b, NumberCell result);
// 0 / 0 is 1. Any other division by 0 gives 1e30, and fails.
ProcessPtr DivideProcess(NumberCell a, NumberCell b, NumberCell result);
// The value, kept between two bounds that may come in either order.
ProcessPtr BoxedValueOfProcess(NumberCell value, NumberCell bound, NumberCell otherBound,
                               NumberCell result);
