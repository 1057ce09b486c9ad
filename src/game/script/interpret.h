// The interpreter of compiled scripts: opcodes, the programs and their time slices, and the game's
// calls into them.
//
// Every listed program runs a few instructions a frame. Game code that must have a procedure's
// work done at once calls it; what may take its time is started. A program that waits for a
// builtin's own loop (a dialog, a fade) runs nothing until that is over.
#pragma once

#include "game/script/program.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>

// --- Opcodes -----------------------------------------------------------------------------

using OpcodeHandler = void (*)(ScriptProgram* program);
void interpretAddOpcode(unsigned opcode, OpcodeHandler handler);
void interpretInitOpcodes();  // the core's, then those of the hook below
// The builtins' registrar, their work each frame, what they forget with a program, and their end.
struct BuiltinHooks {
    void (*initWindowOpcodes)() = nullptr;
    void (*tick)() = nullptr;
    void (*forgetProgram)(ScriptProgram* program) = nullptr;
    void (*shutdown)() = nullptr;
};
void interpretSetBuiltinHooks(const BuiltinHooks& hooks);

void interpret(ScriptProgram* program, int count);  // -1: until it stops by itself
// Ends the present run and doesn't come back, except when no program runs.
[[gnu::format(printf, 1, 2)]] void interpretError(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int interpretPrintf(const char* format, ...);
void interpretSetOutput(std::function<int(std::string_view text)> output);
ScriptProgram* interpretCurrentProgram();

// --- Programs and their time --------------------------------------------------------------

ScriptProgram* interpretRunScript(std::string_view fileName);  // null when it can't be loaded
void interpretRunAll();                                        // a slice of every program
void interpretFreeAll();
void interpretCleanup();
void interpretSetEnabled(int enabled);  // off: nothing runs, and the clock stands; counts
void interpretPauseClock();             // counts
void interpretResumeClock();
void interpretSetPathHook(std::function<std::string(std::string_view name)> hook);
std::string interpretMapPath(std::string_view name);

using KillCallback = void (*)(ScriptProgram* program);
void interpretAddKillCallback(KillCallback callback);
void interpretRemoveKillCallback(KillCallback callback);
void interpretProgramKilled(ScriptProgram* program);

// --- Calls from the game ------------------------------------------------------------------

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
// Gives the result's number, 0 for a text or when nothing ran.
int interpretCallProcedureResult(ScriptProgram* program, int procedure, ScriptArg* result,
                                 std::span<const ScriptArg> args);
void interpretCallInterrupt(ScriptProgram* program, int procedure);
// In the program's own slices.
void interpretStartProcedure(ScriptProgram* program, int procedure,
                             std::span<const ScriptArg> args);
void interpretStartInterrupt(ScriptProgram* program, int procedure);
