#include "game/builtin/score.h"

#include "base/state.h"

namespace {

struct Score {
    int value = 0;
};
ProgramState<Score> score;

}  // namespace

void scoreAddChoice(std::string_view, int, int worth) { score->value += worth; }
int scoreGet() { return score->value; }
void scoreSet(int value) { score->value = value; }
