#include "base/notyet.h"
#include "game/station/stations.h"

void stationSecurity(Ship*) { NOT_YET(); }
