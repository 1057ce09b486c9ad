#include "game/ship/show/draw.h"

#include "base/notyet.h"

ShipDrawSwitches& shipDrawSwitches() {
    NOT_YET();
    static ShipDrawSwitches nothing{};
    return nothing;
}

bool shipDraw(Ship*) {
    NOT_YET();
    return {};
}

void shipDrawResourceMarkers(std::span<const std::unique_ptr<Resource>>, const Ship*) { NOT_YET(); }

void shipDrawPointMarker(const Object3D*, const Vector&, const Object3D*, const Vector&, float) {
    NOT_YET();
}
