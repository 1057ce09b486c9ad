#include "game/ai/combat/damagetotal.h"

#include "base/notyet.h"

double shipTotalDamage(const Ship*) {
    NOT_YET();
    return {};
}
