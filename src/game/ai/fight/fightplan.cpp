#include "game/ai/fight/fightplan.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

Plan FightPlan(Ship*, std::string_view) {
    NOT_YET();
    return std::make_shared<RPlan>("FightPlan");
}
