// What the manoeuvres of a fight have in common: their plan nodes, the view of the target from
// which their processes steer, and the branches that their trees share.
#pragma once

#include "game/ai/plan/builders.h"
#include "game/ai/process/piloting.h"

// A learning leaf whose rule and builder always get a target. Without one it is vetoed; if it is
// run all the same, it holds the ship's course for a frame.
Plan maneuverPlan(std::string_view name, Ship* target, PlanRule rule, TreeBuilder build);
inline Verdict anywhere(RShipAI&, Ship*) { return Verdict::choose; }  // a rule

// A ship and its target in one frame.
struct Encounter : ShipStep {
    Encounter(const ShipStep& step, Ship* other);

    Course flyAlong(const DVector& direction) const;  // turning there as fast as it can
    Course flyOrDodge(const DVector& direction) const;
    void considerEmergencyTurn() const;  // not at difficulty 0

    Ship* target;
    Pilot pilot;
    Sighting seen;
    DVector toTarget;        // a unit vector
    double distance, radii;  // between the centres; of both ships
    double speed;            // that the drive will have the power for
};

struct Steering {
    Course course;
    DVector up = {};
    Status status = Status::running;
};
// Writes the kit's cells in each frame. It holds the course while the target is gone.
ProcessPtr maneuverProcess(const char* name, const PlanKit& kit,
                           std::function<Steering(const Encounter&)> steer);

// --- Branches
ProcessPtr helmWithUp(const PlanKit& kit);  // kit.flyU() without the adjusting of flags
ProcessPtr gunsWithoutAmfp(const PlanKit& kit);
// The manoeuvre until it ends or the target is gone; in its last frame the other helm steers.
ProcessPtr maneuverTree(const PlanKit& kit, ProcessPtr maneuver, ProcessPtr lastHelm);

// --- Measures
double randomBetween(double least, double most);
double bothRadii(const PlanKit& kit);
// Whether the generators have so much left beside life support, scanners and weapons.
bool powerSuffices(Ship* ship, Ship* target, double wanted);
// What a side's firepower is worth behind a shield of this level: a fifth to all of it.
double shieldFactor(double level);

// Numbered like the facings of the shields.
enum class HullSide { none, port = 2, starboard, bottom, top };
// The up vector with which a ship on this heading turns that side to the target.
DVector upToPresent(HullSide side, const DVector& heading, const DVector& toTarget);
// The nearer of the two with which it has the target on a beam, where its broadsides bear.
DVector upForBroadside(const Encounter& now, const DVector& heading);
