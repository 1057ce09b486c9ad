// The motion step: once a frame it turns a ship's commanded velocities, and all that pushes it,
// into its next state.
//
// Every ship of this machine moves by it, the player's too, right after its AI has run. A ship
// that nobody drives, or that is disabled or broken down, drifts.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

struct MotionState {
    DVector position;
    DVector velocity, acceleration;  // in the ship's frame
    DMatrix orientation;
    DVector angularVelocity;  // in the ship's frame
};

void shipUpdateMotion(Ship* ship);

MotionState shipPresentMotion(const Ship* ship);
MotionState shipIntegrateMotion(Ship* ship);  // the next state, not stored yet
// Uses up this frame's pushes and predicts the path anew. A state that is not finite is refused.
void shipSetMotionState(Ship* ship, const MotionState& state);

void shipAddExtraVelocityForce(Ship* ship, double dt);
