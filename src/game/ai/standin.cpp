// Bodies that let the game run until the AI is there.
#include "game/ai/aiservices.h"

void UpdateSquadronAIs() {}
void statBatUpdateAll() {}
