#include "game/ship/systems/sensors.h"

#include "base/notyet.h"

void shipUpdateSensorDropout(Ship*) { NOT_YET(); }

void scannerInstallHooks(Ship*) { NOT_YET(); }

void commInstallHooks(Ship*) { NOT_YET(); }

int shipScanModeUp(Ship*) {
    NOT_YET();
    return {};
}

int shipScanModeDown(Ship*) {
    NOT_YET();
    return {};
}

int scanCaption(int) {
    NOT_YET();
    return {};
}
