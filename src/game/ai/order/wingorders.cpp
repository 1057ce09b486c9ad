#include "game/ai/order/wingorders.h"

#include "base/notyet.h"

void shipOrderWingmanRemainInFormation(Ship*) { NOT_YET(); }
