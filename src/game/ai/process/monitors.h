// Processes that only watch. Beside a manoeuvre in an RDisabling, they end it.
//
// Each runs until what its name tells is so. A ship that is gone is out of every range, is never
// seen, and corners nobody.
#pragma once

#include "game/ai/core/process.h"

// --- They succeed
ProcessPtr RWithinRange(ShipCell other, NumberCell range);  // by its true position
ProcessPtr ROutOfRange(ShipCell other, NumberCell range);   // by its perceived one
ProcessPtr RCanSee(ShipCell other);
ProcessPtr RAtStop();             // exactly
ProcessPtr SucceedWhenStopped();  // nearly, and never in its first step
// Game time from the first step on. A negative wait never ends.
ProcessPtr SucceedAfterWaitingNSeconds(NumberCell seconds);
ProcessPtr SucceedWhenShipNoLongerExists(ShipCell other);  // or is a hulk
ProcessPtr SucceedWhenWingmanBossDies();                   // or the ship has no leader any more

// --- They fail
// It runs from the other at full speed, and the distance hardly changes.
ProcessPtr RCantGetAwayFrom(ShipCell other);
ProcessPtr FailAfterWaitingNSeconds(NumberCell seconds);
ProcessPtr FailWhenShipNoLongerExists(ShipCell other);
ProcessPtr FailWhenShipHulked();  // the own one
ProcessPtr FailWhenWeaponsNotOperable();
