#include "game/ai/motion/queries.h"

#include "base/notyet.h"

bool shipIsGoneOrHulked(const Ship*) {
    NOT_YET();
    return {};
}

bool shipIsAIFlown(const Ship*) {
    NOT_YET();
    return {};
}

bool shipIsDriven(const Ship*) {
    NOT_YET();
    return {};
}

bool shipIsControlledAndFree(const Ship*) {
    NOT_YET();
    return {};
}

bool shipHasFailingVitalSystem(const Ship*) {
    NOT_YET();
    return {};
}

bool shipHasStopped(const Ship*) {
    NOT_YET();
    return {};
}

bool shipOutweighs(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

double shipMass(const Ship*) {
    NOT_YET();
    return {};
}

bool ShipResourceIndices(const Ship*, const Resource*, std::span<int>, int&) {
    NOT_YET();
    return {};
}

int shipShieldIndex(const Ship*, const Resource*) {
    NOT_YET();
    return {};
}

void shipSetAIFlags(Ship*, Flags<AiFlag>) { NOT_YET(); }

Flags<AiFlag> shipClearAIFlags(Ship*, Flags<AiFlag>) {
    NOT_YET();
    return {};
}

void shipAIPrintActivePlan(Ship*) { NOT_YET(); }

void shipUpdateNetPrediction(Ship*) { NOT_YET(); }

void shipNetForcePositionUpdate(Ship*) { NOT_YET(); }

void shipAISetTerrainValue(Ship*, double) { NOT_YET(); }

double shipAIGetTerrainValue(const Ship*) {
    NOT_YET();
    return {};
}
