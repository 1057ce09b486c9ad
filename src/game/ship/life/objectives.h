// The objectives that a mission gives a ship, by name in any letter case.
//
// Every operation gives false when there is no such ship or objective.
#pragma once

#include "game/names.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct Objective {
    std::string name, text;
    std::string displayText;  // cut to the width of the head-up display
    int16_t state = 0, visible = 0, level = 1;
};

struct ObjectiveList {
    std::vector<Objective> items;
    bool dirty = true;  // whoever shows the list resets it
};

// One that is there already begins anew.
bool shipObjectiveAdd(Ship* ship, std::string_view name, std::string_view text, int visible);
bool shipObjectiveDelete(Ship* ship, std::string_view name);
bool shipObjectiveSetState(Ship* ship, std::string_view name, int state);
bool shipObjectiveSetLevel(Ship* ship, std::string_view name, int level);
bool shipObjectiveSetVisible(Ship* ship, std::string_view name, int visible);
bool shipObjectivesClear(Ship* ship);
