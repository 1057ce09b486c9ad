#include "game/ai/process/pursuit.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/process/dodge.h"
#include "game/ship/ship.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

// Without the gain that pitch and yaw together have on the diagonals.
DVector turnPlainly(const Pilot& pilot, const DVector& wished) {
    return turnDirectionToward(pilot.forward, wished, pilot.dt, shipMaxTurnRate(pilot.ship),
                               shipMaxTurnAcceleration(pilot.ship));
}

DVector trackTurning(RShipAI& agent, const Ship* other, const DVector& toward, double dt) {
    return shipReachableHeadingWithSpin(agent.ship, toward, shipLineOfSightRateTo(agent, other),
                                        dt);
}

// Along the tangent to the sphere about the target, and then over it to the station.
Course aroundToStation(const Pilot& pilot, const DVector& target, const DVector& outward,
                       double radius) {
    DVector radial = pilot.position - target;
    const double distance = dvectorNormalize(radial);
    const Circle sphere(target, vec3Cross(radial, vec3dPerpendicularToward(radial, outward)),
                        radius);
    const CircleEntry entry(sphere, radial, distance);
    const double arc = sphere.arcBetween(entry.joint, outward);
    return entry.at(arc + pilot.profile(entry.length + arc, pilot.topSpeed));
}

Course toStation(const Pilot& pilot, const DVector& target, const DVector& outward, double radius) {
    const DVector station = target + outward * radius, way = station - pilot.position;
    const DVector toTarget = target - pilot.position;
    if (vec3Dot(outward, way) >= 0) {
        if (vec3dLength(toTarget) > radius) return aroundToStation(pilot, target, outward, radius);
        if (vec3Dot(way, toTarget) > 0) {
            const DVector aside = vec3dPerpendicularToward(vec3Normalized(toTarget), outward);
            return {pilot.position + aside * pilot.progress(vec3dLength(way), pilot.topSpeed),
                    aside};
        }
    }
    return pilot.straightTo(station, pilot.topSpeed);
}

Course stopAndFace(const ShipStep& step, const Pilot& pilot, Ship* other, const Sighting& seen,
                   double standoff) {
    const DVector line = seen.position - pilot.position, toward = unitOr(line, pilot.forward);
    if (const auto dodge = shipDodgeUnlessHeavier(step.ship, other, toward)) return *dodge;

    if (GetAIDifficulty() > 1) shipAIConsiderEmergencyTurn(&step.agent, other);
    const DVector heading = GetAIDifficulty() > 0 ? trackTurning(step.agent, other, toward, step.dt)
                                                  : pilot.reach(toward);
    const double lacking = standoff - vec3dLength(line);
    if (lacking <= 0 || vec3Dot(heading, toward) <= 0) return {pilot.position, heading};
    const double back = pilot.progress(lacking, shipExpectedSpeed(step.ship, other));
    return {pilot.position + seen.velocity * step.dt - heading * back, heading};
}

}  // namespace

DVector shipLineOfSightRate(const RShipAI& agent, const DVector& point, const DVector& velocity) {
    DVector line = point - shipPosition(agent.ship);
    const double distance = dvectorNormalize(line);
    if (distance == 0) return {};
    return vec3Cross(line, velocity - shipWorldVelocity(agent.ship)) * (1 / distance);
}

DVector shipLineOfSightRateTo(RShipAI& agent, const Ship* other) {
    if (!shipIsValid(other)) return {};
    const Sighting seen = perceive(agent, other);
    return shipLineOfSightRate(agent, seen.position, seen.velocity);
}

double pursuitAdvance(const Pilot& pilot, const Pursuit& pursuit) {
    DVector line = pursuit.point - pilot.position;
    const double excess = dvectorNormalize(line) - pursuit.distance;
    const double receding = vec3Dot(pursuit.velocity, line), dt = pilot.dt;
    if (excess > 0) {
        if (receding >= pursuit.closingSpeed) return pursuit.closingSpeed * dt;
        return receding * dt + pilot.progress(excess, pursuit.closingSpeed - receding);
    }
    if (receding <= -pursuit.backingSpeed) return -pursuit.backingSpeed * dt;
    const double opened = PositionTimeDtFromNowForStepDown(
        excess, dt, 0, receding + pursuit.backingSpeed, pilot.thrust);
    return receding * dt - (opened - excess);
}

std::optional<Course> shipDodgeUnlessHeavier(Ship* ship, Ship* other, const DVector& proposed) {
    if (shipOutweighs(ship, other)) return {};
    return shipPointAlongDirection(ship, other, proposed);
}

Course shipPursuitSolution(RShipAI& agent, Ship* other, const DVector& point, double standoff,
                           double speedCap) {
    constexpr double noticeableSpeed = 10;
    const Pilot pilot(agent.ship, motionFrameTime());
    if (!shipIsValid(other)) return pilot.hold();
    const Sighting seen = perceive(agent, other);
    const DVector toward = unitOr(point - pilot.position, pilot.forward);
    const double speed = std::min(speedCap, shipExpectedSpeed(agent.ship, other));
    if (const auto dodge = shipDodgeUnlessHeavier(agent.ship, other, toward)) return *dodge;

    if (GetAIDifficulty() > 0) shipAIConsiderEmergencyTurn(&agent, other);
    // Only motion along the world's z makes it lead its turn.
    const DVector heading = seen.velocity.z > noticeableSpeed
                                ? trackTurning(agent, other, toward, pilot.dt)
                                : pilot.reach(toward);
    const double advance =
        pursuitAdvance(pilot, {.point = point,
                               .velocity = seen.velocity,
                               .distance = standoff + pilot.radius + seen.radius,
                               .closingSpeed = speed,
                               .backingSpeed = std::min(speed, pilot.topSpeed / 4)});
    return {pilot.position + heading * advance, heading};
}

Course relativePositionSolution(const Pilot& pilot, const Sighting& target,
                                const DVector& direction, double distance) {
    const DVector toTarget = unitOr(target.position - pilot.position, pilot.forward);
    const DVector outward = unitOr(target.orientation * direction, -toTarget);
    const double radius = std::max(distance, 0.0), near = radius / 2;
    Course course = toStation(pilot, target.position, outward, radius);

    const double left = vec3dLength(target.position + outward * radius - pilot.position);
    if (left <= near)
        course.heading = toTarget;
    else if (left < radius)
        course.heading = vec3dTurnTowardLimited(toTarget, course.heading, left / near - 1);
    return course;
}

ProcessPtr RStickToTargetShip(ShipCell target, NumberCell standoff, VectorCell point,
                              VectorCell heading) {
    return solverProcessBy("RStickToTargetShip", target, {target, standoff}, {point, heading},
                           [=](const ShipStep& step, const Pilot&, const Sighting&) {
                               Ship *ship = step.ship, *other = target.get();
                               if (ship->flags.hasAny({ShipState::cloaked, ShipState::cloaking}) &&
                                   shipGapDistance(ship, other) <= shipMaxWeaponRange(ship))
                                   shipAIRequestUncloak(&step.agent);
                               return shipPursuitSolution(
                                   step.agent, other, shipPassingPoint(ship, other), standoff.get(),
                                   shipExpectedSpeed(ship, other));
                           });
}

ProcessPtr RFlyToRelativePosition(ShipCell target, VectorCell direction, NumberCell distance,
                                  VectorCell point, VectorCell heading) {
    return solverProcessBy(
        "RFlyToRelativePosition", target, {target, direction, distance}, {point, heading},
        [=](const ShipStep&, const Pilot& pilot, const Sighting& seen) {
            const Course way =
                relativePositionSolution(pilot, seen, direction.get(), distance.get());
            return Course{way.point, turnPlainly(pilot, way.heading)};
        });
}

ProcessPtr RStopAndFace(ShipCell other, NumberCell standoff, VectorCell point, VectorCell heading) {
    return solverProcessBy("RStopAndFace", other, {other, standoff}, {point, heading},
                           [=](const ShipStep& step, const Pilot& pilot, const Sighting& seen) {
                               return stopAndFace(step, pilot, other.get(), seen, standoff.get());
                           });
}

ProcessPtr RStopFaceSucceed(ShipCell object, VectorCell point, VectorCell heading) {
    constexpr double facingCosine = 0.999, stillRate = 0.0005;
    const CourseCells out{point, heading};
    return shipProcess(
        "RStopFaceSucceed", {object}, {point, heading},
        [=, patience = 6](const ShipStep& step) mutable {
            Ship* ship = step.ship;
            if (!object.get()) return out.hold(ship);
            const Pilot pilot(step);
            const DVector toward =
                unitOr(perceive(step.agent, object.get()).position - pilot.position, pilot.forward);
            const DVector turned = turnPlainly(pilot, toward);
            out.set({pilot.position, turned});
            if (vec3Dot(turned, toward) < facingCosine) return Status::running;
            if (patience > 0 && vec3dLength(DVector(ship->currentAngularVelocity)) >= stillRate) {
                --patience;
                return Status::running;
            }
            ship->currentAngularVelocity = ship->angularVelocity = {};
            return Status::succeeded;
        });
}
