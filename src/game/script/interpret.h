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
#include <string_view>
#include <utility>

using OpcodeHandler = void (*)(ScriptProgram* program);
void interpretAddOpcode(unsigned opcode, OpcodeHandler handler);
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

// Sets the program's present state aside for a procedure that returns to the marker. What the
// frame consists of stands on both stacks, three values on the data stack.
ScriptFrame& interpretBuildFrame(ScriptProgram* program, int32_t marker);
// The same for a procedure that another program imports; the caller waits until it returns.
ScriptFrame& interpretBuildRemoteFrame(ScriptProgram* caller, ScriptProgram* program,
                                       int32_t marker);
// Takes the three values back and restores that state; gives the frame for interpretSettleFrame,
// which hands over what came in for it.
ScriptFrame interpretPopFrame(ScriptProgram* program);
void interpretSettleFrame(ScriptProgram* program, const ScriptFrame& frame);
// Drops all frames from this one up, with what lies above them on the stacks; gives this one.
ScriptFrame interpretUnwind(ScriptProgram* program, size_t frame);
// The same for a program that has ended in one of them. Interrupts may still run on it, on the
// stacks that its globals need.
void interpretUnwindEnded(ScriptProgram* program, size_t frame);
// False when a call with so many arguments would overflow one of the stacks.
bool interpretHasRoom(const ScriptProgram* program, size_t arguments);

// An error in the code of a condition: it is asked each frame and has to answer at once.
void interpretCheckMayWait(const ScriptProgram* program);
// Waits for a call or a child. A wait belongs to the code that began it, and may end while an
// interrupt runs over it.
uint32_t interpretBeginWait(ScriptProgram* program, ProgramFlag flag);
void interpretEndWait(ScriptProgram* program, uint32_t wait);
// The caller of an imported procedure goes on, with a result if it wants one.
void interpretEndRemoteCall(ScriptProgram* callee, ScriptFrame& frame, ScriptValue result);
// All whom this program owes a result get the int 0.
void interpretReleaseCallers(ScriptProgram* program);
