#include "base/notyet.h"
#include "game/station/stations.h"

void stationDamageControl(Ship*) { NOT_YET(); }
