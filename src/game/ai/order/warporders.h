// Orders that send a ship to warp. They tell whether the order was given.
#pragma once

#include <string_view>

#include "game/names.h"
#include "math/dvector.h"
#include "math/location.h"

class RShipAI;

bool orderWarpInDirection(RShipAI* agent, DVector direction);  // for later arrivals; no warp yet

bool aiWarpToLocationInSameSystem(RShipAI* agent, DVector point);
bool orderWarpToPlanetInSameSystem(RShipAI* agent, int planet, DVector offset);
bool orderWarpToPlanetInAnotherSystem(RShipAI* agent, std::string_view system, int planet,
                                      DVector offset);
bool orderWarpToPlanetInAnotherQSS(RShipAI* agent, Location location, int planet, DVector offset);
bool orderWarpToLocationInAnotherSystem(RShipAI* agent, std::string_view system, DVector point,
                                        DVector direction);
bool orderWarpToLocationInAnotherQSS(RShipAI* agent, Location location, DVector point,
                                     DVector direction);

bool orderWarpToShip(Ship* ship, Ship* target);
bool shipWarpToWhereTargetShipIsWarpingTo(Ship* ship, Ship* target);
