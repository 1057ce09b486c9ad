#include "game/world/spaceview.h"

#include "base/notyet.h"

int spaceGetBackdropMode() {
    NOT_YET();
    return {};
}

void spaceSetBackdropMode(int) { NOT_YET(); }

void spaceSetDustState(DustState) { NOT_YET(); }

void spaceDustAllocate(int) { NOT_YET(); }

void spaceDustFree() { NOT_YET(); }

void systemUpdateFrame(Ship*) { NOT_YET(); }

int rangeClassFromDistanceSq(double) {
    NOT_YET();
    return {};
}
