#include "game/ai/plan/offplan.h"

#include "game/ai/agent/shipprocess.h"

ProcessPtr TurnShipAIOff() {
    return shipProcess("TurnShipAIOff", {}, {}, [](const ShipStep& step) {
        step.agent.suspendPlan();
        return Status::running;
    });
}

Plan AIOffPlan() {
    return shipPlan("AIOffPlan", [](RShipAI&) { return TurnShipAIOff(); });
}
