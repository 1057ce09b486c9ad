// Putting a ship somewhere, or pointing it somewhere, at once and without a plan.
// All of these take a null ship.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <string>
#include <string_view>

// These stop the ship. A zero direction is the world's z axis.
void shipSetPositionAndStop(Ship* ship, DVector position);
void shipPointAxis0Toward(Ship* ship, DVector direction);
void shipPointAxis1Toward(Ship* ship, DVector direction);
void shipPointAxis2Toward(Ship* ship, DVector direction);

void shipSetVelocityAIOff(Ship* ship, DVector velocity);  // in its own frame

// The bits of the rotation vector, as three hexadecimal numbers. Any other text changes nothing.
std::string shipOrientationToText(const Ship* ship);
void shipOrientationFromText(Ship* ship, std::string_view text);
