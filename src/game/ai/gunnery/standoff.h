// Turning in a fight: when to break away, when to throw the ship around, and when two ships only
// circle each other.
#pragma once

#include "game/names.h"

class RShipAI;

// The distance at which the turn has to begin that clears the other ship; 0 when they don't close.
double shipTurnStandoffDistance(const Ship* ship, const Ship* other, double clearance);
void shipAIConsiderEmergencyTurn(RShipAI* agent, Ship* other);
// For a long time the ship has flown near its target without getting it before its nose.
bool turningWarDetect(const Ship* ship, const Ship* target);
