#include "game/weapon/effects/phaser.h"

#include "base/notyet.h"

void phaserInit() { NOT_YET(); }

void phaserFreeAll() { NOT_YET(); }

const PhaserType* phaserFindType(std::string_view) {
    NOT_YET();
    return {};
}

std::unique_ptr<PhaserBeam> phaserCreate(WeaponMount*) {
    NOT_YET();
    return {};
}

PhaserBeam* phaserLink(std::unique_ptr<PhaserBeam>) {
    NOT_YET();
    return {};
}

void phaserFree(PhaserBeam*) { NOT_YET(); }

void phaserShipDeleted(Ship*) { NOT_YET(); }

PhaserBeam* phaserNext(const PhaserBeam*) {
    NOT_YET();
    return {};
}

void phaserForEach(const std::function<void(PhaserBeam&)>&) { NOT_YET(); }

void phaserUpdateAll() { NOT_YET(); }

void phaserDrawAll() { NOT_YET(); }

RayResult phaserHitShip(Ship*, PhaserBeam*, const Vector&, float, Object3D*) {
    NOT_YET();
    return {};
}
