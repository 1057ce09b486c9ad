#include "game/frontend/debrief.h"

#include "base/state.h"

namespace {
ProgramState<Debrief> told;
}

Debrief& debrief() { return *told; }

void debriefClearBlocks() { told->blocks.clear(); }
void debriefClearNames() { told->names = Debrief().names; }
void objectivesClearBlocks() { told->objectives.clear(); }
