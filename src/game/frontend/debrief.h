// What a mission's script has to say after it: the texts, figures and objectives of the debriefing.
#pragma once

#include <array>
#include <string>
#include <vector>

struct DebriefBlock {
    std::string text, voice;
};
struct ObjectiveBlock {
    std::string text;
    int state = 0;
};

// It outlives the mission.
struct Debrief {
    Debrief() { names.fill("<Undefined>"); }

    std::vector<DebriefBlock> blocks;
    std::array<std::string, 7> names;  // the figures of the statistics, as texts
    std::vector<ObjectiveBlock> objectives;
};
Debrief& debrief();

void debriefClearBlocks();
void debriefClearNames();
void objectivesClearBlocks();
