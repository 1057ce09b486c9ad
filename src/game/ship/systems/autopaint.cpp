#include "game/ship/systems/autopaint.h"

#include "base/notyet.h"

void shipAutoPaint(Ship*) { NOT_YET(); }

int shipAddPaintGroup(Ship*, std::span<const std::string>, uint32_t) {
    NOT_YET();
    return {};
}

bool resourceAddPaintPolygon(Resource*, Object3D*, int) {
    NOT_YET();
    return {};
}
