// A ship circles its target at speed, about the target's forward axis, and fires its broadsides.
#pragma once

#include "game/ai/process/piloting.h"

struct OrbitAttackStep {
    Course course;
    DVector towardTarget;
};
// A celestial body is circled about its up axis, clear of its gas. The target must not be null.
OrbitAttackStep fastOrbitAttackSolve(RShipAI& agent, Ship* target);

Plan FastOrbitAttackPlan(Ship* target);
