#include "game/ship/load/shieldmesh.h"

#include "base/notyet.h"

std::shared_ptr<ShieldMesh> shieldLoadMesh(std::string_view, float, float, float) {
    NOT_YET();
    return {};
}

bool shieldReadTables(ShieldMesh&, std::span<const uint8_t>, int) {
    NOT_YET();
    return {};
}

void shipBindShieldSurfaces(Ship*) { NOT_YET(); }

Resource* shipShieldFacingAt(const Ship*, int) {
    NOT_YET();
    return {};
}

void shieldSetPosition(ShieldMesh*, const Vector&) { NOT_YET(); }

void shieldSetOrientation(ShieldMesh*, const Matrix&) { NOT_YET(); }

void shieldShowHit(Ship*, ShieldMesh*, int, int, float) { NOT_YET(); }

void shieldShowHitLocal(Ship*, ShieldMesh*, int, int, float) { NOT_YET(); }

void shieldUpdateHits(ShieldMesh*) { NOT_YET(); }

void shieldDraw(ShieldMesh*) { NOT_YET(); }

void shieldInstallHooks(Ship*) { NOT_YET(); }
