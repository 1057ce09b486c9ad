// Power for the shield facings: their minimum, and all that they take just before a hit.
//
// Shields don't work in a nebula or a ring, and get nothing there.
#pragma once

#include "game/ai/power/grants.h"

void shipGrantShieldMinimums(Ship* ship, PowerBudget& budget);
void shipGrantMissingShieldMinimums(Ship* ship, PowerBudget& budget);  // to those that got none
// The facing under the heaviest fire comes first. In a corona all get what they can take.
void shipAllocateShieldFacings(Ship* ship, PowerBudget& budget);
