// Keys that scripts bind to their procedures: one for each character, and one for all of them.
#pragma once

#include "game/script/procref.h"

constexpr int scriptKeyAll = -1;

void scriptKeysSetEnabled(int enabled);
// Tells whether a script took the key.
int scriptKeyFilter(int code);
// Procedure 0 swallows the key; without a program the key is free again.
void scriptKeyBind(int key, ScriptProgram* program, int procedure);
void scriptKeysForgetProgram(ScriptProgram* program);
