#include "game/zrnet/lobby/settings.h"

#include "base/state.h"

namespace {
ProgramState<GameSettings> current;
}

GameSettings& gameSettings() { return *current; }
