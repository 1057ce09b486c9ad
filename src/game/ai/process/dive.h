// The usual attack run: a dive straight at the target, and then a veer, which is an arc toward the
// target's tail and a straight line away.
//
// All of these hold the ship's course while the target is gone.
#pragma once

#include "game/ai/process/piloting.h"

struct DiveStep {
    Course course;         // its heading is the line of sight
    bool arrived = false;  // at the dive's distance, in this frame
};
// The distance is from centre to centre, and is reached at the end speed.
DiveStep diveSolution(const Pilot& pilot, const DVector& target, double distance, double cruise,
                      double endSpeed);

struct VeerWish {
    double radius = 0, angle = 0, speed = 0;  // of the turn; the angle is between 0 and pi
    double startDistance = 0;                 // from the target
};
// What a veer keeps from step to step.
struct Veer {
    Veer(const Pilot& pilot, const Sighting& target);

    DVector sight, side;   // the first line of sight, and across it toward the target's tail
    bool leaving = false;  // on the straight line, for good
};
struct VeerStep {
    Course course;
    bool onArc = false;  // else the heading may be more than the ship can turn to
};
VeerStep veerSolution(const Pilot& pilot, const DVector& target, const VeerWish& wish, Veer& veer);

// Ends early enough to turn away, and has a cloaked ship visible by then.
ProcessPtr REvasiveDive(ShipCell target, NumberCell distance, NumberCell endSpeed, VectorCell point,
                        VectorCell up, VectorCell heading);
// Cloaks when it may, and succeeds when the ship is well away.
ProcessPtr REvasiveVeer(ShipCell target, NumberCell radius, NumberCell angle, NumberCell speed,
                        NumberCell startDistance, VectorCell point, VectorCell heading,
                        VectorCell side);

// The same two without any thought of the cloak or of the ship's turn limits.
ProcessPtr RDiveDirectlyAt(ShipCell target, NumberCell distance, NumberCell endSpeed,
                           VectorCell point, VectorCell heading);
ProcessPtr RVeerAway(ShipCell target, NumberCell radius, NumberCell angle, NumberCell speed,
                     NumberCell startDistance, VectorCell point, VectorCell heading,
                     VectorCell side);
// At full speed to a point at the distance from the target, on the side of its tail.
ProcessPtr RDiveToSide(ShipCell target, NumberCell distance, VectorCell point, VectorCell heading);
