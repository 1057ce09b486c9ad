// The interpreter of compiled scripts: the table of opcodes, the run of a program, and its errors.
//
// An instruction word indexes a table of handlers; the core's own are registered here, the
// builtins register theirs. A handler that fails calls interpretError, which ends the run of the
// calling program and nothing else. While an instruction is being executed, the frame's time
// slices pass its program by, so a builtin may poll, open dialogs and wait as it likes.
#pragma once

#include "game/script/calls.h"
#include "game/script/program.h"
#include "game/script/schedule.h"

#include <functional>
#include <span>
#include <string_view>
#include <utility>

using OpcodeHandler = void (*)(ScriptProgram* program);
void interpretAddOpcode(unsigned opcode, OpcodeHandler handler);
struct OpcodeEntry {
    unsigned opcode;
    OpcodeHandler handler;
};
void interpretAddOpcodes(std::span<const OpcodeEntry> entries);
void interpretInitOpcodes();  // the core's, then those of the hooks

// What later rooms do for the interpreter.
struct BuiltinHooks {
    void (*initWindowOpcodes)() = nullptr;
    void (*tick)() = nullptr;  // once a frame
    void (*forgetKeys)(ScriptProgram* program) = nullptr;
    void (*forgetProgram)(ScriptProgram* program) = nullptr;
    void (*shutdown)() = nullptr;
    int (*pollInput)() = nullptr;
};
void interpretSetBuiltinHooks(const BuiltinHooks& hooks);
const BuiltinHooks& interpretGetBuiltinHooks();

void interpret(ScriptProgram* program, int count);  // -1: until it stops by itself

// Ends the present run and doesn't come back, except when no program runs.
[[gnu::format(printf, 1, 2)]] void interpretError(const char* format, ...);
[[gnu::format(printf, 1, 2)]] int interpretPrintf(const char* format, ...);
void interpretSetOutput(std::function<int(std::string_view text)> output);
// Where an error is told, and everything after it: the debug window, unless something else is set.
void interpretSetErrorOutput(std::function<int(std::string_view text)> output);
ScriptProgram* interpretCurrentProgram();

// Code that isn't a script's instruction, though one may be waiting for it to return: the tick and
// whatever it calls back. An error is only reported there.
class OutsideScripts {
public:
    OutsideScripts();
    ~OutsideScripts();
    OutsideScripts(const OutsideScripts&) = delete;
    OutsideScripts& operator=(const OutsideScripts&) = delete;

private:
    ScriptProgram* current_;
};

// The program goes on when the predicate gives 0. It is asked before each further instruction.
void interpretBlock(ScriptProgram* program, WaitPredicate predicate);

// --- For the modules of this room ---------------------------------------------------------

enum class RunEnd {
    refused,     // not a single instruction
    unfinished,  // it waits, yielded, or its budget is spent
    returned,    // the called procedure is through
    halted,
    failed,
};
// A called procedure runs even while an instruction of its program waits for it.
RunEnd interpretRun(ScriptProgram* program, uint32_t count, bool called);

bool interpretIsAskingPredicate();  // nothing runs then
// The script clock as the present run has read it: a program that waits asks ten times a frame.
uint32_t interpretRunClock();
