#include "game/ai/order/creworders.h"

#include "base/notyet.h"

bool shipOrderGunnerFireAtAnyEnemy(Ship*) {
    NOT_YET();
    return {};
}

bool shipOrderGunnerFireOnTargetOnly(Ship*) {
    NOT_YET();
    return {};
}

bool shipOrderGunnerCeaseFire(Ship*) {
    NOT_YET();
    return {};
}

bool shipOrderHelmsmanEvasiveManeuvers(Ship*) {
    NOT_YET();
    return {};
}

bool shipOrderHelmsmanFollowTarget(Ship*) {
    NOT_YET();
    return {};
}

bool shipOrderHelmsmanOrbitTarget(Ship*) {
    NOT_YET();
    return {};
}
