#include "game/ai/gunnery/targetvalue.h"

#include "base/notyet.h"

void shipInitResourceTargetValues(Ship*) { NOT_YET(); }

double resourceTargetValue(const Resource*) {
    NOT_YET();
    return {};
}

double resourceChildrenTargetValue(const Resource*) {
    NOT_YET();
    return {};
}

double shipTimeToDestroy(const Ship*, int, const Ship*, int) {
    NOT_YET();
    return {};
}

bool shipAIOutgunnedBy(RShipAI*, Ship*) {
    NOT_YET();
    return {};
}
