#include "game/ai/agent/shipai.h"

#include "base/notyet.h"
#include "game/ai/motion/integrator.h"
#include "game/ai/motion/path.h"
#include "game/ship/ship.h"

RShipAI::RShipAI(Ship* own) {
    ship = own;
    predictStandstill(ship, path);
}

void RShipAI::UpdateHistory() { predictPath(ship, mode.has(AgentMode::warpMotion), path); }
void RShipAI::UpdateTargetAspectTimer() { NOT_YET(); }
void RShipAI::UpdateNetPrediction() {
    NOT_YET();
    if (shipIsLocal(ship)) shipUpdateMotion(ship);
}

RShipAI* GetShipAI(Ship* ship) {
    if (!ship->ai) {
        ship->ai = std::make_shared<RShipAI>(ship);
        ship->aiFlags.clear({AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
    }
    return ship->ai.get();
}
