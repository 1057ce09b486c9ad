#include "game/ai/process/flyto.h"

#include "game/ai/gunnery/firecontrol.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shaking.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/offplan.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/process/pursuit.h"
#include "game/ship/ship.h"
#include "game/ship/systems/macros.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

// From the other ship toward the point behind it.
DVector behindDirection(const Pilot& pilot, const Sighting& other, double speed, double side,
                        double behind) {
    const DVector toOther = unitOr(other.position - pilot.position, pilot.forward);
    const double slow = 0.02 * speed, fast = 0.04 * speed, pace = vec3dLength(other.velocity);
    if (pace <= slow) return -toOther;

    const DVector back = other.velocity * (-1 / pace);
    DVector way = unitOr(vec3dPerpendicularToward(back, -toOther) * side + back * behind, back);
    if (pace < fast) way = vec3dTurnTowardLimited(-toOther, way, (pace - slow) / (fast - slow));
    // A point on the far side is moved abeam, so that the way to it doesn't cross the ship. The
    // nose helps to choose the side, which would change all the time in front of a pursuer.
    return vec3Dot(toOther, way) > 0 ? vec3dPerpendicularToward(toOther, way + pilot.forward) : way;
}

bool isInTheWay(const Pilot& pilot, const Ship* other, const DVector& destination,
                double clearance) {
    const DVector centre = shipPosition(other);
    return vec3dLength(destination - centre) > clearance &&
           vec3Dot(centre - pilot.position, destination - pilot.position) > 0 &&
           DistanceFromPointToSegment(pilot.position, destination, centre) < clearance;
}

// Around a celestial body, or the ship that it was told to avoid. 0 for all others.
double berthOf(const Ship* ship, const Ship& other) {
    const double safe = SafeDistanceFromShip(ship, &other);
    const AgentMotion* agent = shipFindAgentMotion(ship);
    if (agent && agent->avoidedShip == &other)
        return std::max(safe, agent->avoidDistance + ship->radius + other.radius);
    return other.flags2.has(ShipState2::celestialBody) ? safe : 0;
}

// The nearest one that stands between the ship and the destination.
const Ship* firstObstacle(const Pilot& pilot, const DVector& destination) {
    const Ship* first = nullptr;
    for (const Ship& other : ships()) {
        const double berth = berthOf(pilot.ship, other);
        if (berth == 0 || &other == pilot.ship || !shipsInSamePlace(pilot.ship, &other) ||
            !isInTheWay(pilot, &other, destination, berth))
            continue;
        if (!first || shipGapDistance(pilot.ship, &other) < shipGapDistance(pilot.ship, first))
            first = &other;
    }
    return first;
}

Course flyAhead(const Pilot& pilot, const DVector& direction, double distance) {
    const DVector heading = pilot.reach(direction);
    return {pilot.position + heading * distance, heading};
}

// Any faster, and the point would lie inside the ship's tightest turn, which would go around it.
double speedToTurnInto(const Pilot& pilot, const DVector& way, double distance) {
    const double across = vec3dLength(vec3Cross(pilot.forward, way));
    return std::max(shipMaxTurnRate(pilot.ship), leastTurnRate) * distance /
           std::max(2 * across, 1e-6);
}

BehindPoint solveBehind(const ShipStep& step, Ship* other, double side, double behind) {
    return shipBehindPointSolution(Pilot(step), perceive(step.agent, other),
                                   shipExpectedSpeed(step.ship, other), side, behind);
}

// The direction that passes the obstacle's centre at that distance, on the side of the way.
DVector wayPast(const Pilot& pilot, const Ship* obstacle, const DVector& way, double clearance) {
    const auto [toCentre, range] = shipVectorAndDistanceTo(pilot.ship, obstacle);
    return vec3dRotateToward(toCentre, way, SafeAsin(clearance / range));
}

// Out of its range, but not so far that the destination would be cut off.
double berthFor(const Pilot& pilot, const Ship* enemy, const DVector& destination) {
    return std::min(SafeDistanceFromShip(pilot.ship, enemy) + shipMaxMountedWeaponRange(enemy),
                    0.9 * vec3dLength(destination - shipPosition(enemy)));
}

const Ship* firstEnemyInTheWay(RShipAI& agent, const Pilot& pilot, const DVector& destination) {
    const Ship* first = nullptr;
    for (const Ship& other : ships()) {
        if (!agent.IsEnemy(&other) || shipIsGoneOrHulked(&other) ||
            other.flags2.has(ShipState2::celestialBody) || !shipAICanShootAt(agent, &other) ||
            !isInTheWay(pilot, &other, destination, berthFor(pilot, &other, destination)))
            continue;
        if (!first || shipDistance(pilot.ship, &other) < shipDistance(pilot.ship, first))
            first = &other;
    }
    return first;
}

}  // namespace

void restoreStandardMacros(RShipAI& agent) {
    applyPowerMacro(agent.ship, 0);
    loadDamageMacro(agent.ship, 0);
}

Course flyToPointSolution(const Pilot& pilot, const DVector& destination, const DVector& arrival) {
    const double distance = vec3dLength(destination - pilot.position);
    if (distance == 0) return {pilot.position, pilot.reach(arrival)};
    Course course = pilot.straightTo(destination, pilot.topSpeed);
    if (arrival != DVector() && distance < 4 * pilot.radius)
        course.heading = vec3dTurnTowardLimited(vec3Normalized(arrival), course.heading,
                                                distance / (4 * pilot.radius));
    return pilot.reachable(course);
}

DVector wayAroundBodies(const Pilot& pilot, const DVector& destination) {
    const DVector way = unitOr(destination - pilot.position, pilot.forward);
    const Ship* obstacle = firstObstacle(pilot, destination);
    if (!obstacle) return way;
    // Wide enough that the helm sees nothing to dodge.
    return wayPast(pilot, obstacle, way, 1.25 * berthOf(pilot.ship, *obstacle));
}

std::optional<Course> FlyToPointSolver(const Pilot& pilot, const DVector& destination,
                                       double threshold, double speed) {
    const double distance = vec3dLength(destination - pilot.position);
    if (distance <= threshold) return {};
    return flyAhead(pilot, wayAroundBodies(pilot, destination), pilot.progress(distance, speed));
}

BehindPoint shipBehindPointSolution(const Pilot& pilot, const Sighting& other, double speed,
                                    double side, double behind) {
    const double range = std::hypot(side, behind), near = 0.1 * range;
    const DVector toOther = unitOr(other.position - pilot.position, pilot.forward);
    DVector way = other.position + behindDirection(pilot, other, speed, side, behind) * range -
                  pilot.position;
    const double distance = dvectorNormalize(way);
    if (distance <= near)
        return {{pilot.position, pilot.reach(toOther)}, shipHasStopped(pilot.ship)};
    const double advance = pilot.progress(distance, speed);
    if (distance >= 2 * near)
        return {flyAhead(pilot, way,
                         std::min(advance, speedToTurnInto(pilot, way, distance) * pilot.dt))};

    const DVector heading = vec3dTurnTowardLimited(toOther, way, (distance - near) / near);
    // While it turns to face the other from too close, it backs up: or it would circle for ever.
    return {{pilot.position + (vec3Dot(toOther, way) < 0 ? way : heading) * advance, heading}};
}

Course fleeSolution(const Pilot& pilot, const Sighting& other, double clearance) {
    const DVector away = pilot.position - (other.position + other.velocity * pilot.dt);
    const double safe = other.radius + pilot.radius + clearance;
    return flyAhead(pilot, unitOr(away, {1, 0, 0}),
                    vec3dLength(away) >= safe ? 0 : pilot.progress(safe, pilot.topSpeed));
}

ProcessPtr RFlyToPoint(VectorCell destination, VectorCell arrival, VectorCell point,
                       VectorCell heading) {
    return solverProcess("RFlyToPoint", {destination, arrival}, {point, heading},
                         [=](const ShipStep&, const Pilot& pilot) {
                             return flyToPointSolution(pilot, destination.get(), arrival.get());
                         });
}

ProcessPtr RGoTo(VectorCell destination, VectorCell point, VectorCell heading) {
    constexpr double underTheShip = 10, still = 0.01;
    const auto fly = [=, lastHeading = DVector()](const ShipStep& step) mutable {
        // In turbulence it would never arrive, so it flies as if nothing shook it.
        const Shake shake = shipShaking(step.ship);
        Pilot pilot(step);
        pilot.position -= shake.offset;
        pilot.velocity -= shake.velocity;
        Course course = pilot.straightTo(destination.get(), pilot.topSpeed);
        const auto steer = [&] {
            return CourseCells{point, heading}.set({course.point + shake.offset, course.heading});
        };
        if (vec3dLength(destination.get() - pilot.position) > underTheShip) {
            course.heading = lastHeading = pilot.reach(course.heading);
            return steer();
        }
        if (lastHeading == DVector()) lastHeading = pilot.forward;
        course.heading = pilot.reach(lastHeading);
        // It turns no more, so it can't make up what is left sideways.
        const double advance = std::abs(vec3Dot(course.point - pilot.position, pilot.forward));
        if (advance < still && vec3dLength(pilot.velocity) < still)
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0, AIOffPlan());
        return steer();
    };
    return shipProcess("RGoTo", {destination}, {point, heading}, fly, restoreStandardMacros);
}

ProcessPtr routeAroundBodies(VectorCell destination, VectorCell waypoint) {
    return shipProcess("routeAroundBodies", {destination}, {waypoint}, [=](const ShipStep& step) {
        const Pilot pilot(step);
        const double distance = vec3dLength(destination.get() - pilot.position);
        waypoint.set(pilot.position + wayAroundBodies(pilot, destination.get()) * distance);
        return Status::running;
    });
}

ProcessPtr routeAroundEnemies(DVector destination, VectorCell waypoint) {
    return shipProcess("routeAroundEnemies", {}, {waypoint}, [=](const ShipStep& step) {
        const Pilot pilot(step);
        DVector way = destination - pilot.position;
        const double distance = dvectorNormalize(way);
        if (const Ship* enemy = firstEnemyInTheWay(step.agent, pilot, destination))
            way = wayPast(pilot, enemy, way, berthFor(pilot, enemy, destination));
        waypoint.set(pilot.position + way * distance);
        return Status::running;
    });
}

ProcessPtr RCruise(VectorCell point, VectorCell heading) {
    return solverProcess("RCruise", {}, {point, heading}, [](const ShipStep&, const Pilot& pilot) {
        return flyAhead(pilot, pilot.forward, pilot.topSpeed * pilot.dt);
    });
}

ProcessPtr RFlyInDirection(VectorCell direction, NumberCell speed, VectorCell point,
                           VectorCell heading) {
    return solverProcess("RFlyInDirection", {direction, speed}, {point, heading},
                         [=](const ShipStep&, const Pilot& pilot) {
                             return flyAhead(pilot, direction.get(),
                                             std::min(speed.get(), pilot.topSpeed) * pilot.dt);
                         });
}

ProcessPtr FlyToShipThenSucceedProcess(ShipCell other, NumberCell gap, VectorCell point,
                                       VectorCell heading) {
    constexpr double pursuitRange = 100000;
    const auto fly = [=, out = CourseCells{point, heading}](const ShipStep& step) {
        Ship* const ship = other.get();
        if (!ship) return out.hold(step.ship);
        const Pilot pilot(step);
        const DVector place = shipPosition(ship);
        const double speed = shipExpectedSpeed(step.ship, ship);
        const std::optional<Course> far = FlyToPointSolver(pilot, place, pursuitRange, speed);
        out.set(far ? *far : shipPursuitSolution(step.agent, ship, place, gap.get(), speed));

        const double tolerance = std::max(pilot.braking * pilot.dt, 0.001);
        const double miss = shipDistance(step.ship, ship) - ship->radius - pilot.radius - gap.get();
        const double drift = vec3dLength(pilot.velocity - perceive(step.agent, ship).velocity);
        if (std::abs(miss) > tolerance || drift >= tolerance) return Status::running;
        out.hold(step.ship);
        return Status::succeeded;
    };
    return shipProcess("FlyToShipThenSucceedProcess", {other, gap}, {point, heading}, fly);
}

ProcessPtr RFlyToPointBehind(ShipCell other, NumberCell behind, NumberCell side, VectorCell point,
                             VectorCell heading) {
    return solverProcessBy(
        "RFlyToPointBehind", other, {other, behind, side}, {point, heading},
        [=](const ShipStep& step, const Pilot&, const Sighting&) {
            return solveBehind(step, other.get(), side.get(), behind.get()).course;
        });
}

ProcessPtr RFlyToPointBehindThenSucceed(ShipCell other, NumberCell behind, NumberCell side,
                                        VectorCell point, VectorCell heading) {
    const auto fly = [=](const ShipStep& step) {
        const BehindPoint solved = other.get()
                                       ? solveBehind(step, other.get(), side.get(), behind.get())
                                       : BehindPoint{Pilot(step).hold(), true};
        CourseCells{point, heading}.set(solved.course);
        return succeedWhen(solved.arrived);
    };
    return shipProcess("RFlyToPointBehindThenSucceed", {other, behind, side}, {point, heading},
                       fly);
}

ProcessPtr RFlyToPointBehindX(ShipCell other, NumberCell behind, NumberCell side, VectorCell point,
                              VectorCell heading) {
    const auto place = [=](const ShipStep&, const Pilot& pilot) -> Course {
        if (!other.get()) return pilot.hold();
        const DVector lead = shipPosition(other.get());
        const DVector back = -vec3Normalized(shipAxisZ(other.get()));
        const DVector abeam = vec3dPerpendicularToward(back, vec3Normalized(pilot.position - lead));
        return {lead + back * behind.get() + abeam * side.get(), -back};
    };
    return solverProcess("RFlyToPointBehindX", {other, behind, side}, {point, heading}, place);
}

ProcessPtr RRamShip(ShipCell other, VectorCell point, VectorCell heading) {
    const auto ram = [](const ShipStep& step, const Pilot& pilot, const Sighting& victim) {
        step.agent.mode.set(AgentMode::ramming);
        // It matches the other's motion across the line between them, and closes with the rest.
        DVector line = victim.position - pilot.position;
        const double distance = dvectorNormalize(line);
        const DVector across = victim.velocity - line * vec3Dot(victim.velocity, line);
        const double spare = pilot.topSpeed * pilot.topSpeed - vec3dLengthSquared(across);
        const DVector way =
            unitOr(across + line * std::max(std::sqrt(std::max(spare, 0.0)), 0.3 * pilot.topSpeed),
                   pilot.forward);
        return flyAhead(pilot, way,
                        std::min(pilot.topSpeed, speedToTurnInto(pilot, way, distance)) * pilot.dt);
    };
    return solverProcessBy("RRamShip", other, {other}, {point, heading}, ram);
}

ProcessPtr RFleeShip(ShipCell other, NumberCell clearance, VectorCell point, VectorCell heading) {
    return solverProcessBy("RFleeShip", other, {other, clearance}, {point, heading},
                           [=](const ShipStep&, const Pilot& pilot, const Sighting& threat) {
                               return fleeSolution(pilot, threat, clearance.get());
                           });
}

ProcessPtr RTurnToShip(ShipCell other, VectorCell point, VectorCell heading) {
    const auto turn = [=](const ShipStep& step, const Pilot& pilot) {
        const Ship* ship = other.get();
        if (!ship) return pilot.hold();
        return flyAhead(pilot, unitOr(shipVectorTo(step.ship, ship), shipAxisZ(ship)), 0);
    };
    return solverProcess("RTurnToShip", {other}, {point, heading}, turn);
}
