// Where the ships' room calls the AI: each frame, when a ship goes, at start-up and at the end.
#pragma once

#include "game/names.h"

// True when the agent has run. A player's ship whose AI is off gets its gunner back.
bool shipAITick(Ship* ship);
// An agent that is at work leaves its ship at once, and is freed when its tick is over.
bool shipDeleteAI(Ship* ship);
void aiShipDeleteCallback(Ship* ship);

void aiInit();  // registers that callback and starts the AI's random numbers
inline constexpr auto& aiDeleteAllShipAIs = aiInit;  // old name
void aiPeriodicMemorySave();                         // once a frame
void aiShutdown();
