#include "game/ship/systems/mounts.h"

#include "base/notyet.h"

Resource* shipGetPrimaryMountSystem(const Ship*, int) {
    NOT_YET();
    return {};
}

Resource* shipGetSecondaryMountSystem(const Ship*, int) {
    NOT_YET();
    return {};
}

Resource* shipGetSpecialMountSystem(const Ship*, int) {
    NOT_YET();
    return {};
}

void shipFirePrimaryMountAhead(Ship*, int) { NOT_YET(); }

void shipFireSecondaryMountAhead(Ship*, int) { NOT_YET(); }

void shipFireSecondaryMountAt(Ship*, int, const DVector&, int) { NOT_YET(); }

void shipFireGroupAt(Ship*, int, const DVector&, const DVector&) { NOT_YET(); }
