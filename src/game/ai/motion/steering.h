// The AI's helm: from where a ship should be after this frame, and where it should face, to its
// commanded velocities. The processes that do this for a plan are in process/helm.h.
#pragma once

#include "base/flags.h"
#include "game/ai/motion/integrator.h"

#include <cstdint>

// In the world.
struct Course {
    DVector point;
    DVector heading;  // of any length; zero keeps the present one
};

// Either kind of avoidance also avoids celestial bodies and rocks.
enum class SteerFlag : uint32_t { avoidShips = 1, avoidShots = 2, reachableHeading = 4 };

// The reference, which may be null, is the ship that the motion is relative to: it isn't avoided.
// Both put the ship under the AI's control. The first banks into turns; the second rolls toward
// `up`, and not at all when that is zero.
void shipSteer(Ship* ship, const Ship* reference, Course course, Flags<SteerFlag> flags);
void shipSteerWithUp(Ship* ship, const Ship* reference, Course course, const DVector& up,
                     Flags<SteerFlag> flags);
// At once and at rest, with its up axis as near to the reference's as can be.
void shipTeleportTo(Ship* ship, const Ship* reference, const DVector& point,
                    const DVector& direction);

struct SteeringLimits {
    double maxSpeed = 0;
    DVector maxAcceleration, minAcceleration;
    DVector maxAngularVelocity, maxAngularAcceleration;
    bool limitLinear = true;
};
SteeringLimits shipSteeringLimits(const Ship* ship);

struct HelmCommand {
    DVector velocity, angularVelocity;  // in the ship's frame; without roll
    DMatrix orientation;                // after this frame's turn
};
HelmCommand shipRateLimitedVelocity(const MotionState& now, const SteeringLimits& limits, double dt,
                                    const Course& course);

// Roll rates. `turned` is the orientation after this frame's turn.
double shipAngularRateFromHeading(const Ship* ship, const DMatrix& present, const DMatrix& turned,
                                  const Ship* reference, double dt);
double shipRollRateToward(const Ship* ship, const DMatrix& turned, double dt, const DVector& up);
