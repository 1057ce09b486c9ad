// What a mission's script has to say after it: the texts, figures and objectives of the debriefing.
#pragma once

#include <array>
#include <string>
#include <string_view>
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

    std::string title = "Mission 0 - Mission name";
    std::vector<DebriefBlock> blocks;
    std::array<std::string, 7> names;  // the figures of the statistics, as texts
    std::vector<ObjectiveBlock> objectives;
};
Debrief& debrief();

void debriefSetTitle(std::string_view title);
void debriefAddBlock(std::string_view text, std::string_view voice);  // the voice may be empty
void debriefSetName(int slot, std::string_view text);
void objectivesAddBlock(std::string_view text, int state);

void debriefClearBlocks();
void debriefClearNames();
void objectivesClearBlocks();
