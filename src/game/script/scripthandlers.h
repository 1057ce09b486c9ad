// The procedures that scripts have bound to what happens in the game, beside those of one ship.
// They outlive missions, and end with their program.
#pragma once

#include "game/script/procref.h"

struct ScriptHandlers {
    ProcRef verbalOrder;  // gets the order's digits as a text, and forbids it with 0
    ProcRef exitMission;  // the key that leaves the mission
};
ScriptHandlers& scriptHandlers();
