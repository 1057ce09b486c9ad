#include "game/ai/order/motionorders.h"

#include "base/notyet.h"

void shipOrderShipOrbitShip(Ship*, Ship*, double, double, double, double, double, double, double,
                            double) {
    NOT_YET();
}
