#include "game/ship/systems/power.h"

#include "base/notyet.h"

void resourceSetPowerRequest(Resource*, double) { NOT_YET(); }

void resourceSetPowerRequestLocked(Resource*, double) { NOT_YET(); }

void resourceSetPowerFraction(Resource*, double) { NOT_YET(); }

void resourceSetPowerFromOutputFraction(Resource*, double) { NOT_YET(); }

float resourceGetPowerRequest(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetPowerFraction(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetWantedPower(const Resource*) {
    NOT_YET();
    return {};
}

void resourceSetPriorities(Resource*, int) { NOT_YET(); }

void resourceSetPowerLowPriority(Resource*, int) { NOT_YET(); }

void resourceSetAbovePowerLowPriority(Resource*, int) { NOT_YET(); }

int resourceGetPowerLowPriority(const Resource*) {
    NOT_YET();
    return {};
}

int resourceGetAbovePowerLowPriority(const Resource*) {
    NOT_YET();
    return {};
}

void shipSetPriorityResource(Ship*, Resource*, bool) { NOT_YET(); }

void shipAllocatePower(Ship*) { NOT_YET(); }

void resourceApplyPower(Resource*) { NOT_YET(); }
