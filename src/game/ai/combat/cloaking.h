// How the AI uses a cloak. Plans only request it; MonitorCloaking, which runs beside them, acts on
// a request when it may, and holds the ship to its standing orders.
#pragma once

#include "game/ai/core/process.h"

class RShipAI;

// Each takes the other back.
void shipAIRequestCloak(RShipAI* agent);
void shipAIRequestUncloak(RShipAI* agent);

ProcessPtr MonitorCloaking();  // never ends
// They make their request and succeed; the last one once the other ship is abeam, or gone.
ProcessPtr RCloakShip();
ProcessPtr RUncloakShip();
ProcessPtr RCloakShipWhenNotFacing(ShipCell other);
// Succeeds when no more time is left than the ship needs to become visible.
ProcessPtr TimeToDecloak(NumberCell secondsLeft);

bool shipOtherIsAbeam(const Ship* ship, const Ship* other);
int shipCloakFadeFrames(const Ship* ship);
double shipCloakTimeEstimate(const Ship* ship);  // seconds until it can be visible again
