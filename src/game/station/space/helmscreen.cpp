#include "base/notyet.h"
#include "game/station/stations.h"

void stationHelm(Ship*) { NOT_YET(); }
