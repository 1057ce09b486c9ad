#include "game/ai/motion/shipgeometry.h"

#include "base/notyet.h"

DVector shipPosition(const Ship*) {
    NOT_YET();
    return {};
}

void shipStorePosition(Ship*, const DVector&) { NOT_YET(); }

DMatrix shipOrientation(const Ship*) {
    NOT_YET();
    return {};
}

DVector shipAxisX(const Ship*) {
    NOT_YET();
    return {};
}

DVector shipAxisY(const Ship*) {
    NOT_YET();
    return {};
}

DVector shipAxisZ(const Ship*) {
    NOT_YET();
    return {};
}

DVector shipVelocityInShipFrame(const Ship*) {
    NOT_YET();
    return {};
}

DVector shipWorldVelocity(const Ship*) {
    NOT_YET();
    return {};
}

double shipDistance(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

double shipGapDistance(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

DVector shipVectorTo(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

DirectionAndDistance shipVectorAndDistanceTo(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

DirectionAndDistance shipUnitVectorTo(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

Closing shipClosingSpeed(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

double shipTimeToContact(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

bool shipsInSamePlace(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

bool locationsEqual(const Location&, const Location&) {
    NOT_YET();
    return {};
}

void shipPlaceWithOrientation(Ship*, const DVector&, const DMatrix&) { NOT_YET(); }

void shipSetOrientationFromAngles(Ship*, double, double, double) { NOT_YET(); }

DVector shipUpVectorForTurn(const Ship*, const DVector&) {
    NOT_YET();
    return {};
}
