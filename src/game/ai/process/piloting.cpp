#include "game/ai/process/piloting.h"

#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ship/ship.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <algorithm>

Pilot::Pilot(const Ship* own, double frameTime)
    : ship(own),
      dt(frameTime),
      position(shipPosition(own)),
      velocity(shipWorldVelocity(own)),
      forward(vec3Normalized(shipAxisZ(own))),
      radius(own->radius),
      topSpeed(aiShipMaxSpeed(own)),
      thrust(own->MaxAcceleration.z),
      braking(0.5 * thrust) {}

DVector Pilot::reach(const DVector& wished) const {
    return shipReachableHeading(ship, unitOr(wished, forward), dt);
}

double Pilot::turnSpeed(double turnRadius) const {
    return shipMaxSpeedForTurnRadius(ship, turnRadius);
}

double Pilot::profile(double distance, double cruise, double endSpeed) const {
    return PositionTimeDtFromNowForStepDown(-distance, dt, endSpeed, cruise, braking);
}

Course Pilot::straightTo(const DVector& goal, double cruise, double endSpeed) const {
    DVector way = goal - position;
    const double distance = dvectorNormalize(way);
    if (distance == 0) way = forward;
    return {goal + way * profile(distance, cruise, endSpeed), way};
}

Sighting perceive(RShipAI& agent, const Ship* other) {
    CombatEvaluation& seen = agent.GetCombatEvaluation(other);
    return {seen.getPosition(), seen.getVelocity(), seen.getOrientation(), other->radius};
}

DVector unitOr(DVector v, const DVector& fallback) {
    return dvectorNormalize(v) > 0 ? v : fallback;
}

double angleBetween(const DVector& a, const DVector& b) {
    return std::atan2(vec3dLength(vec3Cross(a, b)), vec3Dot(a, b));
}

Circle::Circle(const DVector& middle, const DVector& normal, double size)
    : centre(middle), axis(normal), radius(std::max(size, 1e-6)) {}

Course Circle::along(const DVector& radial, double arc) const {
    const DVector tangent = vec3Cross(axis, radial);
    const double cosine = std::cos(arc / radius), sine = std::sin(arc / radius);
    return {centre + (radial * cosine + tangent * sine) * radius, tangent * cosine - radial * sine};
}

CircleEntry::CircleEntry(const Circle& onto, const DVector& radial, double distance)
    : circle(onto), fromInside(distance < onto.radius) {
    const auto [shorter, longer] = std::minmax(distance, onto.radius);
    const double across = std::sqrt((longer - shorter) * (longer + shorter));
    const double angle = std::atan2(across, shorter);
    joint = radial * std::cos(angle) + vec3Cross(onto.axis, radial) * std::sin(angle);
    length = fromInside ? onto.radius * angle : across;
}

Course CircleEntry::at(double s) const {
    if (s > 0) return circle.along(joint, s);
    if (fromInside) {
        const double half = circle.radius / 2;
        return Circle(circle.centre + joint * half, circle.axis, half).along(joint, s);
    }
    const Course touch = circle.along(joint, 0);
    return {touch.point + touch.heading * s, touch.heading};
}

std::optional<GoalArc> arcToGoal(const DVector& start, const DVector& goal, const DVector& point) {
    DVector chord = goal - start;
    const double half = dvectorNormalize(chord) / 2;
    const DVector middle = (start + goal) * 0.5, offset = point - middle;
    DVector side = offset - chord * vec3Dot(offset, chord);
    const double height = dvectorNormalize(side);
    if (height <= 1e-6 * half) return {};

    const double depth = (half * half - vec3dLengthSquared(offset)) / (2 * height);
    const Circle circle(middle - side * depth, vec3Cross(side, chord), std::hypot(depth, half));
    const DVector goalRadial = vec3Normalized(goal - circle.centre);
    return GoalArc{circle, goalRadial, circle.arcBetween(point - circle.centre, goalRadial)};
}

Status CourseCells::set(const Course& course) const {
    point.set(course.point);
    heading.set(course.heading);
    return Status::running;
}

ProcessPtr solverProcess(const char* name, RRSVarList in, CourseCells out,
                         std::function<Course(const ShipStep&, const Pilot&)> solve) {
    return shipProcess(name, std::move(in), {out.point, out.heading},
                       [=](const ShipStep& step) { return out.set(solve(step, Pilot(step))); });
}

ProcessPtr solverProcessBy(
    const char* name, ShipCell other, RRSVarList in, CourseCells out,
    std::function<Course(const ShipStep&, const Pilot&, const Sighting&)> solve) {
    return solverProcess(name, std::move(in), out, [=](const ShipStep& step, const Pilot& pilot) {
        return other.get() ? solve(step, pilot, perceive(step.agent, other.get())) : pilot.hold();
    });
}
