#include "game/station/station.h"

#include "base/notyet.h"

void stationSwitch(Ship*, Station) { NOT_YET(); }
