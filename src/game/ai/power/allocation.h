// How the AI shares out a ship's power: for each situation, an order of grants (grants.h).
//
// What isn't granted keeps its request as far as there is power left. The other ship, which may be
// null or gone, is the one that the situation is about.
#pragma once

#include "game/ai/motion/agentmotion.h"

enum class ShieldOrder { up, down };
// Sets all priorities, those of repairs too, and notes the mode in the ship's agent.
void powerAllocate(Ship* ship, Ship* other, PowerMode mode, ShieldOrder shields = ShieldOrder::up);

// The grants that come before the drive gets the rest, without any effect on the ship.
struct PowerPreview {
    double left = 0;     // of the budget
    double impulse = 0;  // meant for the impulse drive
};
PowerPreview powerPreview(Ship* ship, Ship* other, PowerMode mode, double budget);
