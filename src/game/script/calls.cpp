#include "game/script/calls.h"

#include "base/log.h"
#include "game/script/exports.h"
#include "game/script/frames.h"
#include "game/script/interpret.h"
#include "game/script/opcodes.h"

namespace {

enum class CallKind { call, result, start, interrupt, callInterrupt };

constexpr bool takesArguments(CallKind kind) {
    return kind == CallKind::call || kind == CallKind::result || kind == CallKind::start;
}

int32_t markerOf(CallKind kind, bool imported) {
    switch (kind) {
        case CallKind::call:
        case CallKind::callInterrupt:
            return imported ? markerRemoteCalled : markerCalled;
        case CallKind::result:
            return imported ? markerRemoteForResult : markerCalledForResult;
        default:
            return imported ? markerRemoteStarted : markerStarted;
    }
}

ScriptValue valueOf(ScriptProgram* program, const ScriptArg& arg) {
    if (arg.argType == ScriptArg::string) return interpretStringValue(program, arg.text);
    return arg.argType == ScriptArg::real ? ScriptValue::of(arg.fraction)
                                          : ScriptValue::of(arg.number);
}

// What is printed lands in a window of the script, where its author may never see it.
void complain(const ScriptProgram& program, const std::string& what) {
    interpretPrintf("%s\n", what.c_str());
    logScriptError(program.name + ": " + what);
}

// Where a call goes, once it is known that it can be made.
struct Target {
    ScriptProgram* program = nullptr;
    int32_t address = 0;
    bool imported = false, critical = false;
};

Target findTarget(ScriptProgram* program, int procedure, CallKind kind, size_t count) {
    Target target;
    if (!program || static_cast<size_t>(procedure) >= program->procedures.size()) return target;
    const ProcedureEntry& entry = program->procedures[static_cast<size_t>(procedure)];
    const std::string name = interpretProcedureName(program, procedure);
    target.critical = entry.procFlags & procCritical;
    target.imported = entry.procFlags & procImported;
    if (!target.imported) {
        if (takesArguments(kind) && entry.argCount != count) {
            complain(*program, "Wrong number of args to procedure " + name);
            return {};
        }
        target.program = program;
        target.address = static_cast<int32_t>(entry.bodyAddress);
        return target;
    }
    int argCount = 0;
    target.program = exportFindProcedure(name, target.address, argCount);
    if (!target.program) {
        complain(*program, "External procedure " + name + " not found");
    } else if (takesArguments(kind) && static_cast<size_t>(argCount) != count) {
        complain(*program, "Wrong number of arguments given to " + name);
        return {};
    } else if (!takesArguments(kind) && argCount != 0) {
        complain(*program, "External procedure cannot take arguments in interrupt context");
        return {};
    }
    return target;
}

void buildFrame(ScriptProgram* caller, const Target& target, CallKind kind,
                std::span<const ScriptArg> args) {
    ScriptProgram* program = target.program;
    if (target.imported)
        interpretBuildRemoteFrame(caller, program, markerOf(kind, true));
    else
        interpretBuildFrame(program, markerOf(kind, false));
    program->pc = target.address;
    for (const ScriptArg& arg : args)
        if (arg.argType != ScriptArg::none) program->data.push(valueOf(program, arg));
    program->data.push(ScriptValue::of(static_cast<int>(args.size())));
    program->settledTop = program->data.top;
}

// From the stack of the program that has answered.
int takeResult(ScriptProgram* program, ScriptArg* result) {
    const ScriptValue value = program->data.pop();
    program->settledTop = program->data.top;
    if (value.isString()) {
        if (result) *result = ScriptArg(interpretGetString(program, value.tag, value.payload));
        return 0;
    }
    if (result && value.tag == tagFloat) *result = ScriptArg(value.fraction());
    if (result && value.tag == tagInt) *result = ScriptArg(value.number());
    return value.number();
}

int call(ScriptProgram* program, int procedure, CallKind kind, std::span<const ScriptArg> args,
         ScriptArg* result) {
    const Target target = findTarget(program, procedure, kind, args.size());
    ScriptProgram* callee = target.program;
    if (!callee || callee->killed || program->killed) return 0;
    if (!interpretHasRoom(callee, args.size())) {
        interpretPrintf("pushShortStack: Stack overflow.");
        return 0;
    }
    // Nothing runs now: what wants no answer stays with the program until scripts run again.
    const bool canRun = interpretIsEnabled() && !interpretIsAskingPredicate();
    if (kind == CallKind::result && !canRun) return 0;

    const ProgramHold hold(callee);
    const size_t index = callee->frames.size();
    buildFrame(program, target, kind, args);
    const uint32_t handle = callee->frames[index].handle;
    if (kind == CallKind::start) return 0;
    if (kind == CallKind::interrupt) {
        if (target.critical) {
            callee->flags.set(ProgramFlag::critical);
            interpretRun(callee, 0, false);
        }
        return 0;
    }

    const RunEnd end = interpretRun(callee, UINT32_MAX, true);
    if (end != RunEnd::returned && callee->flags.has(ProgramFlag::exited)) {
        interpretUnwindEnded(callee, index);
        return 0;
    }
    if (end != RunEnd::returned) {
        // It yielded or waits: it goes on in its own time, and nobody takes its result.
        if (index < callee->frames.size() && callee->frames[index].handle == handle)
            callee->frames[index].abandoned = true;
        return 0;
    }
    return kind == CallKind::result ? takeResult(callee, result) : 0;
}

}  // namespace

void interpretCallProcedure(ScriptProgram* program, int procedure,
                            std::span<const ScriptArg> args) {
    call(program, procedure, CallKind::call, args, nullptr);
}

int interpretCallProcedureResult(ScriptProgram* program, int procedure, ScriptArg* result,
                                 std::span<const ScriptArg> args) {
    return call(program, procedure, CallKind::result, args, result);
}

void interpretCallInterrupt(ScriptProgram* program, int procedure) {
    call(program, procedure, CallKind::callInterrupt, {}, nullptr);
}

void interpretStartProcedure(ScriptProgram* program, int procedure,
                             std::span<const ScriptArg> args) {
    call(program, procedure, CallKind::start, args, nullptr);
}

void interpretStartInterrupt(ScriptProgram* program, int procedure) {
    call(program, procedure, CallKind::interrupt, {}, nullptr);
}
