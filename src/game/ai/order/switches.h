// Orders that switch one habit of an agent, or the AI itself, and reports for the debug output.
// None of them installs a plan. See contract.h.
#pragma once

#include "game/names.h"

class RShipAI;

bool orderAIOn(RShipAI* agent);
// Drops the plans, and lets the ship drift without spin.
bool orderAIOff(RShipAI* agent);

bool orderCollisionAvoidanceOff(RShipAI* agent);
bool orderCollisionAvoidanceOn(RShipAI* agent);
bool orderShotCollisionAvoidanceOff(RShipAI* agent);
bool orderShotCollisionAvoidanceOn(RShipAI* agent);
bool orderExclusiveTargetOn(RShipAI* agent);
bool orderExclusiveTargetOff(RShipAI* agent);
bool orderImmovable(RShipAI* agent);
bool orderMovable(RShipAI* agent);
bool orderRealPhysics(RShipAI* agent);
bool orderPhonyPhysics(RShipAI* agent);
bool orderUnaffectedByGravity(RShipAI* agent);
bool orderAffectedByGravity(RShipAI* agent);
bool orderUnaffectedByTractoring(RShipAI* agent);
bool orderAffectedByTractoring(RShipAI* agent);
bool orderFollowEnemyIntoInSystemWarp(RShipAI* agent);  // this and the next always answer true
bool orderDontFollowEnemyIntoInSystemWarp(RShipAI* agent);
bool orderShieldsDownWhileWaiting(RShipAI* agent);
bool orderShieldsUpWhileWaiting(RShipAI* agent);
bool orderFollowEnemiesOutOfSystem(RShipAI* agent, bool follow);
bool orderWarpingAllowed(RShipAI* agent, bool allowed);
bool orderIgnoreCollisionsWith(RShipAI* agent, Ship* other);
bool orderClearIgnoreCollisions(RShipAI* agent);

bool orderCloak(RShipAI* agent);
bool orderUncloak(RShipAI* agent);
bool orderStayCloaked(RShipAI* agent);
bool orderStayUncloaked(RShipAI* agent);
bool orderCloakAtWill(RShipAI* agent);

bool orderLearn(RShipAI* agent, bool learn);
bool orderSaveAI(RShipAI* agent, bool save);
bool orderRewardAI(RShipAI* agent, double amount);

// --- Reports. Those of the target need one.
void printCurrentPlan(const Ship* ship);
bool orderPrintCurrentPlan(RShipAI* agent);
bool orderJamTeam(RShipAI* agent);
bool orderJamTeamMyTarget(RShipAI* agent);
bool orderCrewInfo(RShipAI* agent, Ship* ship);
