// The steps that the rules of flight share. Only the motion step uses them.
#pragma once

#include "game/ai/motion/integrator.h"

// A frame's move and turn, before they become a state.
struct FlightStep {
    DVector move;  // in the world
    DMatrix orientation;
    DVector angularVelocity;

    double forwardSpeed(double dt) const { return vec3Dot(move, orientation.column(2)) / dt; }
    void setForwardSpeed(double speed, double dt) {
        move += orientation.column(2) * ((speed - forwardSpeed(dt)) * dt);
    }
};

// Where a velocity in the ship's frame and this frame's forces take it.
DVector flightDrift(Ship* ship, const DMatrix& orientation, const DVector& velocity, double dt);
// All of controlled flight but thrust: the ship turns as commanded, its forward motion follows the
// nose, and what is left sideways dies off.
FlightStep flightCoast(Ship* ship, const MotionState& now, double driveSpeed, double dt);
// As near to the wanted one as a step allows. A rate above its limit only comes down by steps.
DVector flightReachableSpin(const DVector& present, const DVector& wanted, const DVector& maxRate,
                            const DVector& maxAcceleration, double dt);

// The same for the forward speed, which is never forced back within floor and top.
struct SpeedLimits {
    double floor = 0, top = 0, acceleration = 0, deceleration = 0;
};
double flightReachableSpeed(double present, double wanted, const SpeedLimits& limits, double dt);

DMatrix flightTurned(const DMatrix& orientation, const DVector& angularVelocity, double dt);
MotionState flightFinish(const MotionState& now, const FlightStep& step, double dt);
