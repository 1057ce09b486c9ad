// Orders for a ship's gunner and helmsman, for wingmen and for squadrons. See contract.h.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <span>

class RShipAI;

// --- The gunner. A plan that has one already goes on.
bool shipCurrentPlanIsCrewStation(const Ship* ship);
bool orderGunnerFireOnTargetOnly(RShipAI* agent);
bool orderGunnerFireAtAnyEnemy(RShipAI* agent);
bool orderGunnerCeaseFire(RShipAI* agent);
bool orderTailGunner(RShipAI* agent);
bool orderGunnerWithoutHelmsman(RShipAI* agent);
bool shipOrderGunnerFireOnTargetOnly(Ship* ship);
bool shipOrderGunnerFireAtAnyEnemy(Ship* ship);
bool shipOrderGunnerCeaseFire(Ship* ship);
bool shipOrderGunnerWithoutHelmsman(Ship* ship);

// --- The helmsman, who takes no order at warp
bool orderHelmsmanEvasiveManeuvers(RShipAI* agent);
bool orderHelmsmanMaintainCourse(RShipAI* agent);
bool orderHelmsmanFollowTarget(RShipAI* agent);
bool orderHelmsmanOrbitTarget(RShipAI* agent);
bool shipOrderHelmsmanEvasiveManeuvers(Ship* ship);
bool shipOrderHelmsmanMaintainCourse(Ship* ship);
bool shipOrderHelmsmanFollowTarget(Ship* ship);
bool shipOrderHelmsmanOrbitTarget(Ship* ship);

// --- Wingmen
bool orderAddWingman(RShipAI* leader, Ship* wingman);
bool orderDeleteWingman(RShipAI* agent);
// Leader and offset count only for a ship that is nobody's wingman.
bool orderRemainInFormation(RShipAI* agent, Ship* leader, DVector offset);
bool orderWingmanBreakAndAttack(RShipAI* wingman);
// The object of these is the leader's target.
bool orderWingmanAttack(RShipAI* leader, Ship* wingman);
bool orderWingmanCapture(RShipAI* leader, Ship* wingman);
bool orderWingmanDefend(RShipAI* leader, Ship* wingman);
// It has marines that can be sent, or they are there.
bool shipWingmanCanCapture(const Ship* wingman, const Ship* target);
// These return false, and do nothing, with a ship that has no leader or that another machine
// drives.
bool shipOrderWingmanRemainInFormation(Ship* wingman);
bool shipOrderWingmanCeasefire(Ship* wingman);
bool shipOrderWingmanBreakAndAttack(Ship* wingman);
bool shipOrderWingmanAttackLeaderTarget(Ship* wingman);
bool shipOrderWingmanCaptureLeaderTarget(Ship* wingman);  // where it can
bool shipOrderWingmanDefendLeaderTarget(Ship* wingman);

// --- Squadrons. Missing members are skipped.
bool createSquadron(Ship* leader, std::span<Ship* const> members);
