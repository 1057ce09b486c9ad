#include "game/ai/fight/orbitattack.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

OrbitAttackStep fastOrbitAttackSolve(RShipAI&, Ship*) {
    NOT_YET();
    return {};
}

Plan FastOrbitAttackPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("FastOrbitAttackPlan");
}
