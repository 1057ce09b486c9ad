#include "game/ai/process/flyby.h"

#include "game/ai/combat/eta.h"
#include "math/interpolate.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <numbers>

namespace {

using std::numbers::pi;

// The turn onto the axis has its centre this far off it, as seen from the target.
constexpr double liningUpAngle = pi / 10;

// The turn onto the axis: it begins `before` ahead, and ends at the radial -side.
struct LiningUp {
    Circle turn;
    DVector radial;
    double before = 0, length = 0;
};

LiningUp turnFromAfar(const Circle& around, const DVector& centreLine, double offAxis) {
    const double sine = std::sin(liningUpAngle), radius = around.radius * sine / (1 + sine);
    return {{around.centre + centreLine * (around.radius - radius), around.axis, radius},
            centreLine,
            around.radius * (offAxis - liningUpAngle),
            radius * (pi / 2 + liningUpAngle)};
}

// The circle about a point of the centre line that passes through the ship and touches the axis.
LiningUp turnFromNearby(const Circle& around, const DVector& centreLine, double offAxis,
                        const DVector& position, const DVector& side) {
    const double c = std::cos(liningUpAngle), s = std::sin(liningUpAngle);
    const double x = around.radius * std::cos(offAxis), y = around.radius * std::sin(offAxis);
    const double root = std::sqrt(std::max(y * (y * (s * s - c * c) + 2 * x * s * c), 0.0));
    const DVector centre = around.centre + centreLine * ((x * c + y * s - root) / (c * c));
    const Circle turn(centre, around.axis, vec3dLength(position - centre));
    const DVector radial = unitOr(position - centre, -side);
    return {turn, radial, 0, turn.arcBetween(radial, -side)};
}

std::optional<FlybyApproach> approach(const ShipStep& step, const ShipCell& target,
                                      const VectorCell& axis, const CourseCells& out) {
    if (!target.get()) {
        out.hold(step.ship);
        return {};
    }
    const DVector place = perceive(step.agent, target.get()).position;
    const FlybyApproach solved = flybyApproachSolution(Pilot(step), place, axis.get());
    out.set(solved.course);
    return solved;
}

}  // namespace

FlybyApproach flybyApproachSolution(const Pilot& pilot, const DVector& target,
                                    const DVector& wishedAxis) {
    const DVector radial = unitOr(pilot.position - target, -pilot.forward);
    const DVector axis = unitOr(wishedAxis, radial), side = vec3dPerpendicularToward(axis, radial);
    const Circle around(target, vec3Cross(side, axis), vec3dLength(pilot.position - target));
    const DVector centreLine = axis * std::cos(liningUpAngle) + side * std::sin(liningUpAngle);
    const double offAxis = angleBetween(axis, radial);
    const LiningUp way = offAxis > liningUpAngle
                             ? turnFromAfar(around, centreLine, offAxis)
                             : turnFromNearby(around, centreLine, offAxis, pilot.position, side);

    const double s = PositionTimeDtFromNowForStepDownThenUp(
        -way.before, pilot.dt, way.length, pilot.turnSpeed(way.turn.radius), pilot.topSpeed,
        pilot.braking, pilot.thrust);
    const double remaining = way.before + way.length;
    if (s < 0) return {around.along(radial, s + way.before), remaining};
    if (s < way.length) return {way.turn.along(way.radial, s), remaining};
    const DVector onAxis = way.turn.centre - side * way.turn.radius;
    return {{onAxis - axis * (s - way.length), -axis}, remaining, true};
}

FlybyPass shipFlybySolution(const Pilot& pilot, const Sighting& target, const FlybyWish& pass) {
    const double passDistance = std::max(pass.distance, 0.0);
    const double distance = vec3dLength(target.position - pilot.position);
    const DVector toTarget = unitOr(target.position - pilot.position, pilot.forward);
    const DVector outward = vec3Normalized(target.orientation * pass.direction);
    const DVector passPoint = target.position + outward * passDistance;
    const DVector way = unitOr(passPoint - pilot.position, pilot.forward);
    const double left = vec3dLength(passPoint - pilot.position);

    if (const double outside = -vec3Dot(outward, way); outside > 0) {
        // The more it heads for the target, the slower it has to arrive.
        const double endSpeed = pass.speed * SafeAcos(outside) / (pi / 2);
        const double s = pilot.profile(left, pilot.topSpeed, endSpeed);
        return {{passPoint + way * s, way}, s < 0};
    }
    const DVector across = vec3dPerpendicularToward(toTarget, outward);
    if (distance > passDistance) {
        const double sine = passDistance / distance, cosine = std::sqrt(1 - sine * sine);
        const DVector tangent = toTarget * cosine + across * sine;
        const double length = distance * cosine;
        const double advance = length + pilot.profile(length, pilot.topSpeed, pass.speed);
        return {{pilot.position + tangent * advance, tangent},
                advance <= vec3Dot(passPoint - pilot.position, tangent)};
    }
    const double step = pass.speed * pilot.dt;
    if (vec3Dot(way, toTarget) > 0) return {{pilot.position + across * step, across}};
    return {{pilot.position + way * step, way}, step <= left};
}

ProcessPtr RPrepareFlybyApproachC(ShipCell target, VectorCell axis, VectorCell point,
                                  VectorCell heading, NumberCell secondsLeft) {
    const auto fly = [=, eta = ETA()](const ShipStep& step) mutable {
        const std::optional<FlybyApproach> solved = approach(step, target, axis, {point, heading});
        if (solved) eta.addSample(solved->remaining, step.dt);
        secondsLeft.set(solved ? eta.estimate().value_or(never) : never);
        return succeedWhen(solved && solved->linedUp);
    };
    return shipProcess("RPrepareFlybyApproachC", {target, axis}, {point, heading, secondsLeft},
                       fly);
}

ProcessPtr RPrepareFlybyApproach(ShipCell target, VectorCell axis, Cell unused, VectorCell point,
                                 VectorCell heading) {
    const auto fly = [=](const ShipStep& step) {
        const std::optional<FlybyApproach> solved = approach(step, target, axis, {point, heading});
        return succeedWhen(solved && solved->linedUp);
    };
    return shipProcess("RPrepareFlybyApproach", {target, axis, unused}, {point, heading}, fly);
}

ProcessPtr RFlyByRelativePosition(ShipCell target, VectorCell direction, NumberCell distance,
                                  NumberCell speed, VectorCell point, VectorCell heading) {
    const auto fly = [=, out = CourseCells{point, heading},
                      approaching = true](const ShipStep& step) mutable {
        const Pilot pilot(step);
        if (!approaching) {
            out.set({pilot.position + pilot.velocity * pilot.dt, {}});
            return Status::failed;
        }
        if (!target.get()) return out.hold(step.ship);
        const FlybyPass solved = shipFlybySolution(pilot, perceive(step.agent, target.get()),
                                                   {direction.get(), distance.get(), speed.get()});
        approaching = solved.approaching;
        return out.set(solved.course);
    };
    return shipProcess("RFlyByRelativePosition", {target, direction, distance, speed},
                       {point, heading}, fly);
}
