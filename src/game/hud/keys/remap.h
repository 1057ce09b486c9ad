// The list of bound key functions with their keys' names, and moving a function to another key.
//
// Both work on a screen's own copy of the lists; keyStackSetLists puts that in force.
#pragma once

#include "game/hud/keys/keys.h"

std::string keyAsciiName(int code);  // "???" for a key without a name
std::string keyDirectName(int scan);

struct KeyBindingEntry {
    std::string function, key;
    KeyListKind list;  // in which the function is bound
    int code, row;
};
std::vector<KeyBindingEntry> keyDumpLists(const KeyLists& lists);  // sorted by the groups

struct ChosenKey {
    int code, scan;  // -1 for a key that has none
    bool shift = false;
};
// What was on that key takes the function's old one. Shift chooses between the two lists of held
// keys. False, and nothing changes, when the function or the key is not in that list.
bool keyRemapFunction(ChosenKey key, int row, KeyListKind list, KeyLists& lists);
