#include "base/notyet.h"
#include "game/station/stations.h"

void stationScience(Ship*) { NOT_YET(); }
