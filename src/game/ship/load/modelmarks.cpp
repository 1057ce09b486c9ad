#include "game/ship/load/modelmarks.h"

#include "base/notyet.h"

void shipScanLaunchPoints(Ship*, Object3D*) { NOT_YET(); }

void shipSetupEmitters(Ship*, Object3D*, Ship*) { NOT_YET(); }

bool shipHasDecalSurfaces(const Ship*) {
    NOT_YET();
    return {};
}

void shipApplyNameDecals(Ship*) { NOT_YET(); }
