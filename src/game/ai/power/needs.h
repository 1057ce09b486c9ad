// What single systems need, as the AI sees it, and which are to be repaired first.
//
// The other ship may be null or gone.
#pragma once

#include "game/ai/power/grants.h"

// By damage and by what a system is worth. Both tell whether anything is damaged.
bool shipUpdateRepairPriorities(Ship* ship);
bool resourceSetRepairPriorityByDamage(Resource* resource, bool withChildren, double weight);

double shipInjuredFraction(const Ship* ship);  // of the living, the marines included

// For the commanded speed, against gravity, and for an emergency turn; all of it while it tows.
double shipImpulsePowerTarget(const Ship* ship);
// So that this much of its output is left at the other's distance; 0 beyond its reach.
double transporterPowerForTarget(const Resource* transporter, const Ship* other, double output);
bool shipEcmUsable(const Ship* ship);

void shipGrantCloakMinimum(Ship* ship, PowerBudget& budget);  // while it is in use
// Full power for aiming, else enough to see the other.
void shipGrantScannerPower(Ship* ship, const Ship* other, PowerBudget& budget);
// On the easy level, only friends of the player use damage control and ECM.
//
// Without another ship, damage control gets its minimum before all others: hurt generators would
// never give more without repairs.
void shipGrantRepairsFirst(Ship* ship, bool damaged, PowerBudget& budget);
// Damage control has had its minimum if there is no other ship.
void shipGrantDamageControlAndEcm(Ship* ship, const Ship* other, bool damaged, PowerBudget& budget);
