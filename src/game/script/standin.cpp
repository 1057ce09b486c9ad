// Bodies that let the game run until the interpreter is there.
#include "game/script/interpret.h"
#include "game/script/procref.h"

ProcRef::ProcRef(ScriptProgram* program, int procedure) {
    if (program) target_ = std::make_shared<const Target>(Target{program, procedure});
}
void ProcRef::interrupt() const {
    if (*this) interpretCallInterrupt(program(), procedure());
}
void ProcRef::start() const {
    if (*this) interpretStartInterrupt(program(), procedure());
}
void procRefProgramKilled(const ScriptProgram*) {}

void interpretAddOpcode(unsigned, OpcodeHandler) {}
void interpretInitOpcodes() {}
void interpretSetBuiltinHooks(const BuiltinHooks&) {}
void interpret(ScriptProgram*, int) {}
void interpretError(const char*, ...) {}
int interpretPrintf(const char*, ...) { return 0; }
void interpretSetOutput(std::function<int(std::string_view)>) {}
ScriptProgram* interpretCurrentProgram() { return nullptr; }

ScriptProgram* interpretRunScript(std::string_view) { return nullptr; }
void interpretRunAll() {}
void interpretFreeAll() {}
void interpretCleanup() {}
void interpretSetEnabled(int) {}
void interpretPauseClock() {}
void interpretResumeClock() {}
void interpretSetPathHook(std::function<std::string(std::string_view)>) {}
std::string interpretMapPath(std::string_view name) { return std::string(name); }
void interpretAddKillCallback(KillCallback) {}
void interpretRemoveKillCallback(KillCallback) {}
void interpretProgramKilled(ScriptProgram*) {}

void interpretCallProcedure(ScriptProgram*, int, std::span<const ScriptArg>) {}
int interpretCallProcedureResult(ScriptProgram*, int, ScriptArg*, std::span<const ScriptArg>) {
    return 0;
}
void interpretCallInterrupt(ScriptProgram*, int) {}
void interpretStartProcedure(ScriptProgram*, int, std::span<const ScriptArg>) {}
void interpretStartInterrupt(ScriptProgram*, int) {}

std::string interpretProcedureName(const ScriptProgram*, int) { return {}; }
void pushShortStack(ScriptProgram*, uint16_t) {}
void pushLongStack(ScriptProgram*, uint32_t) {}
