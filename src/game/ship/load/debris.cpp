#include "game/ship/load/debris.h"

#include "base/notyet.h"

std::shared_ptr<DebrisSet> debrisFindOrLoadBox(std::string_view) {
    NOT_YET();
    return {};
}

void debrisPickPolygons(const Vector&, const Vector&, const Resource*, const Object3D*) {
    NOT_YET();
}

void debrisSpawn(int, float, float, float, float, Ship*) { NOT_YET(); }
