#include "game/world/galaxy/terrain.h"

#include "base/notyet.h"
#include "engine3d/light.h"

double bodyInsideFraction(const Ship*, const SystemBody&) {
    NOT_YET();
    return {};
}

void systemApplyEnvironment() { lightUpdateActive(); }

void spaceUpdateShipTerrain(Ship*) { NOT_YET(); }

double spaceGetTerrainEffect(const Ship*, std::string_view, TerrainKind) {
    NOT_YET();
    return {};
}

void spaceApplyWeaponFeedback(Resource*) { NOT_YET(); }

bool spaceCheckSystemFailure(Resource*, bool) {
    NOT_YET();
    return true;
}

float spaceGetShipRadius(const Ship*) {
    NOT_YET();
    return {};
}
