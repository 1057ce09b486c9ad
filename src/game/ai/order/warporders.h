// Orders that send a ship to warp. They tell whether the order was given: see contract.h. A ship
// whose drive is engaged refuses all but the last.
//
// A planet is the index of a body in its system. Where no offset comes with it, a negative one
// means the outermost.
#pragma once

#include "game/names.h"
#include "math/dvector.h"
#include "math/location.h"

#include <string_view>

class RShipAI;

bool orderWarpInDirection(RShipAI* agent, DVector direction);  // for later arrivals; no warp yet
DVector shipGetWarpDestination(const RShipAI* agent);          // that direction

// --- Within the system
bool aiWarpToLocationInSameSystem(RShipAI* agent, DVector point);  // or to a free place near it
bool shipWarpToLocationInSameSystem(Ship* ship, Vector point);
bool orderWarpToPlanetInSameSystem(RShipAI* agent, int planet, DVector offset);
bool WarpToPlanetInSameSystem(Ship* ship, int body);  // also to a belt or a nebula
bool orderWarpToDistanceFrom(Ship* ship);             // from its target

// --- To another system
bool orderWarpToPlanetInSystem(RShipAI* agent, std::string_view system, int planet);
bool shipWarpToPlanetInSystem(Ship* ship, Location location, int planet);
bool orderWarpToPlanetInAnotherSystem(RShipAI* agent, std::string_view system, int planet,
                                      DVector offset);
bool orderWarpToPlanetInAnotherQSS(RShipAI* agent, Location location, int planet, DVector offset);
bool aiWarpToPlanetInAnotherSystem(RShipAI* agent, Location location, int planet, DVector offset);
bool orderWarpToLocationInAnotherSystem(RShipAI* agent, std::string_view system, DVector point,
                                        DVector direction);
bool orderWarpToLocationInAnotherQSS(RShipAI* agent, Location location, DVector point,
                                     DVector direction);
bool aiWarpToLocationInAnotherSystem(RShipAI* agent, Location location, DVector point,
                                     DVector direction);
bool shipWarpToLocationInSystem(Ship* ship, Location location, Vector point);

// --- Wherever that is
bool shipWarpToStoredDestination(Ship* ship);
bool orderWarpToShip(Ship* ship, Ship* target);  // within 50,000 it flies there
bool shipWarpToWhereTargetShipIsWarpingTo(Ship* ship, Ship* target);
