#include "game/ai/core/difficulty.h"

#include "base/state.h"
#include "game/ship/systems/curves.h"

#include <algorithm>
#include <utility>

namespace {

struct Difficulty {
    int level = 0;
};
ProgramState<Difficulty> difficulty;

}  // namespace

int GetAIDifficulty() { return difficulty->level; }

void SetAIDifficulty(int level) {
    level = std::clamp(level, 0, GetMaxAIDifficulty());
    if (std::exchange(difficulty->level, level) != level) shipsApplyDifficulty();
}
