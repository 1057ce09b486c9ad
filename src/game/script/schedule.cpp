#include "game/script/schedule.h"

#include "base/state.h"
#include "base/sweeplist.h"
#include "game/script/exports.h"
#include "game/script/frames.h"
#include "game/script/interpret.h"
#include "game/script/procref.h"
#include "game/sound/voices.h"
#include "platform/clock.h"

#include <algorithm>

namespace {

constexpr int firstSlice = 24;

struct Schedule {
    SweepList<ScriptProgram*> programs;  // newest first
    SweepList<KillCallback> killCallbacks;
    std::function<std::string(std::string_view)> mapPath;
    std::function<uint32_t()> ticks = [] { return tickCount(); };
    uint32_t ticksPerSecond = 1000;
    uint32_t slice = 10;
    bool enabled = false;
    int clockStops = 0;
    uint32_t stoppedAt = 0;  // ticks
};

ProgramState<Schedule> state;

uint32_t inMilliseconds(uint32_t ticks) {
    return static_cast<uint32_t>(uint64_t{ticks} * 1000 / state->ticksPerSecond);
}

// Condition code runs aside from whatever the program is doing, and leaves its answer on the stack.
bool conditionHolds(ScriptProgram* program, const ProcedureEntry& entry) {
    // A builtin in it may let the game go on.
    const auto isCondition = [](const ScriptFrame& frame) { return frame.isCondition; };
    if (std::any_of(program->frames.begin(), program->frames.end(), isCondition)) return false;
    const size_t frames = program->frames.size();
    interpretBuildFrame(program, 0).isCondition = true;
    program->pc = static_cast<int32_t>(entry.conditionAddress);
    const RunEnd end = interpretRun(program, UINT32_MAX, true);
    const bool holds = end == RunEnd::halted && program->data.pop().payload != 0;
    if (end == RunEnd::failed)
        interpretUnwindEnded(program, frames);
    else
        interpretSettleFrame(program, interpretUnwind(program, frames));
    return holds;
}

void serveProcedures(ScriptProgram* program, uint32_t now) {
    for (size_t i = 0; i < program->procedures.size() && !program->killed; ++i) {
        ProcedureEntry& entry = program->procedures[i];
        const bool due = entry.procFlags & procConditional
                             ? conditionHolds(program, entry)
                             : entry.procFlags & procTimed && now > entry.dueTime;
        if (!due || program->killed) continue;
        entry.procFlags &= procImported;
        interpretStartInterrupt(program, static_cast<int>(i));
    }
}

}  // namespace

// --- Programs ----------------------------------------------------------------------------

ScriptProgram* interpretRunScript(std::string_view fileName) {
    ScriptProgram* program = interpretLoadProgram(interpretMapPath(fileName));
    if (!program) return nullptr;
    const ProgramHold hold(program);
    interpretListProgram(program);
    return program->listed ? program : nullptr;  // it may be over already
}

void interpretListProgram(ScriptProgram* program) {
    program->listed = true;
    state->programs.addFirst(program);
    interpret(program, firstSlice);
}

void interpretUnlistProgram(ScriptProgram* program) {
    if (!std::exchange(program->listed, false)) return;
    state->programs.removeIf([program](ScriptProgram* other) { return other == program; });
}

void interpretRunAll() {
    state->programs.forEach([](ScriptProgram* program) {
        const ProgramHold hold(program);
        interpret(program, static_cast<int>(state->slice));
        if (program->killed) interpretFreeProgram(program);
    });
    if (state->clockStops == 0) {
        const uint32_t now = interpretClock();
        state->programs.forEach([now](ScriptProgram* program) {
            const ProgramHold hold(program);
            serveProcedures(program, now);
        });
    }
    if (interpretGetBuiltinHooks().tick) interpretGetBuiltinHooks().tick();
}

void interpretFreeAll() {
    state->programs.forEach([](ScriptProgram* program) { interpretFreeProgram(program); });
}

void interpretCleanup() {
    exportClear();
    if (interpretGetBuiltinHooks().shutdown) interpretGetBuiltinHooks().shutdown();
    state->killCallbacks.clear();
}

void interpretReleaseParent(ScriptProgram* program) {
    ScriptProgram* parent = std::exchange(program->parent, nullptr);
    if (!parent) return;
    interpretEndWait(parent, program->parentWait);
    program->parentWaitsForEnd = false;
    if (parent->child == program) parent->child = nullptr;
}

void interpretKillDescendants(ScriptProgram* program) {
    while (ScriptProgram* child = std::exchange(program->child, nullptr)) {
        child->parent = nullptr;
        if (!child->killed) interpretProgramKilled(child);
        program = child;
    }
}

void interpretProgramKilled(ScriptProgram* program) {
    if (program->killed) return;
    program->killed = true;
    const ProgramHold hold(program);
    interpretReleaseCallers(program);
    const BuiltinHooks& hooks = interpretGetBuiltinHooks();
    if (hooks.forgetKeys) hooks.forgetKeys(program);
    sfxCancelVoicesByOwner(program, 0, 0);
    if (hooks.forgetProgram) hooks.forgetProgram(program);
    state->killCallbacks.forEach([program](KillCallback callback) { callback(program); });
    procRefProgramKilled(program);
}

void interpretAddKillCallback(KillCallback callback) { state->killCallbacks.addLast(callback); }
void interpretRemoveKillCallback(KillCallback callback) {
    if (const KillCallback* entry =
            state->killCallbacks.find([callback](KillCallback other) { return other == callback; }))
        state->killCallbacks.remove(entry);
}

// --- Time --------------------------------------------------------------------------------

void interpretSetEnabled(int enabled) {
    state->enabled = enabled != 0;
    if (enabled)
        interpretResumeClock();
    else
        interpretPauseClock();
}
bool interpretIsEnabled() { return state->enabled; }

uint32_t interpretClock() { return inMilliseconds(state->ticks()); }
uint32_t interpretClockForDelays() {
    return state->clockStops > 0 ? inMilliseconds(state->stoppedAt) : interpretClock();
}

void interpretPauseClock() {
    if (state->clockStops++ == 0) state->stoppedAt = state->ticks();
}

void interpretResumeClock() {
    if (state->clockStops == 0 || --state->clockStops > 0) return;
    const uint32_t span = inMilliseconds(state->ticks() - state->stoppedAt);
    state->programs.forEach([span](ScriptProgram* program) {
        for (ProcedureEntry& entry : program->procedures)
            if (entry.procFlags & procTimed) entry.dueTime += span;
    });
}

void interpretSetClock(std::function<uint32_t()> ticks, uint32_t ticksPerSecond) {
    state->ticks = std::move(ticks);
    state->ticksPerSecond = std::max<uint32_t>(ticksPerSecond, 1);
}
void interpretSetSlice(int instructions) {
    state->slice = static_cast<uint32_t>(std::max(instructions, 1));
}

void interpretSetPathHook(std::function<std::string(std::string_view)> hook) {
    state->mapPath = std::move(hook);
}
std::string interpretMapPath(std::string_view name) {
    return state->mapPath ? state->mapPath(name) : std::string(name);
}
