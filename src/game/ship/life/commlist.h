// Whom a ship can hail, and whom it is about to. The list belongs to its "Comm" system.
#pragma once

#include "base/ref.h"
#include "game/names.h"

#include <cstdint>
#include <vector>

struct CommEntry {  // one of the two, or none
    Ref<Ship> ship;
    Ref<WorldObject> object;
};

struct CommList {
    std::vector<CommEntry> entries;
    CommEntry selection;
    bool modified = false;  // whoever shows the list resets it
};

CommList* shipGetCommList(const Ship* ship);  // null before the first entry
void addCommEntry(Ship* ship, Ship* target);
void addCommEntry(Ship* ship, WorldObject* target);
// The selection goes with its entry.
void shipRemoveCommEntry(Ship* ship, const Ship* target);
void shipRemoveCommEntry(Ship* ship, const WorldObject* target);
void shipSetCommSelection(Ship* ship, const CommEntry& target);
uint32_t shipGetCommSelectionHandle(const Ship* ship);  // for scripts; 0: none
