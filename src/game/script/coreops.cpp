#include "base/text.h"
#include "game/script/exports.h"
#include "game/script/frames.h"
#include "game/script/interpret.h"
#include "game/script/opcodes.h"

#include <algorithm>

namespace {

// --- What several instructions need ---------------------------------------------------------

int32_t popInt(ScriptProgram* program, const char* complaint) {
    const ScriptValue value = program->data.pop();
    if (!value.isInt()) interpretError("%s", complaint);
    return value.number();
}

int32_t popExactInt(ScriptProgram* program, const char* complaint) {
    const ScriptValue value = program->data.pop();
    if (value.tag != tagInt) interpretError(complaint, value.tag);
    return value.number();
}

ProcedureEntry& procedureOf(ScriptProgram* program, int32_t index) {
    if (static_cast<uint32_t>(index) >= program->procedures.size())
        interpretError("Invalid procedure %d.", index);
    return program->procedures[static_cast<size_t>(index)];
}

// The place of a variable in its run of slots on the data stack.
uint32_t slotOffset(int32_t base, int32_t slot) {
    const int64_t offset = int64_t{base} + int64_t{slot} * ScriptStack::valueSize;
    if (offset < 0 || offset + ScriptStack::valueSize > ScriptStack::capacity)
        interpretError("Invalid variable %d.", slot);
    return static_cast<uint32_t>(offset);
}

void jump(ScriptProgram* program, int32_t address) { program->pc = address; }

// Reports a text that isn't there, before anything is half done.
void checkText(const ScriptProgram* program, ScriptValue value) {
    if (value.isString()) interpretGetString(program, value.tag, value.payload);
}

std::string fileNameOf(ScriptProgram* program, ScriptValue value) {
    const char* text = interpretGetString(program, value.tag, value.payload);
    return text ? text : "";
}

// --- Stacks and variables -------------------------------------------------------------------

void noop(ScriptProgram*) {}

void push(ScriptProgram* program) {
    const auto pc = static_cast<size_t>(program->pc);
    if (pc + 4 > program->code.size()) interpretError("Bad code address %d.", program->pc);
    uint32_t payload;
    std::memcpy(&payload, program->code.data() + pc, 4);
    program->pc += 4;
    program->data.push({__builtin_bswap32(payload), program->opcode});
}

void swapTop(ScriptStack& stack) {
    const ScriptValue b = stack.pop(), a = stack.pop();
    stack.push(b);
    stack.push(a);
}

void swap(ScriptProgram* program) { swapTop(program->data); }
void swapReturn(ScriptProgram* program) { swapTop(program->returns); }
void drop(ScriptProgram* program) { program->data.pop(); }
void dropReturn(ScriptProgram* program) { program->returns.pop(); }
void dup(ScriptProgram* program) {
    const ScriptValue value = program->data.pop();
    program->data.push(value);
    program->data.push(value);
}
void fromReturn(ScriptProgram* program) { program->data.push(program->returns.pop()); }
void toReturn(ScriptProgram* program) { program->returns.push(program->data.pop()); }

void dump(ScriptProgram* program) {
    const int32_t count = popExactInt(program, "Invalid type given to dump, %x");
    for (int32_t i = 0; i < count; ++i) program->data.pop();
}

void fetchGlobal(ScriptProgram* program) {
    const int32_t slot = program->data.pop().number();
    program->data.push(program->data.read(slotOffset(program->globalBase, slot)));
}
void storeGlobal(ScriptProgram* program) {
    const int32_t slot = program->data.pop().number();
    const ScriptValue value = program->data.pop();
    program->data.write(slotOffset(program->globalBase, slot), value);
}
void fetch(ScriptProgram* program) {
    const int32_t slot = popExactInt(program, "Invalid type given to fetch, %x");
    program->data.push(program->data.read(slotOffset(program->frameBase, slot)));
}
void store(ScriptProgram* program) {
    const int32_t slot = program->data.pop().number();
    const ScriptValue value = program->data.pop();
    program->data.write(slotOffset(program->frameBase, slot), value);
}

void popBase(ScriptProgram* program) {
    const ScriptValue value = program->returns.pop();
    if (value.tag != tagInt) interpretError("Invalid type given to pop_base: %x", value.tag);
    program->frameBase = value.number();
}
void popToBase(ScriptProgram* program) {
    const auto base = static_cast<uint32_t>(program->frameBase);
    while (program->data.top != base) program->data.pop();
}
void pushBase(ScriptProgram* program) {
    const int32_t count = program->data.pop().number();
    program->returns.push(ScriptValue::of(program->frameBase));
    program->frameBase =
        static_cast<int32_t>(int64_t{program->data.top} - int64_t{count} * ScriptStack::valueSize);
}
void setGlobalBase(ScriptProgram* program) {
    program->globalBase = static_cast<int32_t>(program->data.top);
}

// --- Control flow ---------------------------------------------------------------------------

void criticalStart(ScriptProgram* program) { program->flags.set(ProgramFlag::critical); }
void criticalEnd(ScriptProgram* program) { program->flags.clear(ProgramFlag::critical); }

void jump(ScriptProgram* program) { jump(program, program->data.pop().number()); }
void jumpIfZero(ScriptProgram* program) {
    const bool isZero = program->data.pop().payload == 0;
    const int32_t address = program->data.pop().number();
    if (isZero) jump(program, address);
}
void jumpIfZeroKeep(ScriptProgram* program) {
    if (program->data.pop().payload == 0) jump(program, program->data.pop().number());
}

void callImported(ScriptProgram* program, const ProcedureEntry& entry) {
    const std::string name = interpretIdentifier(program, entry.nameOffset);
    int address = 0, argCount = 0;
    ScriptProgram* callee = exportFindProcedure(name, address, argCount);
    if (!callee) interpretError("External procedure %s not found", name.c_str());
    const ScriptValue count = program->data.pop();
    if (!count.isInt() || count.number() != argCount)
        interpretError("Wrong number of arguments to external procedure %s.Expecting %d, got %d.",
                       name.c_str(), argCount, count.number());

    const auto wanted = static_cast<size_t>(std::max(argCount, 0));
    if (wanted > program->data.top / ScriptStack::valueSize)
        interpretError("\nStack underflow short.");
    std::vector<ScriptValue> arguments(wanted);
    for (size_t i = wanted; i-- > 0;) arguments[i] = program->data.pop();
    for (const ScriptValue& value : arguments) checkText(program, value);
    if (!interpretHasRoom(callee, wanted)) interpretError("pushShortStack: Stack overflow.");
    interpretCheckMayWait(program);
    // Where it goes on with the result.
    jump(program, program->returns.pop().number());
    const bool critical =
        entry.procFlags & procCritical || program->flags.has(ProgramFlag::critical);
    ScriptFrame& frame = interpretBuildRemoteFrame(program, callee, markerRemoteFromScript);
    frame.callerWantsResult = true;
    for (const ScriptValue& value : arguments)
        callee->data.push(interpretCopyValue(program, value, callee));
    callee->data.push(ScriptValue::of(argCount));
    callee->settledTop = callee->data.top;
    callee->pc = address;
    if (critical) callee->flags.set(ProgramFlag::critical);
}

void call(ScriptProgram* program) {
    const int32_t index = popInt(program, "Invalid address given to call");
    const ProcedureEntry& entry = procedureOf(program, index);
    if (entry.procFlags & procImported) return callImported(program, entry);
    jump(program, static_cast<int32_t>(entry.bodyAddress));
    if (entry.procFlags & procCritical) program->flags.set(ProgramFlag::critical);
}

void returnToAddress(ScriptProgram* program) { jump(program, program->returns.pop().number()); }
void returnToHost(ScriptProgram* program) {
    returnToAddress(program);
    program->flags.set(ProgramFlag::returned);
}

// Leaves a procedure that game code or another program called: puts back what the call set aside,
// tells a waiting caller, and hands the result to game code that still waits for it.
struct ReturnKind {
    bool remote = false;     // called from another program
    bool toHost = false;     // game code waits
    bool hasResult = false;  // on the data stack
};

template <ReturnKind kind>
void returnFromFrame(ScriptProgram* program) {
    // Everything is taken before the frame goes: an error leaves the caller to the clean-up.
    const ScriptValue result = kind.hasResult ? program->data.pop() : ScriptValue{};
    checkText(program, result);
    Flags<ProgramFlag> callerFlags;
    if constexpr (kind.remote) {
        program->returns.pop();  // the caller, and its predicate
        program->returns.pop();
        callerFlags =
            Flags<ProgramFlag>::fromWord(static_cast<uint16_t>(program->returns.pop().payload));
    }
    returnToAddress(program);
    ScriptFrame frame = interpretPopFrame(program);
    if constexpr (kind.remote) {
        interpretEndRemoteCall(program, frame, result);
        if (kind.hasResult && !kind.toHost && callerFlags.has(ProgramFlag::critical))
            program->flags.clear(ProgramFlag::critical);
    }
    interpretSettleFrame(program, frame);
    if (!kind.toHost || frame.abandoned) return;
    program->flags.set(ProgramFlag::returned);
    if (kind.hasResult) program->data.push(result);
}

void restoreState(ScriptProgram* program) {
    interpretSettleFrame(program, interpretPopFrame(program));
}

// --- Procedures by number and name ------------------------------------------------------------

void checkArgCount(ScriptProgram* program) {
    const uint32_t count = program->data.pop().payload;
    const int32_t index = program->data.pop().number();
    if (count != procedureOf(program, index).argCount)
        interpretError("Wrong number of args to procedure %s\n",
                       interpretProcedureName(program, index).c_str());
}

void lookupStringProc(ScriptProgram* program) {
    const ScriptValue value = program->data.pop();
    if (!value.isString()) interpretError("Wrong type given to lookup_string_proc\n");
    const std::string name = fileNameOf(program, value);
    for (int i = 1; i + 1 < static_cast<int>(program->procedures.size()); ++i) {
        if (!textEqualNoCase(interpretProcedureName(program, i), name)) continue;
        program->data.push(ScriptValue::of(i));
        return;
    }
    interpretError("Couldn't find string procedure %s\n", name.c_str());
}

void fetchProcAddress(ScriptProgram* program) {
    const int32_t index = popExactInt(program, "Invalid type given to fetch_proc_address, %x");
    program->data.push(
        ScriptValue::of(static_cast<int32_t>(procedureOf(program, index).bodyAddress)));
}

// --- Time ---------------------------------------------------------------------------------

void callAt(ScriptProgram* program) {
    const int32_t index = popInt(program, "Invalid procedure type given to call");
    const int32_t seconds = popInt(program, "Invalid time given to call");
    ProcedureEntry& entry = procedureOf(program, index);
    entry.dueTime = interpretClockForDelays() + static_cast<uint32_t>(seconds) * 1000;
    entry.procFlags |= procTimed;
}

void callWhen(ScriptProgram* program) {
    const int32_t index = popInt(program, "Invalid procedure type given to conditional call");
    const int32_t address = popInt(program, "Invalid address given to conditional call");
    ProcedureEntry& entry = procedureOf(program, index);
    entry.conditionAddress = static_cast<uint32_t>(address);
    entry.procFlags |= procConditional;
}

void wait(ScriptProgram* program) {
    const int32_t milliseconds = popInt(program, "Invalid type given to wait\n");
    // The time belongs to this wait: an interrupt that runs over it may wait too.
    const uint32_t until = interpretClock() + static_cast<uint32_t>(milliseconds);
    interpretBlock(program,
                   [until](ScriptProgram&) { return until >= interpretRunClock() ? 1 : 0; });
}

void disarm(ProcedureEntry& entry) {
    entry.procFlags &= procImported;  // without it a later call would look for the body here
    entry.dueTime = entry.conditionAddress = 0;
}

void cancel(ScriptProgram* program) {
    const int32_t index = popInt(program, "invalid type given to cancel");
    if (static_cast<uint32_t>(index) >= program->procedures.size())
        interpretError("Invalid procedure offset given to cancel");
    disarm(program->procedures[static_cast<size_t>(index)]);
}
void cancelAll(ScriptProgram* program) {
    for (ProcedureEntry& entry : program->procedures) disarm(entry);
}

// --- Other scripts --------------------------------------------------------------------------

// Starts the child for which the program waits: until its end, or until it gives leave.
void startChild(ScriptProgram* program, bool untilItsEnd) {
    interpretCheckMayWait(program);
    if (program->child) interpretError("Error, already have a child process\n");
    const ScriptValue value = program->data.pop();
    if (!value.isString())
        interpretError(untilItsEnd ? "Invalid type given to callstart"
                                   : "Invalid type given to spawn");
    const std::string name = fileNameOf(program, value);
    const uint32_t wait = interpretBeginWait(
        program, untilItsEnd ? ProgramFlag::waitingForCall : ProgramFlag::waitingForChild);
    ScriptProgram* child = interpretLoadProgram(interpretMapPath(name));
    if (!child) interpretError("Error spawning child %s", name.c_str());
    const ProgramHold hold(child);
    child->selectedWindow = program->selectedWindow;
    interpretListProgram(child);
    // It may have given leave, or may even be gone, within its first instructions.
    if (child->detached || !child->listed || (child->killed && !untilItsEnd)) {
        interpretEndWait(program, wait);
    } else {
        program->child = child;
        child->parent = program;
        child->parentWait = wait;
        child->parentWaitsForEnd = untilItsEnd;
    }
    if (!untilItsEnd && program->flags.has(ProgramFlag::critical)) {
        child->flags.set(ProgramFlag::critical);
        interpret(child, -1);
    }
}

void callStart(ScriptProgram* program) { startChild(program, true); }
void spawn(ScriptProgram* program) { startChild(program, false); }

ScriptProgram* startOther(ScriptProgram* program) {
    const std::string name = fileNameOf(program, program->data.pop());
    ScriptProgram* other = interpretLoadProgram(interpretMapPath(name));
    if (!other) interpretError("couldn't fork script '%s'", name.c_str());
    other->selectedWindow = program->selectedWindow;
    return other;
}

void launch(ScriptProgram* program) { interpretListProgram(startOther(program)); }

void endProgram(ScriptProgram* program) { program->flags.set(ProgramFlag::exited); }

void fork(ScriptProgram* program) {
    ScriptProgram* successor = startOther(program);
    const ProgramHold hold(successor);
    interpretListProgram(successor);
    ScriptProgram* parent = std::exchange(program->parent, nullptr);
    if (parent && successor->listed && !successor->detached) {
        parent->child = successor;
        successor->parent = parent;
        successor->parentWait = program->parentWait;
        successor->parentWaitsForEnd = program->parentWaitsForEnd;
    } else if (parent) {
        interpretEndWait(parent, program->parentWait);
        if (parent->child == program) parent->child = nullptr;
    }
    endProgram(program);
    interpretProgramKilled(program);
}

void exitProgram(ScriptProgram* program) {
    endProgram(program);
    if (program->parent && !program->parentWaitsForEnd) interpretReleaseParent(program);
    interpretProgramKilled(program);
}

void detach(ScriptProgram* program) {
    program->detached = true;
    interpretReleaseParent(program);
}

void halt(ScriptProgram* program) { program->flags.set(ProgramFlag::halted); }

// --- What scripts share by name ----------------------------------------------------------------

std::string popName(ScriptProgram* program) {
    return interpretIdentifier(program, program->data.pop().payload);
}

void fetchExport(ScriptProgram* program) {
    const std::string name = popName(program);
    ScriptValue value;
    if (!exportGetVariableForScript(program, name, value.tag, value.payload))
        interpretError("External variable %s does not exist\n", name.c_str());
    program->data.push(value);
}
void storeExport(ScriptProgram* program) {
    const std::string name = popName(program);
    const ScriptValue value = program->data.pop();
    if (!exportSetVariableFromScript(program, name, value.tag, value.payload))
        interpretError("External variable %s does not exist\n", name.c_str());
}
void declareExport(ScriptProgram* program) {
    const std::string name = popName(program);
    if (!exportAddVariable(program, name))
        interpretError("External variable %s already exists", name.c_str());
}
void exportProc(ScriptProgram* program) {
    const int32_t index = program->data.pop().number();
    const int32_t argCount = program->data.pop().number();
    const ProcedureEntry& entry = procedureOf(program, index);
    const std::string name = interpretIdentifier(program, entry.nameOffset);
    if (!exportAddProcedure(program, name, static_cast<int>(entry.bodyAddress), argCount))
        interpretError("Error exporting procedure %s", name.c_str());
}

constexpr OpcodeEntry entries[] = {
    {opNoop, noop},
    {opPush, push},
    {opCriticalStart, criticalStart},
    {opCriticalEnd, criticalEnd},
    {opJump, jump},
    {opCall, call},
    {opCallAt, callAt},
    {opCallWhen, callWhen},
    {opCallStart, callStart},
    {opFork, fork},
    {opSpawn, spawn},
    {opLaunch, launch},
    {opFromReturn, fromReturn},
    {opToReturn, toReturn},
    {opExit, exitProgram},
    {opDetach, detach},
    {opEnd, endProgram},
    {opHalt, halt},
    {opFetchGlobal, fetchGlobal},
    {opStoreGlobal, storeGlobal},
    {opFetchExport, fetchExport},
    {opStoreExport, storeExport},
    {opDeclareExport, declareExport},
    {opExportProc, exportProc},
    {opSwap, swap},
    {opSwapReturn, swapReturn},
    {opDrop, drop},
    {opDup, dup},
    {opReturn, returnToAddress},
    {opReturnToHost, returnToHost},
    {opDropReturn, dropReturn},
    {opRestoreState, restoreState},
    {opReturnInterrupt, returnFromFrame<ReturnKind{}>},
    {opReturnInterruptToHost, returnFromFrame<ReturnKind{.toHost = true}>},
    {opReturnRemote, returnFromFrame<ReturnKind{.remote = true}>},
    {opReturnRemoteToHost, returnFromFrame<ReturnKind{.remote = true, .toHost = true}>},
    {opReturnRemoteValue, returnFromFrame<ReturnKind{.remote = true, .hasResult = true}>},
    {opReturnValueToHost, returnFromFrame<ReturnKind{.toHost = true, .hasResult = true}>},
    {opReturnRemoteValueToHost,
     returnFromFrame<ReturnKind{.remote = true, .toHost = true, .hasResult = true}>},
    {opCheckArgCount, checkArgCount},
    {opLookupStringProc, lookupStringProc},
    {opPopBase, popBase},
    {opPopToBase, popToBase},
    {opPushBase, pushBase},
    {opSetGlobalBase, setGlobalBase},
    {opFetchProcAddress, fetchProcAddress},
    {opDump, dump},
    {opJumpIfZero, jumpIfZero},
    {opJumpIfZeroKeep, jumpIfZeroKeep},
    {opStore, store},
    {opFetch, fetch},
    {opWait, wait},
    {opCancel, cancel},
    {opCancelAll, cancelAll},
    {opCriticalStart2, criticalStart},
    {opCriticalEnd2, criticalEnd},
};

}  // namespace

void interpretAddCoreOpcodes() { interpretAddOpcodes(entries); }
