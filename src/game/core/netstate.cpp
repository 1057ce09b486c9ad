#include "game/core/netstate.h"

#include "base/state.h"

namespace {
ProgramState<NetState> state;
}

NetState& netState() { return *state; }
