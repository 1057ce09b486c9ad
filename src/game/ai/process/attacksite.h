// Ways to an attack site: a point at a distance from the target, in a direction that turns with it.
//
// The ship gets there on an arc that ends with its nose on the target. All of these hold the
// ship's course while the target is gone. Only passplans.h uses them, which no captain does at
// present.
#pragma once

#include "game/ai/process/piloting.h"

struct AttackSite {
    DVector direction;  // in the target's frame, of any length; zero is toward the ship
    double distance = 0, arcRadius = 0;
};
struct SiteStep {
    Course course;
    double remaining = 0;    // of the way to the site
    bool withinArc = false;  // inside its circle
    bool passed = false;     // the site, in this frame
};
// At the arc's speed through the site; a quarter turn beyond it the way goes straight on.
SiteStep flyThroughSiteSolution(const Pilot& pilot, const Sighting& target, const AttackSite& site);
// Slowing to a creep at the site.
SiteStep stopAtSiteSolution(const Pilot& pilot, const Sighting& target, const AttackSite& site);

// Both succeed at the site. The first also writes the seconds until then, or 1e30; the second asks
// to decloak when the ship is near.
ProcessPtr RFlyToAttackSite(ShipCell target, NumberCell distance, NumberCell arcRadius,
                            VectorCell direction, VectorCell point, VectorCell heading,
                            NumberCell secondsLeft);
ProcessPtr RStickToAttackSite(ShipCell target, NumberCell distance, NumberCell arcRadius,
                              VectorCell direction, VectorCell point, VectorCell heading);

// Onto an axis that points away from the target, in the world, by an arc of the radius that meets
// it two radii out. It succeeds when the ship flies down the axis from there.
ProcessPtr RPrepareFlybyApproachB(ShipCell target, VectorCell axis, NumberCell radius,
                                  VectorCell point, VectorCell heading);
