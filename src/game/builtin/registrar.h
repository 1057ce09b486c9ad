// What scripts can call: the registration of all builtins, their work each frame and their end.
//
// The tables of the builtins themselves lie in the modules of this folder; each registers its own
// with interpretAddOpcode.
#pragma once

#include "game/script/interpret.h"

#include <cstdint>
#include <string_view>

void interpretInitWindowOpcodes();  // all of them, the game's and the network's included
void interpretInitGameOpcodes();

void windowBuiltinsTick();  // once a frame
void windowBuiltinsForgetProgram(ScriptProgram* program);
void windowBuiltinsStopSounds();
void windowBuiltinsShutdown();
void gameBuiltinsCleanup();

// Installs the above in the interpreter. The shell does so before interpretInitOpcodes.
void builtinsInstall();

void scoreAddChoice(std::string_view reply, int optionIndex, int score);
