// Processes that note in the agent's mode word what kind of plan it follows. A plan builds one
// beside its manoeuvres; it replaces the former note and succeeds at once.
#pragma once

#include "game/ai/core/process.h"

#include <string_view>

ProcessPtr SetAttackingFlagProcess();
ProcessPtr SetFleeingFlagProcess();
ProcessPtr SetFakingFlagProcess();
ProcessPtr SetLoiteringFlagProcess();
ProcessPtr SetFightingTractoringFlagProcess();
ProcessPtr SetFacingAndShootingFlagProcess();
ProcessPtr SetEscortingFlagProcess();
ProcessPtr SetLeavingTerrainToWarpFlagProcess();
ProcessPtr SetRetrievingFightersFlagProcess();
ProcessPtr SetSearchingForCloakedShipFlagProcess();

ProcessPtr RTurnAIOn();                          // and lets it fly the ship
ProcessPtr PrintProcess(std::string_view text);  // a debug line in each frame; it never ends
