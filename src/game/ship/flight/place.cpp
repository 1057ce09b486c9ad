#include "game/ship/flight/place.h"

#include "base/notyet.h"
#include "game/ship/ship.h"

void shipSetLocation(Ship*, const Location&) { NOT_YET(); }

void shipSetLocationAndSend(Ship*, const Location&) { NOT_YET(); }

void shipPlaceAt(Ship*, float, float, float) { NOT_YET(); }

void shipPlaceAt(Ship*, const Vector&) { NOT_YET(); }

void shipCrossSystemEdge(Ship*) { NOT_YET(); }

bool shipsInSameSystem(const Ship* a, const Ship* b) { return a->location == b->location; }

bool objectInShipSystem(const Ship*, const WorldObject*) {
    NOT_YET();
    return {};
}

double shipGetMoveDistance(const Ship*) {
    NOT_YET();
    return {};
}

int shipGetLocationCoord(const Ship*, int, int) {
    NOT_YET();
    return {};
}

float shipGetAxisComponent(const Ship*, int, bool) {
    NOT_YET();
    return {};
}

void shipNoteWarpOut(Ship*) { NOT_YET(); }

void shipNoteWarpOutAI(Ship*) { NOT_YET(); }

Ship* shipGetLastWarpedShip() {
    NOT_YET();
    return {};
}

void shipsForgetWarpedShips() { NOT_YET(); }
