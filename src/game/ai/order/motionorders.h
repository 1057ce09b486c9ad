// Orders that move a ship without starting a fight. See contract.h.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <optional>
#include <string_view>

class RShipAI;

// --- Going
bool shipGoTo(Ship* ship, Vector point);
bool orderGoTo(RShipAI* agent, DVector point);
bool orderGoToAvoidingEnemies(RShipAI* agent, DVector point);
bool orderFlyInDirection(RShipAI* agent, DVector direction, double speed);
// A zero direction is straight ahead.
bool shipOrderFlyInDirection(Ship* ship, Vector direction, float speed);
bool orderFlyToShipThenAIOff(RShipAI* agent, Ship* other);
// A body that is neither a belt nor a shell only switches the AI on.
bool orderLeaveTerrain(RShipAI* agent, std::string_view terrain);
bool orderBuzzAroundPoint(RShipAI* agent, DVector point);
bool orderBuzzAroundCurrentLocation(RShipAI* agent);
bool orderBuzzAroundShip(RShipAI* agent, Ship* other);

// --- Following
bool orderFollow(RShipAI* agent, Ship* other);
bool shipOrderFollow(Ship* ship, Ship* other);
bool orderFollowAtOffset(RShipAI* agent, Ship* leader, DVector offset);
// A position is t or b, then l or r, at least one of these, and then maybe f (fore) or a (aft).
std::optional<DVector> formationOffset(std::string_view position);
bool orderFollowAtFormationPosition(RShipAI* agent, Ship* leader, std::string_view position);
bool orderProbeFollowShip(RShipAI* agent, Ship* other, double speed);
bool shipOrderProbeFollowShip(Ship* probe, Ship* other, double speed);
// Rigidly, without flying.
bool orderXFollow(RShipAI* agent, Ship* other, double behind, double side);

// --- Orbits. Only the first is flown; the others put the ship in its place in each frame.
bool orderOrbit(RShipAI* agent, Ship* centre);
bool orderShipOrbitShip(RShipAI* agent, Ship* centre);
// No ship: its target.
bool orderShipOrbitAndFaceShip(RShipAI* agent, Ship* centre);
bool shipOrderShipOrbitShip(Ship* ship, Ship* centre, double majorAngle, double minorAngle,
                            double major, double minor, double startAngle, double period,
                            double spinAngle, double spinPeriod);
bool shipOrderShipOrbitAndFaceShip(Ship* ship, Ship* centre, double majorAngle, double minorAngle,
                                   double major, double minor, double startAngle, double period);

// --- Stopping
bool orderStop(RShipAI* agent);
bool orderStopThenAIOff(RShipAI* agent);
bool orderStopAndFace(RShipAI* agent, Ship* other);
bool orderCoastThenStop(RShipAI* agent);
bool orderXStop(RShipAI* agent);

// --- Emergencies. They leave the plan and the AI flags alone.
bool orderBreakdown(RShipAI* agent);
// After so many seconds; 0 cancels it.
RShipAI* shipSetEmergencyStop(Ship* ship, double seconds);
bool orderEmergencyStop(RShipAI* agent);
bool shipEmergencyReverse(Ship* ship);
bool orderEmergencyReverse(RShipAI* agent);
