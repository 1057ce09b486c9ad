#include "game/ai/plan/helmsmanplans.h"

#include "game/ai/fight/orbitattack.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/flyto.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/tractor.h"

namespace {

ProcessPtr withGunner(const PlanKit& kit, ProcessPtr flight) {
    return RDisabling(std::move(flight), ShootByGunnerMode(kit.shoot));
}

// The heading and the speed are those of its first step.
ProcessPtr keepCourse(const PlanKit& kit) {
    const VectorCell direction{DVector()};
    const NumberCell speed(0);
    ProcessPtr note = shipProcess("NoteCourse", {}, {direction, speed}, [=](const ShipStep& step) {
        if (!step.first) return Status::running;
        direction.set(shipAxisZ(step.ship));
        speed.set(shipVelocityInShipFrame(step.ship).z);
        return Status::running;
    });
    return RDisabling(std::move(note), RFlyInDirection(direction, speed, kit.point, kit.heading),
                      keepClearOfPlanet(kit), helmFor(kit));
}

// Not one in tow, which would never be reached.
bool canFollow(const ShipStep& step, const Ship* target) {
    constexpr double patience = 30;  // since it was seen
    return !shipIsGoneOrHulked(target) && shipsInSamePlace(step.ship, target) &&
           target != shipGetTractorTarget(step.ship) &&
           step.agent.GetCombatEvaluation(target).getTimeSinceGlimpse() < patience;
}

// The order stands for whatever the ship targets next. Meanwhile it stays with the last target, and
// the ship comes to rest while it can't follow that.
ProcessPtr takeTarget(const ShipCell& target) {
    const auto take = [target, last = Ref(target.get())](const ShipStep& step) mutable {
        Ship* const chosen = shipTargetShip(step.ship);
        if (chosen != step.ship && !shipIsGoneOrHulked(chosen)) last = chosen;
        target.set(canFollow(step, last.get()) ? last.get() : nullptr);
        return Status::running;
    };
    return shipProcess("TakeTarget", {}, {target}, take);
}

ProcessPtr aboutTarget(const PlanKit& kit, ProcessPtr manoeuvre) {
    return withGunner(kit, RDisabling(takeTarget(kit.target), std::move(manoeuvre),
                                      keepClearOfPlanet(kit), kit.fly()));
}

// Behind the target, with room to turn away should it stop short. One that stays on the ship's own
// tail can't be got behind: in the end the ship slows down and turns its nose on it, for some
// seconds at most.
ProcessPtr pursue(const PlanKit& kit) {
    constexpr double room = 1500, patience = 30, effort = 15, near = 2, noseOn = 0.9;
    const auto fly = [=, other = kit.target, chased = 0.0](const ShipStep& step, const Pilot& pilot,
                                                           const Sighting& seen) mutable {
        const double behind = SafeDistanceFromShip(step.ship, other.get()) + room;
        DVector toOther = seen.position - pilot.position;
        const double distance = dvectorNormalize(toOther);
        const double ahead = vec3Dot(pilot.forward, toOther);
        const bool isChased = (ahead < 0 || chased > patience) && distance < near * behind &&
                              step.agent.IsEnemy(other.get());
        chased = isChased && chased < patience + effort ? chased + pilot.dt : 0;
        if (chased > patience) {
            // The player's ship turns twice as fast at a third of its speed as at rest.
            const double speed = ahead < noseOn ? pilot.topSpeed / 3 : 0;
            const DVector heading = pilot.reach(toOther);
            return Course{pilot.position + heading * (speed * pilot.dt), heading};
        }
        return shipBehindPointSolution(pilot, seen, shipExpectedSpeed(step.ship, other.get()), 0,
                                       behind)
            .course;
    };
    return solverProcessBy("HelmsmanPursue", kit.target, {kit.target}, {kit.point, kit.heading},
                           fly);
}

Plan HelmsmanFollowTargetAuxPlan(Ship* target) {
    return leafPlan("HelmsmanFollowTargetAuxPlan", ShipCell(target),
                    [](const PlanKit& kit) { return aboutTarget(kit, pursue(kit)); });
}

}  // namespace

Plan HelmsmanEvasiveManeuversPlan() {
    return leafPlan("HelmsmanEvasiveManeuversPlan", [](const PlanKit& kit) {
        return withGunner(kit, RDisabling(RFleeEnemies(kit.point, kit.heading),
                                          keepClearOfPlanet(kit), helmFor(kit)));
    });
}

Plan HelmsmanMaintainCoursePlan() {
    return leafPlan("HelmsmanMaintainCoursePlan",
                    [](const PlanKit& kit) { return withGunner(kit, keepCourse(kit)); });
}

Plan HelmsmanFollowTargetPlan(Ship* target) {
    return std::make_shared<RPlan>("HelmsmanFollowTargetPlan", PlanType::sequence,
                                   std::vector{HelmsmanFollowTargetAuxPlan(target)});
}

Plan HelmsmanOrbitEnemyPlan(Ship* target) {
    return leafPlan("HelmsmanOrbitEnemyPlan", ShipCell(target), [](const PlanKit& kit) {
        const auto orbit = [other = kit.target](const ShipStep& step, const Pilot&,
                                                const Sighting&) {
            return fastOrbitAttackSolve(step.agent, other.get());
        };
        return aboutTarget(kit, solverProcessBy("HelmsmanOrbitEnemy", kit.target, {kit.target},
                                                {kit.point, kit.heading}, orbit));
    });
}
