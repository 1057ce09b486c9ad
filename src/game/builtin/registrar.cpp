#include "game/builtin/registrar.h"

#include "game/builtin/score.h"
#include "game/builtin/table.h"
#include "game/core/namedevents.h"
#include "game/hud/keys/scriptkeys.h"
#include "game/screen/dialog/conversation.h"
#include "game/screen/screeninput.h"
#include "game/script/arrays.h"
#include "game/station/library.h"

#include <algorithm>

namespace {

int popCount(ScriptProgram* program) {
    const ScriptValue count = program->data.pop();
    if (!count.isInt()) interpretError("Invalid number of elements given to region");
    if (count.number() > 0 &&
        static_cast<uint32_t>(count.number()) > program->data.top / ScriptStack::valueSize)
        interpretError("\nStack underflow long.");
    return std::max(count.number(), 0);
}

void dispatch(ScriptProgram* program) {
    const BuiltinRow& row = *builtinFind(program->opcode);
    const Arguments arguments(program, row.name.data(),
                              row.arguments == countOnTop ? popCount(program) : row.arguments);
    if (row.handler) row.handler(arguments);
    if (row.gives == Gives::result) program->data.push(arguments.given());
}

constexpr unsigned firstGameBuiltin = 0x80A1;

void addRows(unsigned first, unsigned last) {
    for (const BuiltinRow& row : builtinTable())
        if (row.opcode >= first && row.opcode < last) interpretAddOpcode(row.opcode, dispatch);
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
    addRows(firstBuiltin, firstGameBuiltin);
    nevs_initonce();
    interpretInitGameOpcodes();
    dialogInit();
}

void interpretInitGameOpcodes() {
    addRows(firstGameBuiltin, lastBuiltin + 1);
    libraryFreeAll();
    dialogSetChoiceHook(scoreAddChoice);
    scoreSet(0);
    scriptHandlersInstall();
}

void windowBuiltinsTick() { nevs_update(); }

// Nothing to do: the handlers are ProcRefs, which empty themselves when their program ends.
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
