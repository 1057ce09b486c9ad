#include "base/notyet.h"
#include "game/station/stations.h"

void stationWeapons(Ship*) { NOT_YET(); }
