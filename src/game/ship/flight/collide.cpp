#include "game/ship/flight/collide.h"

#include "base/notyet.h"

void shipsCollideAll() { NOT_YET(); }

bool shipCollideShips(Ship*, Ship*) {
    NOT_YET();
    return {};
}

void shipCollideWithObject(Ship*, WorldObject*) { NOT_YET(); }

bool shipsTouch(const CollisionBody&, const CollisionBody&) {
    NOT_YET();
    return {};
}

bool shipCheckProximity(Ship*, Ship*) {
    NOT_YET();
    return {};
}

Ship* shipGetProximityShip() {
    NOT_YET();
    return {};
}

void shipsUpdateCollisionAlarm(Ship*) { NOT_YET(); }

void shipsStopCollisionAlarm(Ship*) { NOT_YET(); }

void shipReleaseTractorLinks(Ship*) { NOT_YET(); }

void shipTerrainDamage(Ship*, float) { NOT_YET(); }

float shipGetSurfaceDistance(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

void shipDamageHull(Ship*, float) { NOT_YET(); }

void shipPlayNetSound(Ship*, int) { NOT_YET(); }
