#include "game/script/interpret.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/script/exports.h"
#include "game/script/frames.h"
#include "game/script/opcodes.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/dialogs.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>

namespace {

// Leaves an instruction's handler, and is caught by the run of its program.
struct ScriptFailure {};

constexpr size_t opcodeCount = 614;
constexpr int shortestCriticalRun = 3;

const Flags<ProgramFlag> stopFlags{
    ProgramFlag::exited,         ProgramFlag::failed,          ProgramFlag::halted,
    ProgramFlag::waitingForCall, ProgramFlag::waitingForChild, ProgramFlag::returned,
    ProgramFlag::yield};

struct Interpreter {
    std::array<OpcodeHandler, opcodeCount> opcodes{};
    BuiltinHooks hooks;
    ScriptProgram* current = nullptr;
    bool inPredicate = false;
    uint32_t runClock = 0;
    std::function<int(std::string_view)> output = [](std::string_view text) {
        std::fwrite(text.data(), 1, text.size(), stdout);
        return 1;
    };
    std::function<int(std::string_view)> errorOutput = winsysDebugWindowPrint;
};

ProgramState<Interpreter> state;

// For the length of a scope.
template <class T>
class Changed {
public:
    Changed(T& variable, T value) : variable_(variable), before_(std::exchange(variable, value)) {}
    ~Changed() { variable_ = before_; }
    Changed(const Changed&) = delete;
    Changed& operator=(const Changed&) = delete;

private:
    T& variable_;
    T before_;
};

// One question to the program's predicate. What waits without a budget, because game code or a
// critical section has to see its end, lets the game go on meanwhile.
bool isStillWaiting(ScriptProgram* program, bool withoutBudget) {
    interpretCheckMayWait(program);
    int answer = 0;
    if (program->waitPredicate) {
        // The predicate may be replaced while it runs.
        const WaitPredicate predicate = program->waitPredicate;
        const Changed guard(state->inPredicate, true);
        answer = predicate(*program);
    }
    if (answer == 0) {
        program->flags.clear(ProgramFlag::waiting);
        program->waitPredicate = nullptr;
        return false;
    }
    if (!withoutBudget) return true;
    if (state->hooks.pollInput) {
        const OutsideScripts outside;
        ++program->instructionDepth;
        state->hooks.pollInput();
        frameWait();
        --program->instructionDepth;
        if (inputQuitRequested()) program->flags.set(ProgramFlag::yield);
    }
    state->runClock = interpretClock();
    return true;
}

// Tells of a program that keeps the game from going on: the picture stands still meanwhile.
class LongRun {
public:
    explicit LongRun(ScriptProgram* program) : program_(program) {}

    void note() {
        constexpr uint32_t tooLong = 5000, longestRound = 1000;
        const uint32_t now = interpretClock();
        // A dialog that waited for the player is no work of the script's.
        busy_ += std::min(now - std::exchange(last_, now), longestRound);
        if (told_ || busy_ < tooLong) return;
        told_ = true;
        logScriptError(interpretProcedureAt(program_, program_->pc) +
                       " keeps the game waiting: does its loop end?");
    }

private:
    ScriptProgram* program_;
    uint32_t last_ = state->runClock, busy_ = 0;
    bool told_ = false;
};

// A critical section without end would leave the player no way out.
bool mayGoOn() {
    const OutsideScripts outside;
    Window::get().pump();
    return !inputQuitRequested();
}

void execute(ScriptProgram* program) {
    const auto pc = static_cast<uint32_t>(program->pc);
    if (program->code.size() < 2 || pc > program->code.size() - 2)
        interpretError("Bad code address %d.", program->pc);
    const unsigned word = static_cast<unsigned>(program->code[pc] << 8 | program->code[pc + 1]);
    program->pc += 2;
    program->opcode = static_cast<uint16_t>(word);
    if (!(word & 0x8000))
        interpretError("Bad opcode %x %c %d.", word, static_cast<char>(word),
                       static_cast<int>(word));
    const size_t slot = word & 0x3FF;
    const OpcodeHandler handler = slot < opcodeCount ? state->opcodes[slot] : nullptr;
    if (!handler) interpretError("Undefined opcode %x.", word);

    const size_t frames = program->frames.size();
    ++program->instructionDepth;
    handler(program);
    --program->instructionDepth;
    if (program->frames.size() <= frames) return;
    // A procedure was started meanwhile: the instruction's result waits below it.
    ScriptFrame& started = program->frames[frames];
    std::vector<ScriptValue> results;
    while (program->data.top >= program->settledTop + ScriptStack::valueSize)
        results.push_back(program->data.pop());
    started.results.insert(started.results.end(), results.rbegin(), results.rend());
}

void runInstructions(ScriptProgram* program, uint32_t count, bool called) {
    constexpr uint32_t longRun = 1 << 16;
    const bool toTheEnd = called || count == UINT32_MAX;
    LongRun run(program);
    for (uint32_t done = 1;; ++done) {
        if (done % longRun == 0) {
            if (!mayGoOn()) return;
            run.note();
        }
        const bool critical = program->flags.has(ProgramFlag::critical);
        if (!critical && count-- == 0) return;
        if (program->flags.hasAny(stopFlags) || program->killed) return;
        if (program->flags.has(ProgramFlag::waiting) &&
            isStillWaiting(program, critical || toTheEnd))
            continue;
        execute(program);
    }
}

}  // namespace

// --- Opcodes -----------------------------------------------------------------------------

void interpretAddOpcode(unsigned opcode, OpcodeHandler handler) {
    const size_t slot = opcode & ~0xFC00u;
    if (slot >= opcodeCount) {
        std::fputs("Too many opcodes!\n", stdout);
        std::exit(1);
    }
    state->opcodes[slot] = handler;
}

void interpretAddOpcodes(std::span<const OpcodeEntry> entries) {
    for (const OpcodeEntry& entry : entries) interpretAddOpcode(entry.opcode, entry.handler);
}

void interpretInitOpcodes() {
    interpretSetEnabled(1);
    interpretAddCoreOpcodes();
    interpretAddArithmeticOpcodes();
    if (state->hooks.initWindowOpcodes) state->hooks.initWindowOpcodes();
    exportRegisterKillCallback();
}

void interpretSetBuiltinHooks(const BuiltinHooks& hooks) { state->hooks = hooks; }
const BuiltinHooks& interpretGetBuiltinHooks() { return state->hooks; }

// --- Running -----------------------------------------------------------------------------

void interpret(ScriptProgram* program, int count) {
    interpretRun(program, static_cast<uint32_t>(count), false);
}

RunEnd interpretRun(ScriptProgram* program, uint32_t count, bool called) {
    if (!interpretIsEnabled() || state->inPredicate || program->killed) return RunEnd::refused;
    if (program->instructionDepth > 0 && !called) return RunEnd::refused;
    if (program->flags.hasAny(waitFlags)) return RunEnd::refused;

    const ProgramHold hold(program);
    const Changed current(state->current, program);
    // A builtin that let this run begin still names itself by its opcode.
    const Changed opcode(program->opcode, program->opcode);
    state->runClock = interpretClock();
    if (program->startTime == UINT32_MAX) program->startTime = state->runClock;
    if (program->flags.has(ProgramFlag::critical))
        count = std::max<uint32_t>(count, shortestCriticalRun);

    const int depth = program->instructionDepth;
    bool failed = false;
    try {
        runInstructions(program, count, called);
    } catch (const ScriptFailure&) {
        failed = true;
        program->instructionDepth = depth;
        program->waits.clear();
        program->flags.clear(waitFlags);
        program->flags.set({ProgramFlag::exited, ProgramFlag::failed});
    }

    const bool halted = program->flags.has(ProgramFlag::halted);
    const bool returned = program->flags.has(ProgramFlag::returned);
    if (program->flags.has(ProgramFlag::exited)) {
        interpretReleaseCallers(program);
        if (!called) interpretUnwindEnded(program, 0);
        // The parent of one that failed waits for the next slice.
        if (!failed && program->listed && program->parentWaitsForEnd)
            interpretReleaseParent(program);
    }
    if (failed) return RunEnd::failed;
    program->flags.clear({ProgramFlag::returned, ProgramFlag::yield});
    program->settledTop = program->data.top;
    return returned ? RunEnd::returned : halted ? RunEnd::halted : RunEnd::unfinished;
}

void interpretBlock(ScriptProgram* program, WaitPredicate predicate) {
    program->waitPredicate = std::move(predicate);
    program->flags.set(ProgramFlag::waiting);
}

bool interpretIsAskingPredicate() { return state->inPredicate; }
uint32_t interpretRunClock() { return state->runClock; }
ScriptProgram* interpretCurrentProgram() { return state->current; }

OutsideScripts::OutsideScripts() : current_(std::exchange(state->current, nullptr)) {}
OutsideScripts::~OutsideScripts() { state->current = current_; }

// --- Errors and output ---------------------------------------------------------------------

void interpretError(const char* format, ...) {
    debugPrint("(X) Interpreter error encountered, brace yourself.\n");
    colorFadePalette(colorGetTablePalette(), colorGetTablePalette(), 0);
    mouseShowCursor();
    interpretSetOutput(state->errorOutput);

    va_list arguments;
    va_start(arguments, format);
    const std::string description = textFormatList(format, arguments);
    va_end(arguments);
    debugPrint("  (Xa) Error description: %s\n", description.c_str());
    interpretPrintf("Error during execution: %s\n", description.c_str());
    const ScriptProgram* program = state->current;
    logScriptError(program ? interpretProcedureAt(program, program->pc) + ": " + description
                           : description);
    if (!program) {
        interpretPrintf("No current script");
        return;
    }
    interpretPrintf("Current script: %s, procedure %s", program->name.c_str(),
                    interpretProcedureAt(program, program->pc).c_str());
    throw ScriptFailure{};
}

int interpretPrintf(const char* format, ...) {
    if (!state->output) return 0;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = textFormatList(format, arguments);
    va_end(arguments);
    state->output(text);
    return static_cast<int>(text.size());
}

void interpretSetOutput(std::function<int(std::string_view)> output) {
    state->output = std::move(output);
}

void interpretSetErrorOutput(std::function<int(std::string_view)> output) {
    state->errorOutput = std::move(output);
}
