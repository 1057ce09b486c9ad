// Calls from the game into scripts.
//
// What must be done at once is called; what may take its time is started and runs in the program's
// own slices, over whatever it was doing. Procedures imported from another program run there.
#pragma once

#include "game/script/program.h"

#include <span>
#include <string>
#include <string_view>

struct ScriptArg {
    enum Type { none = 0, string = 1, real = 2, integer = 3 };
    Type argType = none;
    int number = 0;  // integer
    float fraction = 0;
    std::string text;

    ScriptArg() = default;
    ScriptArg(int value) : argType(integer), number(value) {}
    ScriptArg(float value) : argType(real), fraction(value) {}
    ScriptArg(std::string_view value) : argType(string), text(value) {}
    ScriptArg(const char* value) : argType(string), text(value) {}
};

// To their end. The arguments have to be as many as the procedure takes, else nothing happens.
void interpretCallProcedure(ScriptProgram* program, int procedure, std::span<const ScriptArg> args);
// Gives the result's number; 0 for a text, and when the procedure didn't run or didn't finish.
int interpretCallProcedureResult(ScriptProgram* program, int procedure, ScriptArg* result,
                                 std::span<const ScriptArg> args);
void interpretCallInterrupt(ScriptProgram* program, int procedure);
// In the program's own slices.
void interpretStartProcedure(ScriptProgram* program, int procedure,
                             std::span<const ScriptArg> args);
void interpretStartInterrupt(ScriptProgram* program, int procedure);
