// Plans that beam marines to another ship, and fetch them back.
//
// The ship closes in, shoots down the shield that faces it, and holds its fire while it beams.
#pragma once

#include "game/ai/core/process.h"

// Ends when the target is captured or gone, or when there is nobody left to take it.
Plan BoardShipPlan(Ship* target);
// Afterwards it loiters about the second ship, or else where it is. With `shoots` 0 it waits for
// the shield to fall.
Plan BoardShipThenLoiterPlan(Ship* target, Ship* second, int shoots);
Plan CaptureShipPlan(Ship* target, Ship* leader);  // a wingman's: it returns to its leader
Plan TransportToShipPlan(Ship* other);             // without a shot
Plan RetrieveBoardingPartyPlan(Ship* other);

// A choice in a fight: a raid on one of the target's systems.
Plan BoardingPartyAttackResourcePlan(Ship* target);
