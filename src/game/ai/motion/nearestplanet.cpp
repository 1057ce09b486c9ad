#include "game/ai/motion/nearestplanet.h"

#include "base/notyet.h"

NearestBody shipFindClosestNearbyPlanet(const Ship*, double) {
    NOT_YET();
    return {};
}
