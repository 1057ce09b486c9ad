// The agent of a ship.
#pragma once

#include "game/ai/motion/agentmotion.h"

class RShipAI : public AgentMotion {
public:
    explicit RShipAI(Ship* own);

    void UpdateHistory();
    void UpdateTargetAspectTimer();
    void UpdateNetPrediction();
};

// Makes the agent when there is none, and then switches the ship's AI off.
RShipAI* GetShipAI(Ship* ship);
