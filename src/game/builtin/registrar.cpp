#include "game/builtin/registrar.h"

#include "base/log.h"
#include "base/state.h"
#include "game/hud/keys/scriptkeys.h"
#include "game/builtin/table.h"
#include "game/core/namedevents.h"
#include "game/screen/dialog.h"
#include "game/screen/screeninput.h"
#include "game/script/arrays.h"
#include "game/station/library.h"

#include <set>

namespace {

struct Registrar {
    int score = 0;
    std::set<uint16_t> missed;  // builtins without a body that a script has called
};

ProgramState<Registrar> state;

void withoutBody(ScriptProgram* program) {
    const BuiltinRow& row = *builtinFind(program->opcode);
    if (state->missed.insert(row.opcode).second && !row.name.empty())
        logLine("%s: %s does nothing yet", program->name.c_str(), row.name.data());
    const int count = row.arguments >= 0 ? row.arguments : program->data.pop().number();
    for (int i = 0; i < count; ++i) program->data.pop();
    if (row.hasResult) pushResult(program, 0);
}

// Nine ship builtins and one of the mouse were never anything but a name.
void notDefined(ScriptProgram* program) { interpretError("%s not defined", builtinName(program)); }

constexpr unsigned firstGameBuiltin = 0x80A1;

void addBodiless(unsigned first, unsigned last) {
    for (const BuiltinRow& row : builtinTable())
        if (row.opcode >= first && row.opcode < last) interpretAddOpcode(row.opcode, withoutBody);
}

}  // namespace

void builtinsInstall() {
    interpretSetBuiltinHooks({
        .initWindowOpcodes = interpretInitWindowOpcodes,
        .tick = windowBuiltinsTick,
        .forgetKeys = scriptKeysForgetProgram,
        .forgetProgram = windowBuiltinsForgetProgram,
        .shutdown = windowBuiltinsShutdown,
        .pollInput = nwinPollInput,
    });
}

void interpretInitWindowOpcodes() {
    scriptKeysSetEnabled(1);
    nwinAddKeyFilter(scriptKeyFilter);
    addBodiless(0x804C, firstGameBuiltin);
    interpretAddOpcodes(windowBuiltins());
    interpretAddOpcodes(regionBuiltins());
    interpretAddOpcodes(inputBuiltins());
    interpretAddOpcodes(soundBuiltins());
    interpretAddOpcode(0x8091, notDefined);
    nevs_initonce();
    interpretInitGameOpcodes();
    dialogInit();
}

void interpretInitGameOpcodes() {
    addBodiless(firstGameBuiltin, 0x8266);
    for (unsigned opcode = 0x80AE; opcode <= 0x80B6; ++opcode)
        interpretAddOpcode(opcode, notDefined);
    interpretAddOpcodes(controlBuiltins());
    libraryFreeAll();
    dialogSetChoiceHook(scoreAddChoice);
    state->score = 0;
}

void windowBuiltinsTick() { nevs_update(); }

// The handlers of all ships' ends belong to programs; they are ProcRefs, which know by themselves.
void windowBuiltinsForgetProgram(ScriptProgram*) {}

void windowBuiltinsShutdown() {
    dialogShutdown();
    gameBuiltinsCleanup();
    windowBuiltinsStopSounds();
    nevs_free();
}

void gameBuiltinsCleanup() {
    libraryFreeAll();
    arrayFreeAll();
}

void scoreAddChoice(std::string_view, int, int score) { state->score += score; }
int scoreGet() { return state->score; }
void scoreSet(int score) { state->score = score; }
