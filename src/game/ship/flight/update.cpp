#include "game/ship/flight/update.h"

#include "base/notyet.h"

void updateShip(Ship*) { NOT_YET(); }
