#include "game/frontend/debrief.h"

#include "base/state.h"

namespace {
ProgramState<Debrief> told;
}

Debrief& debrief() { return *told; }

void debriefSetTitle(std::string_view title) { told->title = title.substr(0, 255); }

void debriefAddBlock(std::string_view text, std::string_view voice) {
    told->blocks.push_back({std::string(text), voice.empty() ? "" : std::string(voice) + ".scd"});
}

void debriefSetName(int slot, std::string_view text) {
    if (size_t(slot) < told->names.size()) told->names[size_t(slot)] = text.substr(0, 63);
}

void objectivesAddBlock(std::string_view text, int state) {
    told->objectives.push_back({std::string(text), state});
}

void debriefClearBlocks() { told->blocks.clear(); }
void debriefClearNames() { told->names = Debrief().names; }
void objectivesClearBlocks() { told->objectives.clear(); }
