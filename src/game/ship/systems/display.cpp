#include "game/ship/systems/display.h"

#include "base/notyet.h"

int resourceOutputPercent(const Resource*) {
    NOT_YET();
    return {};
}

bool resourceHasActiveChild(const Resource*) {
    NOT_YET();
    return {};
}

int resourcePowerLevelStep(const Resource*) {
    NOT_YET();
    return {};
}

int resourceDisplayIndex(const Resource*) {
    NOT_YET();
    return {};
}
