#include "base/state.h"

namespace {
constinit ModuleState* firstState = nullptr;
}

ModuleState::ModuleState(StateLife life) : life_(life), next_(firstState) { firstState = this; }

void stateReset(StateLife life) {
    for (ModuleState* state = firstState; state; state = state->next_)
        if (state->life_ == life) state->reset();
}
