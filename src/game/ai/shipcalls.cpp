#include "game/ai/shipcalls.h"

#include "base/notyet.h"

bool shipAITick(Ship*) {
    NOT_YET();
    return {};
}

void aiPeriodicMemorySave() { NOT_YET(); }

int IssueAICommand(Ship*, std::string_view, WorldObject*) {
    NOT_YET();
    return {};
}

void shipOrderFlyInDirection(Ship*, const Vector&, float) { NOT_YET(); }

void shipOrderProbeFollowShip(Ship*, Ship*, double) { NOT_YET(); }

bool shipCanSee(Ship*, Ship*) {
    NOT_YET();
    return true;
}

bool shipAIIsEnemy(Ship*, Ship*) {
    NOT_YET();
    return {};
}

Ship* shipFindNearestEnemy(Ship*) {
    NOT_YET();
    return {};
}

std::string GetShipCurrentPlanName(Ship*) {
    NOT_YET();
    return {};
}

std::string shipOrientationToText(const Ship*) {
    NOT_YET();
    return {};
}
