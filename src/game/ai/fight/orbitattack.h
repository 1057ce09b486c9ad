// A ship circles its target at speed, about the target's forward axis, and fires its broadsides.
//
// The way onto the circle is made of straight runs and arcs of the circle's own radius.
#pragma once

#include "game/ai/process/piloting.h"

struct AttackOrbit {
    DVector centre, axis;  // the axis is a unit vector; its sign doesn't matter
    double radius = 0;
};
struct OrbitStep {
    Course course;  // its heading is the tangent of the way
    DVector spin;   // at which a ship of this speed turns there; zero on a straight run
};
// The place at `length` along the way from the ship onto the orbit.
OrbitStep orbitApproach(const Pilot& pilot, const AttackOrbit& orbit, double length);

// A celestial body is circled about its up axis, clear of its gas. The target must not be null.
Course fastOrbitAttackSolve(RShipAI& agent, Ship* target);

Plan FastOrbitAttackPlan(Ship* target);

// By the guns of that side, and the shield before them.
enum class Broadside { starboard = 1, port = 2 };
Broadside shipPreferredBroadside(const Ship* ship);

void shipPlaceFacing(Ship* ship, const DVector& position, const DVector& direction);
