// Starts the window system for the game, and ends it.
#pragma once

#include "game/names.h"
#include "Wbx/windows.h"

// Returns only when the screen is up. Otherwise a message says why, and the program ends with
// exit code 1.
void nwinStartVideo(int mode, WinsysStartFlags flags);
// A script program died: its procedures are taken off all buttons and regions.
void nwinOnProgramKill(ScriptProgram* program);
void nwinShutdown();
