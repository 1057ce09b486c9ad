#include "game/weapon/effects/warpdrive.h"

#include "base/notyet.h"

double warpFactorToSpeed(double) {
    NOT_YET();
    return {};
}

float warpFactorForDistance(double, double) {
    NOT_YET();
    return {};
}

Vector locationCombine(const Location&) {
    NOT_YET();
    return {};
}

Location locationSplit(const Vector&) {
    NOT_YET();
    return {};
}

void shipSetWarpDestination(Ship*, const Location*, int) { NOT_YET(); }

void shipSetWarpDestinationAt(Ship*, const Vector&) { NOT_YET(); }

double shipWarpPowerFor(const Ship*, float) {
    NOT_YET();
    return {};
}

Resource* shipSetWarpSpeed(Ship*, float) {
    NOT_YET();
    return {};
}

float shipMaxWarpFactor(const Ship*) {
    NOT_YET();
    return {};
}

bool shipWarpTo(Ship*, Ship*) {
    NOT_YET();
    return {};
}

void warpToTarget() { NOT_YET(); }

void warpToShipNetwork(Ship*, Ship*) { NOT_YET(); }

void warpToShipRequest(Ship*, Ship*) { NOT_YET(); }

void warpFromNetwork(int, Ship*) { NOT_YET(); }
