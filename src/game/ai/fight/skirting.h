// Keeps a manoeuvre above a celestial body. The helm only dodges: left to itself, it would creep
// along the surface of anything large.
//
// A planet cell without a planet means the one that is near, if there is any.
#pragma once

#include "game/ai/fight/maneuver.h"

// Distances from the body's centre.
double planetLowestOrbit(const Ship* ship, const Ship* planet);  // with room to pull up
double planetClearOrbit(const Ship* ship, const Ship* planet);   // and outside its gas

// The course around the sphere of this radius, or out of it. None while the ship is outside, and
// so is the way from it to the goal.
std::optional<Course> planetDetour(const Pilot& pilot, const Ship* planet, double radius,
                                   const DVector& goal, double speed);

// Runs after a manoeuvre that heads for the target, and overrules it where the planet is in the
// way. It dips into the gas only as far as the weapons need. Neither process ends.
ProcessPtr DetourAroundPlanet(const PlanKit& kit, ShipCell planet);
// At the angle to the line from the target, on the side away from the planet. It cloaks if it may.
ProcessPtr FlyAwayClearOfPlanet(const PlanKit& kit, ShipCell planet, double angle);
