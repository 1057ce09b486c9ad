#include "game/ai/fight/terrainplans.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/combat/threats.h"
#include "game/ai/fight/repertoire.h"
#include "game/ai/fight/skirting.h"
#include "game/ai/gunnery/placing.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/leaveterrain.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"
#include "math/rotation.h"

#include <algorithm>
#include <numbers>

namespace {

// --- Loitering

struct Post {
    const SystemBody* terrain;
    DVector direction;
    double startAttack = 0, breakOff = 0;
};

// The point of the circle, or of a tangent to it, that is a turning distance ahead of the ship.
// `reach` is that distance within the circle's plane, `across` the ship's from its axis.
DVector pointAhead(const Circle& circle, const DVector& outward, double across, double reach,
                   double distance) {
    const double radius = circle.radius;
    const DVector tangent = vec3Cross(circle.axis, outward);
    const auto at = [&](double out, double along) {
        return circle.centre + outward * out + tangent * along;
    };
    const auto otherLeg = [](double hypotenuse, double leg) {
        return std::sqrt(std::max(0.0, hypotenuse * hypotenuse - leg * leg));
    };
    if (across <= radius) return at(radius, otherLeg(reach, radius - across));
    if (std::hypot(radius, reach) > across)
        return at(radius * radius / across, radius * otherLeg(1, radius / across));
    if (reach + radius <= distance) return at(radius, 0);
    const double cosine =
        (reach * reach + across * across - radius * radius) / (2 * reach * across);
    return at(across - reach * cosine, reach * otherLeg(1, cosine));
}

Course loiterCircleSolver(const Pilot& pilot, const Circle& circle, double speed) {
    const DVector offset = pilot.position - circle.centre;
    const DVector outward = vec3dPerpendicularToward(circle.axis, vec3Normalized(offset));
    const DVector toNearest = circle.centre + outward * circle.radius - pilot.position;
    const double turning =
        speed *
        std::sqrt(std::numbers::pi / std::max(shipMaxTurnAcceleration(pilot.ship), leastTurnRate));
    if (vec3dLength(toNearest) >= turning) {
        const DVector way = vec3Normalized(toNearest);
        return {pilot.position + way * (speed * pilot.dt), pilot.reach(way)};
    }

    const double height = vec3Dot(offset, circle.axis);
    const DVector goal =
        pointAhead(circle, outward, vec3Dot(outward, offset),
                   std::sqrt(turning * turning - height * height), vec3dLength(offset));
    const DVector way = unitOr(goal - pilot.position, pilot.forward);
    const DVector spin = circle.axis * (speed / circle.radius);
    return {pilot.position + way * (speed * pilot.dt),
            shipReachableHeadingWithSpin(pilot.ship, way, spin, pilot.dt)};
}

// None when the terrain is of another kind, or its planet is not where the ship is.
std::optional<Circle> loiterCircle(const Ship* ship, const Post& post, BodyType kind) {
    constexpr double beltShare = 0.45, radiusInGas = 20000;
    const SystemBody* terrain = post.terrain;
    if (!terrain || terrain->type != kind) return {};
    const auto spot = SpotOnTerrainToMeasureDistanceFrom(terrain, post.direction);
    if (!spot || !shipsInSamePlace(ship, terrain->parent->ship.get())) return {};
    if (kind == BodyType::shell)
        return Circle(*spot, unitOr(post.direction, {0, 1, 0}), radiusInGas);
    return Circle(*spot, vec3dUnitInYZPlane(terrain->parent->rotationAngle),
                  beltShare * (terrain->belt.outerRadius - terrain->belt.innerRadius));
}

Course loiterCourse(const ShipStep& step, const Circle& circle, const Ship* planet) {
    constexpr double nearby = 100000;
    const Pilot pilot(step);
    const double speed = shipExpectedSpeed(step.ship, nullptr);
    // From the planet's other side, the straight way to a spot in its gas leads through it.
    const DVector centre = shipPosition(planet), spot = circle.centre - centre;
    const double floor = planetLowestOrbit(step.ship, planet);
    if (vec3Dot(pilot.position - centre, spot) < planet->radius * vec3dLength(spot)) {
        const DVector above = centre + vec3Normalized(spot) * std::max(vec3dLength(spot), floor);
        if (const auto detour = planetDetour(pilot, planet, floor, above, speed)) return *detour;
    }
    if (const auto way =
            FlyToPointSolver(pilot, circle.centre, nearby, shipGetFullPowerImpulseSpeed(step.ship)))
        return *way;
    return loiterCircleSolver(pilot, circle, speed);
}

ProcessPtr loiterProcess(const PlanKit& kit, const Post& post, BodyType kind) {
    const auto loiter = [=, out = CourseCells{kit.point, kit.heading},
                         up = kit.up](const ShipStep& step) {
        const std::optional<Circle> circle = loiterCircle(step.ship, post, kind);
        if (!circle) return Status::failed;
        const Vector& radii = post.terrain->shell.radii;
        if (step.first && kind == BodyType::shell && (radii.x != radii.y || radii.y != radii.z))
            debugPrint("Error - %s ordered to loiter in non-spherical atmosphere/gas giant %s\n",
                       step.agent.GetName(), post.terrain->name.c_str());
        up.set(circle->axis);
        return out.set(loiterCourse(step, *circle, post.terrain->parent->ship.get()));
    };
    return shipProcess(
        kind == BodyType::belt ? "LoiterInAsteroidBeltProcess" : "LoiterInAtmosphereProcess", {},
        {kit.point, kit.up, kit.heading}, loiter);
}

ProcessPtr loiterTree(const PlanKit& kit, const Post& post, BodyType kind) {
    kit.agent.SetPlanet(nullptr);
    kit.agent.SetTargetOnly(nullptr);
    return RDisabling(loiterProcess(kit, post, kind), helmWithUp(kit),
                      kit.power(PowerMode::goingTowardsEnemy));
}

// --- Guarding

Plan guardPlan(const Post& post, BodyType kind);
Plan DefendTerrainAttackPlan(Ship* target, const Post& post);

ProcessPtr ResetAttackFromTerrainUnderAppropriateCircumstances(const Post& post) {
    const auto watch = [post](const ShipStep& step) {
        Ship* enemy = step.ship->tractorHolder.get();
        if (!step.agent.IsEnemy(enemy)) {
            const NearestEnemy nearest =
                terrainNearestVisibleEnemy(step.ship, post.terrain, post.direction);
            enemy = nearest.distance < post.startAttack ? nearest.ship : nullptr;
        }
        if (enemy)
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0, DefendTerrainAttackPlan(enemy, post));
        return Status::running;
    };
    return shipProcess("ResetAttackFromTerrainUnderAppropriateCircumstances", {}, {}, watch);
}

// Null while the attack goes on.
Plan planAfterAttack(RShipAI& agent, const Ship* target, const Post& post) {
    const auto spot = SpotOnTerrainToMeasureDistanceFrom(post.terrain, post.direction);
    const auto backToPost = [&] { return spot ? guardPlan(post, post.terrain->type) : nullptr; };
    if (shipIsGoneOrHulked(target) || !shipsInSamePlace(agent.ship, target)) return backToPost();
    if (Ship* holder = agent.ship->tractorHolder.get())
        return holder != target && agent.IsEnemy(holder) ? DefendTerrainAttackPlan(holder, post)
                                                         : nullptr;
    return spot && vec3dLength(shipPosition(target) - *spot) > post.breakOff ? backToPost()
                                                                             : nullptr;
}

ProcessPtr ResetTerrainLoiterUnderAppropriateCircumstances(ShipCell target, const Post& post) {
    const auto watch = [=](const ShipStep& step) {
        step.agent.RefreshNearestPlanet();
        if (Plan next = planAfterAttack(step.agent, target.get(), post))
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0, std::move(next));
        return Status::running;
    };
    return shipProcess("ResetTerrainLoiterUnderAppropriateCircumstances", {target}, {}, watch);
}

Plan guardPlan(const Post& post, BodyType kind) {
    return leafPlan(
        kind == BodyType::belt ? "DefendAsteroidBeltLoiterPlan" : "DefendAtmosphereLoiterPlan",
        [=](const PlanKit& kit) {
            return RSequential(SetLoiteringFlagProcess(),
                               RDisabling(ResetAttackFromTerrainUnderAppropriateCircumstances(post),
                                          loiterTree(kit, post, kind)));
        });
}

Plan DefendTerrainAttackPlan(Ship* target, const Post& post) {
    const auto build = [post](const PlanKit& kit) {
        kit.agent.SetPlanet(nullptr);
        kit.agent.SetTargetOnly(kit.target.get());
        kit.agent.SelectMemoryFile(kit.target.get());
        return RSequential(
            SetAttackingFlagProcess(),
            RConcurrent(ResetTerrainLoiterUnderAppropriateCircumstances(kit.target, post),
                        MonitorCloaking()));
    };
    return learningChoice("DefendTerrainAttackPlan", ShipCell(target), {}, defenceManeuvers(target),
                          build);
}

ProcessPtr SucceedWhenOutside(const SystemBody* terrain) {
    return shipProcess("SucceedWhenOutside", {}, {}, [terrain](const ShipStep& step) {
        return succeedWhen(shipFindEnclosingTerrain(step.ship) != terrain);
    });
}

}  // namespace

Plan LoiterInAsteroidBeltPlan(const SystemBody* belt, DVector direction) {
    return leafPlan("LoiterInAsteroidBeltPlan", [=](const PlanKit& kit) {
        return loiterTree(kit, {belt, direction}, BodyType::belt);
    });
}

Plan DefendAsteroidBeltLoiterPlan(const SystemBody* belt, double startAttack, double breakOff,
                                  DVector direction) {
    return guardPlan({belt, direction, startAttack, breakOff}, BodyType::belt);
}

Plan DefendAtmosphereLoiterPlan(const SystemBody* shell, double startAttack, double breakOff,
                                DVector direction) {
    return guardPlan({shell, direction, startAttack, breakOff}, BodyType::shell);
}

Plan LeaveTerrainPlan(const SystemBody* terrain) {
    return leafPlan("LeaveTerrainPlan", [terrain](const PlanKit& kit) {
        return RSequential(RDisabling(SucceedWhenOutside(terrain),
                                      LeaveTerrainProcess(terrain, kit.point, kit.up, kit.heading),
                                      kit.flyU(), kit.power(PowerMode::goingTowardsEnemy)),
                           stopThenAIOff(kit, PowerMode::goingTowardsEnemy));
    });
}
