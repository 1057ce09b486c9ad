#include "game/world/galaxy.h"

#include "base/notyet.h"

void galaxyInstall() { NOT_YET(); }

void galaxyFree() { NOT_YET(); }

void mapSetRotation(int, int) { NOT_YET(); }
