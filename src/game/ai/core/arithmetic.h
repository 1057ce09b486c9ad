// Processes that keep a number up to date for others. Only a division can end.
#pragma once

#include "game/ai/core/process.h"

Process MinOfProcess(NumberCell a, NumberCell b, NumberCell result);
Process MaxOfProcess(NumberCell a, NumberCell b, NumberCell result);
Process AddProcess(NumberCell a, NumberCell b, NumberCell result);
Process SubtractProcess(NumberCell a, NumberCell b, NumberCell result);
Process MultiplyProcess(NumberCell a, NumberCell b, NumberCell result);
// 0 / 0 is 1. Any other division by 0 gives 1e30, and fails.
Process DivideProcess(NumberCell a, NumberCell b, NumberCell result);
// The value, kept between two bounds that may come in either order.
Process BoxedValueOfProcess(NumberCell value, NumberCell bound, NumberCell otherBound,
                            NumberCell result);
