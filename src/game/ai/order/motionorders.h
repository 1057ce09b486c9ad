// Orders to move.
#pragma once

#include "game/names.h"

void shipOrderShipOrbitShip(Ship* ship, Ship* target, double majorAngle, double minorAngle,
                            double major, double minor, double startAngle, double period,
                            double spinAngle, double spinPeriod);
