// How the AI would share out a ship's power in one of its modes, without doing so.
#pragma once

#include "game/ai/motion/agentmotion.h"

struct PowerPreview {
    double left = 0;     // of the budget
    double impulse = 0;  // given to the impulse drive
};
PowerPreview powerPreview(Ship* ship, Ship* other, PowerMode mode, double budget);
