#include "game/ai/motion/agentmotion.h"

#include "game/ai/agent/shipai.h"
#include "game/core/frametime.h"
#include "game/ship/record.h"

AgentMotion& shipAgentMotion(Ship* ship) { return *GetOrMakeShipAI(ship); }
const AgentMotion* shipFindAgentMotion(const Ship* ship) { return ship ? ship->ai.get() : nullptr; }

bool shipHasMode(const Ship* ship, AgentMode mode) {
    const AgentMotion* agent = shipFindAgentMotion(ship);
    return agent && agent->mode.has(mode);
}

bool CountDown(double& countdown, double dt) {
    if (countdown <= 0) return false;
    countdown = countdown > dt ? countdown - dt : 0;
    return countdown == 0;
}

double motionFrameTime() {
    const double dt = mainGetFrameTime();
    return dt > 0 ? dt : 1e-6;
}
