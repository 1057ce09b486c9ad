// The controller maps: what the options screen offers to put on a button, and 83 buttons.
//
// Three map files list labels and functions with their places on that screen; all their lines are
// counted through as records. An assignment file (".kmf") ties records to buttons.
#pragma once

#include <span>
#include <string>
#include <string_view>

struct KeyFuncRecord {
    std::string name;
    int x = 0, y = 0, width = 0, height = 0;
    int button = -1;
    bool held = false;               // it acts as long as its button is down
    bool repeats = false;            // it goes on by small steps
    void (*handler)(int) = nullptr;  // none for a label
    int argument = -1;               // a row of the functions' table, or an order's code
};

struct ButtonSlot {
    std::string_view name;
    int code;       // of the typed key; 0 for a key without one
    int scan;       // its place, for held functions
    int alone = 0;  // what the key types without Shift, where `code` needs it
};
std::span<const ButtonSlot> keyfuncButtons();
std::string keyfuncButtonName(int button);         // as it stands on the player's keyboard
const KeyFuncRecord* keyfuncAssigned(int button);  // or null
bool keyfuncUsesKey(int scan);                     // some function is on this key

void keyfuncLoadAll();
void keyfuncParse(std::string_view text, std::string_view fileName);  // appends its records
std::span<KeyFuncRecord> keyfuncRecords();
std::span<KeyFuncRecord> keyfuncSelectFile(std::string_view fileName);  // those of one map
std::span<KeyFuncRecord> keyfuncSelected();  // the same again; at first of the first map

// A record has one button at most, and a button one record. False when either number is wrong, and
// for a key that types nothing on a function that isn't held.
bool keyfuncAssignButton(int button, int record);

// Replaces all assignments, unless the file can't be opened.
void keyfuncLoadAssignments(std::string_view fileName);
[[nodiscard]] bool keyfuncSaveAssignments(std::string_view fileName);

// A text for the player: "{FirePrimary}" and "{VB84}" become the names of their keys, as they are
// set now. "-" stands for a function that has none.
std::string keyfuncNameKeys(std::string_view text);

int keyfuncFindButton(std::string_view name);    // or -1
int keyfuncFindFunction(std::string_view name);  // its first record, or -1
void keyfuncDispatch(int row);

// When a film, a scene or a station begins or ends: a key that is still held has to be pressed
// anew. Otherwise the one that ends a film would fire, and the one that fires would skip a scene.
// Those that steer the ship go on.
void keyfuncEndHolds();
