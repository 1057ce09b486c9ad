// Attacks that begin under the cloak, and the ram behind a GDDS field.
#pragma once

#include "game/ai/process/piloting.h"

// Where a ship of this speed turns in, far enough from the target to decloak on the way: above or
// below it, or beside one that rolls.
struct SidePoint {
    DVector point, direction;  // the latter from the target
    double distance = 0;
};
SidePoint cloakSidePoint(const Ship* ship, double speed, const Ship* target, const Sighting& seen);

// For the time in which the heavy weapons recharge. It relies on a MonitorCloaking beside it.
Plan CloakFlyToSideDecloakUnloadHeaviesPlan(Ship* target);
// It comes straight in, and becomes a FightPlan once the volley is out.
Plan CloakFlyToShipDecloakUnloadWeaponsPlan(Ship* target);
Plan GDDSRamAttackPlan(Ship* target);
