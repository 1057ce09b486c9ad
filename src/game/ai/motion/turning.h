// How far a direction gets toward a wished one in a step, under limits of rate and acceleration.
//
// All directions are unit vectors in the world. A turn brakes so that it ends on the wished one.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

DVector turnDirectionToward(const DVector& from, const DVector& wished, double dt, double rate,
                            double acceleration);
// It ends at the rate that `spin`, an angular velocity in the world, has about the turn's axis.
DVector turnDirectionTowardWithSpin(const DVector& from, const DVector& wished, double rate,
                                    double acceleration, const DVector& spin, double dt);
DVector turnDirectionTowardAtRate(const DVector& from, const DVector& wished, double rate,
                                  double dt);

// Higher on the diagonals, where pitch and yaw work together.
struct TurnLimits {
    double rate = 0, acceleration = 0;
};
TurnLimits shipTurnLimitsToward(const Ship* ship, const DVector& wished);
DVector shipReachableHeading(const Ship* ship, const DVector& wished, double dt);
DVector shipReachableHeadingWithSpin(const Ship* ship, const DVector& wished, const DVector& spin,
                                     double dt);
