#include "game/hud/keys/scriptkeys.h"

#include "base/state.h"
#include "game/hud/keys/scriptmenu.h"

#include <array>

namespace {

struct ScriptKeys {
    std::array<ProcRef, 256> keys;
    ProcRef all;
    bool enabled = true;
};

ProgramState<ScriptKeys> state;

bool take(const ProcRef& key) {
    if (!key) return false;
    if (key.procedure() != 0) key.start();
    return true;
}

}  // namespace

void scriptKeysSetEnabled(int enabled) { state->enabled = enabled != 0; }

int scriptKeyFilter(int code) {
    if (!state->enabled || keyScriptMenuIsOpen() || code < 0 || code > 255) return 0;
    return take(state->all) || take(state->keys[static_cast<size_t>(code)]);
}

void scriptKeyBind(int key, ScriptProgram* program, int procedure) {
    ProcRef& slot = key == scriptKeyAll ? state->all : state->keys.at(static_cast<size_t>(key));
    slot = ProcRef(program, procedure);
}

void scriptKeysForgetProgram(ScriptProgram* program) {
    const auto forget = [program](ProcRef& key) {
        if (key.program() == program) key = {};
    };
    for (ProcRef& key : state->keys) forget(key);
    forget(state->all);
}
