// Orders to fight, to lie in wait and to flee. See contract.h.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"
#include "math/dvector.h"

#include <string_view>

class RShipAI;

// --- Attacking. Without a target the first waits for any enemy.
bool orderAttack(RShipAI* agent, Ship* target);
bool orderAttackInitiallyCloaked(RShipAI* agent, Ship* target);
bool orderAttackEngineering(RShipAI* agent, Ship* target);
bool orderAttackImpulse(RShipAI* agent, Ship* target);
bool orderAttackWarp(RShipAI* agent, Ship* target);
bool orderDumbAttack(RShipAI* agent, Ship* target);
bool orderFaceAndFollow(RShipAI* agent, Ship* target);
bool orderFaceAndShoot(RShipAI* agent, Ship* target);
bool orderFollowAndShoot(RShipAI* agent, Ship* target);
bool orderStickTo(RShipAI* agent, Ship* target);
bool orderSearchForCloakedShip(RShipAI* agent, Ship* target);
bool orderBlowUpNear(RShipAI* agent, Ship* target);
bool orderCrashInto(RShipAI* agent, Ship* other);
bool orderRamAttack(RShipAI* agent, Ship* target);
bool orderGDDSRamAttack(RShipAI* agent, Ship* target);
// These need no target.
bool orderSpinAndShoot(RShipAI* agent, Ship* target, double rate);
bool orderSpinInPlaceAndShoot(RShipAI* agent, double rate);
bool orderSpinAndShootAndBlowUp(RShipAI* agent, Ship* target, double rate, double distance);

// --- Fighting near a planet. No planet is the nearest one.
bool orderDiveAtNearPlanet(RShipAI* agent, Ship* target, Ship* planet);
bool orderStickToNearPlanet(RShipAI* agent, Ship* target, Ship* planet);
bool orderFlyAwayNearPlanet(RShipAI* agent, Ship* target, Ship* planet);
bool orderLookForEnemyNearPlanet(RShipAI* agent);

// --- Only shooting: the helm stays with whoever has it.
bool orderShootAt(RShipAI* agent, Ship* target);
bool orderBlindlyShoot(RShipAI* agent);
bool orderShootPhaser1x(RShipAI* agent, Ship* target, ShootFlags flags);
bool orderShootPhoton1x(RShipAI* agent, Ship* target, ShootFlags flags);
bool orderAllButArcGunning(RShipAI* agent, Shoot arc);

// --- Holding and boarding
bool orderTractor(RShipAI* agent, Ship* other);
bool orderTractorAndPummel(RShipAI* agent, Ship* other);
bool orderTractorAndGoToPoint(RShipAI* agent, Ship* other, DVector point);
bool orderTractorFight1(RShipAI* agent, Ship* other);
bool orderWebShip(RShipAI* agent, Ship* other);
bool orderBoard(RShipAI* agent, Ship* target, Ship* second, int kind);
bool orderTransportCrew(RShipAI* agent, Ship* other);
// Only a party with wounded is fetched.
bool orderGetBoardingParty(RShipAI* agent, Ship* other);

// --- Guarding and waiting
bool orderDefend(RShipAI* agent, Ship* other);
// A body that is neither a belt nor a shell of gas only switches the AI on.
bool orderDefendTerrain(RShipAI* agent, std::string_view terrain, double startAttack,
                        double breakOff, DVector point);
bool orderWait(RShipAI* agent);
bool orderWaitAfar(RShipAI* agent);
bool orderWaitUntilWithin(RShipAI* agent, double distance);
bool orderWaitInOrbit(RShipAI* agent, Ship* centre);
bool orderWaitInOrbitForEnemyToGetClose(RShipAI* agent, Ship* centre, double distance);

// --- Fleeing
bool orderFleeEnemies(RShipAI* agent);
bool orderFleeShip(RShipAI* agent, Ship* other);
bool orderHideBehindPlanet(RShipAI* agent, Ship* other);
bool orderPolarRetreat(RShipAI* agent, Ship* other);

// --- A carrier's fighters. The carrier keeps its plan.
bool orderLaunchFighter(RShipAI* agent, int index, int order, Ship* target);
bool orderRetrieveFighter(RShipAI* agent, int index);
