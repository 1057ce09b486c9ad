#include "game/ai/gunnery/standoff.h"

#include "base/notyet.h"

double shipTurnStandoffDistance(const Ship*, const Ship*, double) {
    NOT_YET();
    return {};
}

void shipAIConsiderEmergencyTurn(RShipAI*, Ship*) { NOT_YET(); }

bool turningWarDetect(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}
