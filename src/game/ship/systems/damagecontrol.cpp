#include "game/ship/systems/damagecontrol.h"

#include "base/notyet.h"

std::vector<Resource*> damageRepairSections(const Ship*) {
    NOT_YET();
    return {};
}

void damageInitRepairSections(Ship*) { NOT_YET(); }

double damageBaseRepairFactor(const Ship*) {
    NOT_YET();
    return {};
}

std::string damageLevelText(float) {
    NOT_YET();
    return {};
}

DamageColor damageLevelColor(float) {
    NOT_YET();
    return {};
}

float damageAverageChildren(const Resource*) {
    NOT_YET();
    return {};
}

SplitClock damageSplitClock(double) {
    NOT_YET();
    return {};
}
