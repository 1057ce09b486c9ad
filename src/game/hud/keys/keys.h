// The player's keys: sixty numbered key functions, and the three lists that bind keys to them.
//
// The ASCII list goes by the code of a typed key. The DIRECT list goes by the key's place and acts
// while it is held, and the SHIFT list takes its part while a Shift key is down. What runs when is
// told in dispatch.h; steering and firing come from the controller maps (controllers.h).
#pragma once

#include <optional>
#include <string>
#include <vector>

constexpr int keyFunctionCount = 60;
// The functions by their number, as the binding files know them.
struct KeyRow {
    enum : int {
        debugMenu = 0,  // and 15 more
        order = 16,     // the ten digits, 0 last
        accelerate = 26,
        decelerate,
        stop,
        rollLeft,
        rollRight,
        pitchUp,
        pitchDown,
        turnLeft,
        turnRight,
        firePrimary,
        fireSecondary,
        fireHeavyPhoton,
        fireHeavyDisruptor,
        fireSpecial,
        leave,
        rewardAI,
        punishAI,
        chatMacro,
        programChatMacro = chatMacro + 4,
        chatMode = programChatMacro + 4,
        pingDisplay,
        externalCamera,
        zoomIn,
        zoomOut,
        matchSpeed,
        nearestEnemy,
        nextTarget,
        screenshot,
    };
};
static_assert(KeyRow::screenshot == keyFunctionCount - 1);

enum class KeyListKind { ascii = 1, direct = 2, shift = 3 };

struct KeyFunction {
    void (*handler)() = nullptr;
    std::string name;
    KeyListKind list = KeyListKind::ascii;  // in which it is bound
};
KeyFunction& keyFunction(int row);

// The options screen sorts the functions by these.
struct KeyGroup {
    std::string name;
    std::vector<int> rows;
};
const std::vector<KeyGroup>& keyGroups();

using KeyList = std::vector<int>;  // a row for each key, or -1
struct KeyLists {
    KeyList ascii = KeyList(541, -1);
    KeyList direct = KeyList(268, -1), shift = KeyList(268, -1);  // joystick inputs from 256 on
};
const KeyLists* keyGetLists();  // null between missions
void keyStackSetLists(KeyLists lists);

void keyRegisterFunctions();  // once at start-up
void keyStackReset();         // no key is bound any more
void keyLoadBindings();       // when a mission begins
void keyResetToDefaults();
int keyGetSubMenuState();  // 1 once the bindings were reset to their defaults
void keyFreeAll();

// One flag without a count. Keys that were typed meanwhile are dropped.
void keyLockFunctions(bool locked);
void keyEnableFunctions(bool enabled);  // the keyboard itself too
bool keyFunctionsEnabled();
void keySetFlightControlsEnabled(bool enabled);  // off, nothing fires
bool keyFlightControlsEnabled();

void keyExitProgram();  // runs the mission's procedure for leaving it
