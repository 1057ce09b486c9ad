#include "game/weapon/effects/pointmgr.h"

#include "base/notyet.h"

void pointmgrAddPoint(const NewGlowPoint&) { NOT_YET(); }

void pointmgrAddEmitter(const NewPlasmaEmitter&) { NOT_YET(); }

void pointmgrShowEmitters(const Object3D*, bool) { NOT_YET(); }

void pointmgrDetachObject(Object3D*) { NOT_YET(); }

void pointmgrInit() { NOT_YET(); }

void pointmgrUpdate() { NOT_YET(); }

void pointmgrDrawAll() { NOT_YET(); }

void pointmgrFreeAll() { NOT_YET(); }

size_t pointmgrCount() {
    NOT_YET();
    return {};
}

bool pointmgrGetParticleMode() {
    NOT_YET();
    return {};
}

void pointmgrSetParticleMode(bool) { NOT_YET(); }
