#include "game/ship/show/effects.h"

#include "base/notyet.h"

bool effectAttachToObject(const EffectStart&) {
    NOT_YET();
    return {};
}

bool doExplosion(const Vector&, const Location&, int) {
    NOT_YET();
    return {};
}

void effectsUpdate() { NOT_YET(); }

void effectsDraw() { NOT_YET(); }

void effectsDetachObject(Object3D*) { NOT_YET(); }

void effectsFreeAll() { NOT_YET(); }
