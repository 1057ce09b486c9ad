#include "game/ship/flight/shipupdate.h"

#include "base/notyet.h"

void shipsUpdateAll() { NOT_YET(); }

void shipsSetPaused(int) { NOT_YET(); }

float shipsGetGameSpeed() {
    NOT_YET();
    return {};
}

void shipsSetGameSpeed(float) { NOT_YET(); }

void shipsSetCameraFollow(Ship*, const Vector&) { NOT_YET(); }

void shipsClearCameraFollow() { NOT_YET(); }
