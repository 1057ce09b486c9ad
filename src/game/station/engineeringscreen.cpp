#include "base/notyet.h"
#include "game/station/stations.h"

void stationEngineering(Ship*) { NOT_YET(); }
