// What game code hands to a script: a float result, and a line that the player typed.
#pragma once

#include "game/script/procref.h"

#include <string_view>

void scriptReturnFloat(ScriptProgram* program, float value);

// The procedure that gets typed lines, with the text as its argument.
void typedLineSetHandler(ProcRef handler);
void typedLineToScript(std::string_view text);
