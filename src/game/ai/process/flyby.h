// Manoeuvres that set a ship up for a pass by another. Only passplans.h uses them, which no captain
// does at present.
#pragma once

#include "game/ai/process/piloting.h"

// Around the target at the present distance, and then onto the axis, which points away from the
// target toward where the pass begins.
struct FlybyApproach {
    Course course;
    double remaining = 0;  // of the way to the axis
    bool linedUp = false;
};
FlybyApproach flybyApproachSolution(const Pilot& pilot, const DVector& target, const DVector& axis);

struct FlybyWish {
    DVector direction;  // from the target to the pass point, in the target's frame
    double distance = 0, speed = 0;
};
struct FlybyPass {
    Course course;
    bool approaching = true;  // false: it gets to the pass point in this frame
};
FlybyPass shipFlybySolution(const Pilot& pilot, const Sighting& target, const FlybyWish& pass);

// Both succeed when the ship is lined up. The first also writes the seconds until then, or 1e30.
ProcessPtr RPrepareFlybyApproachC(ShipCell target, VectorCell axis, VectorCell point,
                                  VectorCell heading, NumberCell secondsLeft);
ProcessPtr RPrepareFlybyApproach(ShipCell target, VectorCell axis, Cell unused, VectorCell point,
                                 VectorCell heading);
// Beyond the pass point it lets the ship coast, and fails.
ProcessPtr RFlyByRelativePosition(ShipCell target, VectorCell direction, NumberCell distance,
                                  NumberCell speed, VectorCell point, VectorCell heading);
