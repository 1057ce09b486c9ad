// Manoeuvres that get a ship to its target and keep it there.
#pragma once

#include "game/ai/core/process.h"

Plan FightInPlacePlan(Ship* target);        // always possible without a drive
Plan FaceAndFollowPlan(Ship* target);       // close to a target that outguns it
Plan FaceAndFollowEnemyPlan(Ship* target);  // always possible in open space
// To a place behind the target, `factor` times both radii from its hull. With a second ship, to
// the target's side that is away from that one.
Plan CircleBehindEnemyPlan(Ship* second, double factor, Ship* target);
Plan AttackFleeingEnemyPlan(Ship* target);
Plan FlyToDistantShipPlan(Ship* target, double distance);  // only from beyond that distance
