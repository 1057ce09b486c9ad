#include "game/ai/combat/fighters.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"

void launchFighter(Ship*, int, int, Ship*) { NOT_YET(); }

void retrieveFighter(Ship*, int) { NOT_YET(); }

Plan RetrieveFightersPlan(Ship*) {
    NOT_YET();
    return std::make_shared<RPlan>("RetrieveFightersPlan");
}
