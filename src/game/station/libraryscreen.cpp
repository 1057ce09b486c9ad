#include "base/notyet.h"
#include "game/station/stations.h"

void stationLibrary(Ship*) { NOT_YET(); }
