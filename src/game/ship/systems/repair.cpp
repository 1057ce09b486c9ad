#include "game/ship/systems/repair.h"

#include "base/notyet.h"

float resourceSumRepairPriority(const ResourceList&) {
    NOT_YET();
    return {};
}

void resourceRepairSubtree(Resource*, double, double, double) { NOT_YET(); }

void resourceRepairList(const ResourceList&, double, double, double) { NOT_YET(); }

bool resourceRepair(Resource*, float) {
    NOT_YET();
    return {};
}

bool resourceHasLiveAncestor(const Resource*) {
    NOT_YET();
    return {};
}

bool repairDefault(Resource*) {
    NOT_YET();
    return {};
}

bool repairLife(Resource*) {
    NOT_YET();
    return {};
}

bool repairShields(Resource*) {
    NOT_YET();
    return {};
}
