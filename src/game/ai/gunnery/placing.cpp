#include "game/ai/gunnery/placing.h"

#include "base/notyet.h"

DVector findUnoccupiedPointNear(const Ship*, const Location&, const DVector&, const DVector&) {
    NOT_YET();
    return {};
}

int shipMoveToUnoccupiedSpaceNear(Ship*, const DVector&) {
    NOT_YET();
    return {};
}

void shipJumpToPointAtDistance(Ship*, const DVector&, double) { NOT_YET(); }

const NearbyRock* shipNearestAsteroid(const Ship*) {
    NOT_YET();
    return {};
}

Ship* shipNearestTerrainObject(const Ship*) {
    NOT_YET();
    return {};
}

Ship* shipFindEnclosingTerrain(const Ship*) {
    NOT_YET();
    return {};
}
