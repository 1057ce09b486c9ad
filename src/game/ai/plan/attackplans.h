// The simple ways to attack, one manoeuvre each. A captain's whole fight is in fight/.
//
// Those that orders give never end: when the target is gone, the ship comes to rest.
#pragma once

#include "game/ai/core/plan.h"
#include "game/weapon/shootflags.h"

class RShipAI;

// --- Nose on the target, each closer to it than the one before
Plan DumbAttackPlan(Ship* target);
Plan FollowAndShootPlan(Ship* target);
Plan JustStickToTargetShipPlan(Ship* target);
Plan StickToTargetShipPlan(Ship* target);  // for a while; then it breaks off, and ends

// --- From a standstill. The forward weapons fire, whichever arcs are named.
Plan FaceAndShootPlan(ShootFlags flags, Ship* target);
Plan FaceAndShootPlan2(Ship* target, ShootFlags flags);  // a fight's choice
Verdict FaceAndShootVetoMandate(RShipAI& agent, Ship* other);
Plan LastStandPlan(Ship* target);  // a fight's choice, for a ship without a drive

// --- Spinning, at whatever enemy is in reach. The target may be null.
Plan SpinAndShootPlan(Ship* target, double rate);
Plan SpinInPlaceAndShootPlan(double rate);
// When the gap to the target, or without one to any enemy, is below the distance.
Plan SpinAndShootAndBlowUpPlan(Ship* target, double rate, double distance);

// --- At the cost of the ship
Plan BlowUpNearEnemyPlan(Ship* target);
Plan RamAttackPlan(Ship* target);
