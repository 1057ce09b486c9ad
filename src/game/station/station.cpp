#include "game/station/station.h"

#include "base/notyet.h"

bool stationIsActive(const Ship*) {
    NOT_YET();
    return false;
}

int stationRequestExit() {
    NOT_YET();
    return 1;
}

void stationSwitch(Ship*, Station) { NOT_YET(); }
