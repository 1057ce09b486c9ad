#include "game/ai/combat/fighters.h"

#include "base/notyet.h"

void launchFighter(Ship*, int, int, Ship*) { NOT_YET(); }

void retrieveFighter(Ship*, int) { NOT_YET(); }
