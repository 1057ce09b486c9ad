#include "game/script/frames.h"

#include "base/state.h"
#include "game/script/interpret.h"

#include <algorithm>
#include <utility>

namespace {

struct Serials {
    uint32_t last = 0;  // of frames and waits
};
ProgramState<Serials> serials;

void restore(ScriptProgram* program, const ScriptFrame& frame) {
    program->flags = frame.flags;
    program->waitPredicate = frame.waitPredicate;
    program->waits = frame.waits;
}

// True when the wait was one of these.
bool endWaitIn(std::vector<ScriptWait>& waits, Flags<ProgramFlag>& flags, uint32_t serial) {
    if (std::erase_if(waits, [serial](const ScriptWait& wait) { return wait.serial == serial; }) ==
        0)
        return false;
    flags.clear(waitFlags);
    for (const ScriptWait& wait : waits) flags.set(wait.flag);
    return true;
}

}  // namespace

ScriptFrame& interpretBuildFrame(ScriptProgram* program, int32_t marker) {
    ScriptFrame frame;
    frame.handle = ++serials->last;
    frame.pc = program->pc;
    frame.dataTop = program->data.top;
    frame.returnTop = program->returns.top;
    program->returns.push(ScriptValue::of(program->pc));
    program->returns.push(ScriptValue::of(marker));
    program->data.push(ScriptValue::of(static_cast<int>(program->flags.word())));
    program->data.push(ScriptValue::of(static_cast<int>(frame.handle)));
    program->data.push(ScriptValue::of(program->selectedWindow));
    frame.flags = std::exchange(program->flags, {});
    frame.waitPredicate = std::exchange(program->waitPredicate, nullptr);
    frame.waits = std::exchange(program->waits, {});
    return program->frames.emplace_back(std::move(frame));
}

ScriptFrame& interpretBuildRemoteFrame(ScriptProgram* caller, ScriptProgram* program,
                                       int32_t marker) {
    const int flags = caller->flags.word();
    const int32_t window = caller->selectedWindow;
    const uint32_t wait = interpretBeginWait(caller, ProgramFlag::waitingForCall);
    ScriptFrame& frame = interpretBuildFrame(program, marker);
    frame.caller = caller;
    frame.callerWait = wait;
    // The caller's own state stands between the program counter and the marker.
    program->returns.pop();
    program->returns.push(ScriptValue::of(flags));
    program->returns.push(ScriptValue::of(0));
    program->returns.push(ScriptValue::of(static_cast<int>(frame.handle)));
    program->returns.push(ScriptValue::of(marker));
    program->selectedWindow = window;
    return frame;
}

ScriptFrame interpretPopFrame(ScriptProgram* program) {
    program->selectedWindow = program->data.pop().number();
    const uint32_t handle = program->data.pop().payload;
    const auto word = static_cast<uint16_t>(program->data.pop().payload);

    auto& frames = program->frames;
    const auto found =
        std::find_if(frames.begin(), frames.end(),
                     [handle](const ScriptFrame& frame) { return frame.handle == handle; });
    ScriptFrame frame;
    if (found == frames.end()) {
        // Values of the script's own making: it can't wait for anyone.
        frame.flags = Flags<ProgramFlag>::fromWord(word) & ProgramFlag::critical;
    } else {
        frame = std::move(*found);
        // A script that leaves out the ends of later calls still owes their callers an answer.
        for (auto later = found + 1; later != frames.end(); ++later)
            interpretEndRemoteCall(program, *later, ScriptValue::of(0));
        frames.erase(found, frames.end());
    }
    restore(program, frame);
    return frame;
}

void interpretSettleFrame(ScriptProgram* program, const ScriptFrame& frame) {
    for (const ScriptValue& value : frame.results) program->data.push(value);
}

bool interpretHasRoom(const ScriptProgram* program, size_t arguments) {
    const size_t needed =
        (std::min<size_t>(arguments, ScriptStack::capacity) + 8) * ScriptStack::valueSize;
    return program->data.top + needed < ScriptStack::capacity &&
           program->returns.top + needed < ScriptStack::capacity;
}

ScriptFrame interpretUnwind(ScriptProgram* program, size_t index) {
    if (index >= program->frames.size()) return {};
    for (size_t i = program->frames.size(); i-- > index;)
        interpretEndRemoteCall(program, program->frames[i], ScriptValue::of(0));
    ScriptFrame frame = std::move(program->frames[index]);
    program->frames.resize(index);
    restore(program, frame);
    program->pc = frame.pc;
    program->data.top = program->settledTop = frame.dataTop;
    program->returns.top = frame.returnTop;
    return frame;
}

void interpretUnwindEnded(ScriptProgram* program, size_t frame) {
    const Flags<ProgramFlag> flags = program->flags;
    interpretUnwind(program, frame);
    program->flags = flags;
}

void interpretCheckMayWait(const ScriptProgram* program) {
    if (!program->frames.empty() && program->frames.back().isCondition)
        interpretError("A condition can't wait.");
}

uint32_t interpretBeginWait(ScriptProgram* program, ProgramFlag flag) {
    program->flags.set(flag);
    program->waits.push_back({++serials->last, flag});
    return serials->last;
}

void interpretEndWait(ScriptProgram* program, uint32_t wait) {
    if (endWaitIn(program->waits, program->flags, wait)) return;
    for (ScriptFrame& frame : program->frames)
        if (endWaitIn(frame.waits, frame.flags, wait)) return;
}

void interpretEndRemoteCall(ScriptProgram* callee, ScriptFrame& frame, ScriptValue result) {
    ScriptProgram* caller = frame.caller.get();
    frame.caller.reset();
    if (!caller) return;
    if (!frame.callerWantsResult) {
        interpretEndWait(caller, frame.callerWait);
        return;
    }
    result = interpretCopyValue(callee, result, caller);
    if (endWaitIn(caller->waits, caller->flags, frame.callerWait)) {
        caller->data.push(result);
        return;
    }
    // An interrupt runs over the call: the result waits for its end.
    for (ScriptFrame& interrupted : caller->frames) {
        if (!endWaitIn(interrupted.waits, interrupted.flags, frame.callerWait)) continue;
        interrupted.results.push_back(result);
        return;
    }
}

void interpretReleaseCallers(ScriptProgram* program) {
    for (ScriptFrame& frame : program->frames)
        interpretEndRemoteCall(program, frame, ScriptValue::of(0));
}
