#include "game/script/scripthandlers.h"

#include "base/state.h"

namespace {

ProgramState<ScriptHandlers> handlers;

}  // namespace

ScriptHandlers& scriptHandlers() { return *handlers; }
