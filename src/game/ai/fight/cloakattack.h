// Attacks that begin under the cloak, and the ram behind a GDDS field.
#pragma once

#include "game/ai/core/process.h"

// It comes in from above, below or beside the target. It relies on a MonitorCloaking beside it.
Plan CloakFlyToSideDecloakUnloadHeaviesPlan(Ship* target);
// It comes straight in, and becomes a FightPlan once the volley is out.
Plan CloakFlyToShipDecloakUnloadWeaponsPlan(Ship* target);
Plan GDDSRamAttackPlan(Ship* target);
