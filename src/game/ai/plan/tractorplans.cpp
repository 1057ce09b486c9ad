#include "game/ai/plan/tractorplans.h"

#include "base/notyet.h"
#include "game/ai/agent/shipai.h"
#include "game/ship/ship.h"

Plan TractorPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorPlan");
}

Plan TractorAndGoToPointPlan(Ship*, DVector) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorAndGoToPointPlan");
}

Plan TractorAndPummelPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorAndPummelPlan");
}

Plan WebShipPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("WebShipPlan");
}

Plan TractorFightPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorFightPlan");
}

Plan TractorFightPlan2(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorFightPlan2");
}

Plan TractorAndPummelSubPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorAndPummelSubPlan");
}

Plan TractorAndPummelSubPlanB(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorAndPummelSubPlanB");
}

Plan WebCannonAndPummelPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("WebCannonAndPummelPlan");
}

Plan TractorChooseTargetPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("TractorChooseTargetPlan");
}

Verdict AttackedByEnemyVetoMandate(const RShipAI& agent) {
    return agent.IsEnemy(agent.ship->tractorHolder.get()) ? Verdict::mandate : Verdict::veto;
}
