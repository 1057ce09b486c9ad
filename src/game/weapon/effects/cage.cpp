#include "game/weapon/effects/cage.h"

#include "base/notyet.h"

void cageDraw(const Ship*, float) { NOT_YET(); }

void cageFree() { NOT_YET(); }
