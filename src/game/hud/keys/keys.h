// The player's keys: the registry of key functions, the bindings, and their work in each pass.
#pragma once

#include "game/script/calls.h"
#include "game/script/procref.h"

#include <array>
#include <string>
#include <string_view>

void keyRegisterFunctions();
void keyStackReset();
void keyLoadBindings();
void keyFreeAll();
void keyProcessFrame(int code);  // -1: held keys and buttons only
void keyDrawSubMenu();
void keyMenuClose();
void keyExitProgram();
int keyGetSubMenuState();

void keyfuncLoadAll();
void keyfuncLoadAssignments(std::string_view fileName);

// A menu that a script builds: up to ten keys with captions, each with a procedure.
struct ScriptMenuItem {
    int key = 0;
    std::string caption;
    ProcRef procedure;
    ScriptArg argument;
    std::array<float, 3> values{};
};
void keyScriptMenuStart(std::string_view title);
bool keyAddScriptMenuItem(const ScriptMenuItem& item);
