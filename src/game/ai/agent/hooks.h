// Where the ships' room calls the AI: each frame, when a ship goes, at start-up and at the end.
#pragma once

#include "game/names.h"

// True when the agent has run. A player's ship whose AI is off gets its gunner back.
bool shipAITick(Ship* ship);
// An agent that is at work leaves its ship at once, and is freed when its tick is over.
bool shipDeleteAI(Ship* ship);
void aiShipDeleteCallback(Ship* ship);

// Against its name, it only registers that callback and starts the AI's random numbers.
void aiDeleteAllShipAIs();
void aiPeriodicMemorySave();  // once a frame
void aiShutdown();
