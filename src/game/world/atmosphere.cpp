#include "game/world/atmosphere.h"

#include "base/notyet.h"

void atmosphereCreate(Object3D*, const AtmosphereShape&, const Location&, float) { NOT_YET(); }

void atmosphereForgetBody(const Object3D*) { NOT_YET(); }

void atmosphereFree() { NOT_YET(); }

void atmosphereUpdate() { NOT_YET(); }

int atmosphereValueAt(const Vector&) {
    NOT_YET();
    return {};
}

int atmosphereFogValue(const Vector&, bool) {
    NOT_YET();
    return {};
}
