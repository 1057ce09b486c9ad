#include "game/ai/fight/maneuver.h"

#include "game/ai/core/difficulty.h"
#include "game/ai/core/random.h"
#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/power/weaponpower.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/pursuit.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "math/interpolate.h"
#include "math/rotation.h"

Plan maneuverPlan(std::string_view name, Ship* target, PlanRule rule, TreeBuilder build) {
    return learningPlan(
        name, ShipCell(target),
        [rule = std::move(rule)](RShipAI& agent, Ship* other) {
            return shipIsValid(other) ? rule(agent, other) : Verdict::veto;
        },
        [build = std::move(build)](const PlanKit& kit) {
            return shipIsGoneOrHulked(kit.target.get()) ? RDisabling(helmFor(kit), RSucceed())
                                                        : build(kit);
        });
}

Encounter::Encounter(const ShipStep& step, Ship* other)
    : ShipStep(step),
      target(other),
      pilot(step),
      seen(perceive(step.agent, other)),
      toTarget(unitOr(seen.position - pilot.position, pilot.forward)),
      distance(vec3dLength(seen.position - pilot.position)),
      radii(pilot.radius + seen.radius),
      speed(shipExpectedSpeed(step.ship, other)) {}

Course Encounter::flyAlong(const DVector& direction) const {
    const DVector heading = pilot.reach(direction);
    return {pilot.position + heading * (speed * dt), heading};
}

Course Encounter::flyOrDodge(const DVector& direction) const {
    const std::optional<Course> dodge = shipDodgeUnlessHeavier(ship, target, direction);
    return dodge ? *dodge : flyAlong(direction);
}

void Encounter::considerEmergencyTurn() const {
    if (GetAIDifficulty() > 0) shipAIConsiderEmergencyTurn(&agent, target);
}

ProcessPtr maneuverProcess(const char* name, const PlanKit& kit,
                           std::function<Steering(const Encounter&)> steer) {
    const auto step = [target = kit.target, out = CourseCells{kit.point, kit.heading}, up = kit.up,
                       steer = std::move(steer)](const ShipStep& now) {
        const Steering steering =
            target.get() ? steer(Encounter(now, target.get())) : Steering{Pilot(now).hold()};
        out.set(steering.course);
        up.set(steering.up);
        return steering.status;
    };
    return shipProcess(name, {kit.target}, {kit.point, kit.up, kit.heading}, step);
}

ProcessPtr helmWithUp(const PlanKit& kit) {
    return UpdateShipCoordsPYZ(kit.target, kit.point, kit.up, kit.heading, kit.flags);
}

ProcessPtr gunsWithoutAmfp(const PlanKit& kit) {
    return RDisabling(RShootAtEnemies(kit.target, kit.shoot), Shoot_GHRC_QCB_Process(kit.target));
}

ProcessPtr maneuverTree(const PlanKit& kit, ProcessPtr maneuver, ProcessPtr lastHelm) {
    return RDisabling(
        kit.gone(), RSequential(std::move(maneuver), RDisabling(std::move(lastHelm), RSucceed())));
}

double randomBetween(double least, double most) { return least + (most - least) * RandomUniform(); }

double bothRadii(const PlanKit& kit) {
    return double(kit.ship->radius) + (kit.target.get() ? kit.target.get()->radius : 0);
}

bool powerSuffices(Ship* ship, Ship* target, double wanted) {
    return wanted + resourceGetPowerLow(ship->lifeSupport) + resourceGetPowerLow(ship->scanners) +
               shipLeastPowerToFire(ship, target) <=
           shipTotalPowerOutput(ship);
}

double shieldFactor(double level) { return InterpolateClamped(0, 0.2, 1, 1, level); }

DVector upToPresent(HullSide side, const DVector& heading, const DVector& toTarget) {
    switch (side) {
        case HullSide::port:
            return vec3Normalized(vec3Cross(toTarget, heading));
        case HullSide::starboard:
            return vec3Normalized(vec3Cross(heading, toTarget));
        case HullSide::bottom:
            return -vec3dPerpendicularToward(heading, toTarget);
        case HullSide::top:
            return vec3dPerpendicularToward(heading, toTarget);
        default:
            return {};
    }
}

DVector upForBroadside(const Encounter& now, const DVector& heading) {
    constexpr double nearlyInLine = 0.95;
    if (std::abs(vec3Dot(heading, now.toTarget)) > nearlyInLine) return {};
    const DVector up = upToPresent(HullSide::starboard, heading, now.toTarget);
    return vec3Dot(up, shipAxisY(now.ship)) >= 0 ? up : -up;
}
