#include "game/world/belts.h"

#include "base/notyet.h"

bool beltCreateForBody(Object3D*, const BeltShape&, const Location&) {
    NOT_YET();
    return {};
}

void beltForgetBody(const Object3D*) { NOT_YET(); }

void beltFreeAll() { NOT_YET(); }

void beltUpdateAll() { NOT_YET(); }

void beltDrawParticles() { NOT_YET(); }
