// A carrier's fighters leave their bays and come back.
//
// A fighter in its bay is hidden. One that is out is a wingman of its carrier.
#pragma once

#include "game/ai/core/process.h"

// Scripts and menus pass these as numbers.
enum FighterOrder : int {
    fighterAttack,
    fighterCapture,
    fighterDefend,
    fighterBreakAndAttack,
    fighterFormUp,  // and cease fire
};

// Without a target, or with the carrier as one, the order is about the carrier's target. Fighters
// that share a bay leave it one after the other.
void launchFighter(Ship* carrier, int index, int order, Ship* target);
void retrieveFighter(Ship* carrier, int index);

// A choice in a fight: mandated when the carrier is about to follow the target into warp.
Plan RetrieveFightersPlan(Ship* target);
