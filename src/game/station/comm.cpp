#include "base/notyet.h"
#include "game/station/stations.h"

void stationComm(Ship*) { NOT_YET(); }
