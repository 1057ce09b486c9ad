// What scripts can call: the registration of all builtins, their work each frame and their end.
//
// The builtins themselves lie in the folder family/. A reserved one takes its arguments, and
// leaves int 0 where a result is due.
#pragma once

#include "game/builtin/table.h"

// Installs all of this in the interpreter. The shell does so before interpretInitOpcodes.
void builtinsInstall();

void interpretInitWindowOpcodes();
void interpretInitGameOpcodes();
void scriptHandlersInstall();  // into the ships' callback lists, before any other

void windowBuiltinsTick();  // once a frame
void windowBuiltinsForgetProgram(ScriptProgram* program);
void windowBuiltinsShutdown();
void windowBuiltinsStopSounds();
void gameBuiltinsCleanup();
