// How a manoeuvre keeps from ramming the ship that it flies at, which the helm doesn't avoid.
#pragma once

#include "game/ai/process/piloting.h"

// The proposed direction, bent across the other's path; none unless they would soon collide. Just
// before they do, it starts an emergency turn.
std::optional<DVector> shipEvasionDirection(Ship* ship, const Sighting& other,
                                            const DVector& proposed, double dt);
// The course of that dodge. Without one, the manoeuvre keeps its own.
std::optional<Course> shipPointAlongDirection(Ship* ship, Ship* other, const DVector& proposed);

// The other's position, or a point beside it once the ship is too close to turn away.
DVector shipPassingPoint(const Ship* ship, const Ship* other);
DVector shipSidePassPoint(const Ship* ship, const Ship* other, double offset);
