// A menu that a script lays over the main view: up to ten keys with captions, each with a procedure
// and what that is told.
//
// It takes its keys before any other function of theirs. The first one that is chosen closes it, as
// do Esc, the end of its script and the end of the mission.
#pragma once

#include "game/script/calls.h"
#include "game/script/procref.h"

#include <string>
#include <string_view>

struct ScriptMenuItem {
    int key = 0;
    std::string caption;
    ProcRef procedure;
    ScriptArg argument;
};

// During a mission, unless one is open.
void keyScriptMenuStart(ScriptProgram* program, std::string_view title);
bool keyAddScriptMenuItem(ScriptMenuItem item);  // false without a menu, or when it is full

bool keyScriptMenuIsOpen();
bool keyScriptMenuSelect(int code);  // tells whether the menu used the key up
void keyMenuClose();
void keyDrawScriptMenu();  // once a frame, over the main view
