// The processes that share out an AI ship's power. A plan runs one beside its manoeuvre; each frame
// it sets all requests and priorities for that situation (allocation.h). None of them ends.
//
// The other ship may be gone, and its cell missing.
#pragma once

#include "game/ai/core/process.h"
#include "game/ai/motion/agentmotion.h"

ProcessPtr PowerManagementWhileFlyingAwayFrom(ShipCell other);
ProcessPtr PowerManagementWhileFightingInPlace(ShipCell enemy);
ProcessPtr PowerManagementWhileGoingTowardsEnemy(ShipCell enemy);
// As when fighting in place, until the other's facing shield is down.
ProcessPtr PowerManagementWhileBoarding(ShipCell other);
ProcessPtr PowerManagementWhileTractoring(ShipCell other);
ProcessPtr PowerManagementWhileSearchingForCloakedShip(ShipCell other);
ProcessPtr PowerManagementWhileFightingTractoring(ShipCell enemy);
ProcessPtr PowerManagementWhileUsingGDDS(ShipCell target);
ProcessPtr PowerManagementWhileWarping();
// As when flying away, but with the shields down if the ship has that order.
ProcessPtr PowerManagementWhileWaiting();
// As when warping, but only while the cell holds 0.
ProcessPtr MonitorPowerForNonPlayerOnly(IntCell isPlayer);

ProcessPtr powerManagement(PowerMode mode, ShipCell other = {});  // the one of that mode
