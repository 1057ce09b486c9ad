#include "game/ai/process/dive.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/pursuit.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <algorithm>
#include <numbers>

namespace {

// A veer is over at this gap.
constexpr double wellAway = 4000, wellAwayToCloak = 6000;

// --- Dives

Status evasiveDive(const ShipStep& step, Ship* target, double wishedDistance, double endSpeed,
                   const CourseCells& out, const VectorCell& up) {
    constexpr double turnClearance = 1000, longestStandoff = 8000, shortestDive = 1000;
    const Pilot pilot(step);
    const Sighting seen = perceive(step.agent, target);
    const double standoff =
        shipTurnStandoffDistance(step.ship, target, pilot.radius + seen.radius + turnClearance);
    const double distance = std::max(wishedDistance, std::min(standoff, longestStandoff));
    DVector line = seen.position - pilot.position;
    const double left = dvectorNormalize(line) - distance;
    bool tooClose = step.first && left < shortestDive;

    double cruise = shipExpectedSpeed(step.ship, target);
    if (const double decloak = shipCloakTimeEstimate(step.ship); decloak > 0 && left > 0) {
        const double timely = left / (decloak + 1) + vec3Dot(line, seen.velocity);
        cruise = std::min(cruise, std::max(timely, 0.0));
        tooClose |= timely <= 0;
    }
    const DiveStep dive = diveSolution(pilot, seen.position, distance, cruise, endSpeed);

    const DVector& sight = dive.course.heading;
    up.set(GetAIDifficulty() > 0 ? shipUpVectorForTurn(step.ship, sight) : DVector());
    if (GetAIDifficulty() > 0) shipAIConsiderEmergencyTurn(&step.agent, target);
    const DVector sightRate = shipLineOfSightRateTo(step.agent, target);
    out.set(
        {dive.course.point, shipReachableHeadingWithSpin(step.ship, sight, sightRate, step.dt)});
    if (dive.arrived || tooClose) return Status::succeeded;
    shipAIRequestUncloak(&step.agent);
    return Status::running;
}

DiveStep diveToSide(const Pilot& pilot, const Sighting& target, double offset, DVector& side) {
    const DVector line = target.position - pilot.position, sight = unitOr(line, pilot.forward);
    side = side == DVector() ? -vec3dPerpendicularToward(sight, target.forward())
                             : vec3dPerpendicularToward(sight, side);
    DVector way = side;
    double left = 0;
    if (const double distance = vec3dLength(line); distance > offset) {
        const double angle = offset > 0 ? SafeAsin(offset / distance) : 0;
        way = line + (side * std::cos(angle) - sight * std::sin(angle)) * offset;
        left = vec3dLength(way);
    }
    const DVector heading = pilot.reach(way);
    const double stride = pilot.topSpeed * pilot.dt;
    return {{pilot.position + heading * stride, heading}, stride > left};
}

// --- Veers

// The turn of a veer, as it lies by the target in this frame. Places on it are counted from its
// start, and go on along the straight exit.
class VeerArc {
public:
    VeerArc(const DVector& target, const VeerWish& wish, const Veer& veer)
        : circle(target - veer.sight * wish.startDistance + veer.side * wish.radius,
                 vec3Cross(veer.sight, veer.side), wish.radius),
          start(-veer.side),
          angle(std::clamp(wish.angle, leastAngle, std::numbers::pi - leastAngle)),
          length(angle * circle.radius),
          width(circle.radius * (1 - std::cos(angle))),
          end(circle.along(start, length)) {}

    Course at(double s) const {
        if (s < length) return circle.along(start, s);
        return {end.point + end.heading * (s - length), end.heading};
    }
    bool isOutsideExit(const DVector& point) const {
        return vec3Dot(point - end.point, end.point - circle.centre) >= 0;
    }

    Circle circle;
    DVector start;  // a radial
    double angle, length, width;
    Course end;

private:
    static constexpr double leastAngle = 1e-3;  // the exit's length divides by the angle's sine
};

// The arc is moved so that it passes through the ship, at the place that is as far to the side.
VeerStep turnAlong(const Pilot& pilot, const VeerArc& arc, double aside, double speed) {
    const double radius = arc.circle.radius, here = radius * SafeAcos(1 - aside / radius);
    const double next = PositionTimeDtFromNowForStepDownThenUp(
        here, pilot.dt, arc.length, speed, pilot.topSpeed, pilot.braking, pilot.thrust);
    const Course course = arc.at(next);
    return {{pilot.position + course.point - arc.at(here).point, course.heading},
            next < arc.length};
}

// The ship may be off the arc's plane, since the target moves.
VeerStep join(const Pilot& pilot, const VeerArc& arc, double speed) {
    const Circle& circle = arc.circle;
    DVector radial = pilot.position - circle.centre;
    const double distance = dvectorNormalize(radial);
    const DVector joint =
        vec3dRotateAboutAxis(radial, circle.axis, SafeAcos(circle.radius / distance));
    DVector way = circle.centre + joint * circle.radius - pilot.position;
    const double straight = dvectorNormalize(way), jointAt = circle.arcBetween(arc.start, joint);
    const double here = jointAt - straight;
    const double next =
        arc.length + PositionTimeDtFromNowForStepUp(here - arc.length, pilot.dt, speed,
                                                    pilot.topSpeed, pilot.thrust);
    if (next < jointAt) return {{pilot.position + way * (next - here), way}};
    return {arc.at(next), true};
}

VeerStep leave(const Pilot& pilot, const VeerArc& arc, double aside, double speed) {
    const double here = (aside - arc.width) / std::sin(arc.angle);
    const double advance =
        arc.isOutsideExit(pilot.position)
            ? pilot.topSpeed * pilot.dt
            : PositionTimeDtFromNowForStepUp(here, pilot.dt, speed, pilot.topSpeed, pilot.thrust) -
                  here;
    return {{pilot.position + arc.end.heading * advance, arc.end.heading}};
}

struct VeerCells {
    RRSVarList in() const { return {target, radius, angle, speed, startDistance}; }
    RRSVarList out() const { return {course.point, course.heading, side}; }

    // Begins the veer when there is none yet.
    VeerStep advance(const Pilot& pilot, const Sighting& seen, std::optional<Veer>& veer) const {
        if (!veer) veer.emplace(pilot, seen);
        side.set(veer->side);
        const VeerWish wish{radius.get(), angle.get(), speed.get(), startDistance.get()};
        return veerSolution(pilot, seen.position, wish, *veer);
    }

    ShipCell target;
    NumberCell radius, angle, speed, startDistance;
    CourseCells course;
    VectorCell side;
};

Status evasiveVeer(const ShipStep& step, const VeerCells& cells, std::optional<Veer>& veer) {
    if (step.first) {
        debugPrint("REvasiveVeer started \n");
        veer.reset();
    }
    const Ship* target = cells.target.get();
    if (!target) return cells.course.hold(step.ship);
    const Pilot pilot(step);
    const Sighting seen = perceive(step.agent, target);
    const auto [course, onArc] = cells.advance(pilot, seen, veer);
    cells.course.set(onArc ? course : pilot.reachable(course));
    shipAICloakIfSafe(step.agent, target);

    const double distance = vec3dLength(seen.position - pilot.position);
    if (distance <= pilot.radius + seen.radius + (step.ship->cloak ? wellAwayToCloak : wellAway))
        return Status::running;
    debugPrint("REvasiveVeer succeeded at dist %8.1f\n", distance);
    return Status::succeeded;
}

}  // namespace

DiveStep diveSolution(const Pilot& pilot, const DVector& target, double distance, double cruise,
                      double endSpeed) {
    const DVector line = target - pilot.position, sight = unitOr(line, pilot.forward);
    const double left = vec3dLength(line) - distance;
    const double beyond = pilot.profile(left, cruise, endSpeed);
    // A profile that ends in a stop would pull a ship that is past its end back.
    return {{pilot.position + sight * std::max(beyond + left, 0.0), sight}, beyond >= 0};
}

Veer::Veer(const Pilot& pilot, const Sighting& target)
    : sight(unitOr(target.position - pilot.position, pilot.forward)),
      side(vec3dPerpendicularToward(sight, -target.forward())) {}

VeerStep veerSolution(const Pilot& pilot, const DVector& target, const VeerWish& wish, Veer& veer) {
    // A veer begins on the line of sight: rounding must not decide on which side of it.
    constexpr double onTheLine = 1e-6;
    const VeerArc arc(target, wish, veer);
    const DVector offset = pilot.position - target;
    const double aside = vec3Dot(offset, veer.side);

    veer.leaving |= aside >= arc.width || arc.isOutsideExit(pilot.position);
    if (veer.leaving) return leave(pilot, arc, aside, wish.speed);
    const bool early = aside > -onTheLine && -vec3Dot(offset, veer.sight) >= wish.startDistance;
    if (early || vec3dLength(pilot.position - arc.circle.centre) <= arc.circle.radius)
        return turnAlong(pilot, arc, aside, wish.speed);
    return join(pilot, arc, wish.speed);
}

ProcessPtr REvasiveDive(ShipCell target, NumberCell distance, NumberCell endSpeed, VectorCell point,
                        VectorCell up, VectorCell heading) {
    const CourseCells out{point, heading};
    return shipProcess("REvasiveDive", {target, distance, endSpeed}, {point, up, heading},
                       [=](const ShipStep& step) {
                           if (Ship* other = target.get())
                               return evasiveDive(step, other, distance.get(), endSpeed.get(), out,
                                                  up);
                           up.set({});
                           return out.hold(step.ship);
                       });
}

ProcessPtr REvasiveVeer(ShipCell target, NumberCell radius, NumberCell angle, NumberCell speed,
                        NumberCell startDistance, VectorCell point, VectorCell heading,
                        VectorCell side) {
    const VeerCells cells{target, radius, angle, speed, startDistance, {point, heading}, side};
    return shipProcess("REvasiveVeer", cells.in(), cells.out(),
                       [cells, veer = std::optional<Veer>()](const ShipStep& step) mutable {
                           return evasiveVeer(step, cells, veer);
                       });
}

ProcessPtr RDiveDirectlyAt(ShipCell target, NumberCell distance, NumberCell endSpeed,
                           VectorCell point, VectorCell heading) {
    const CourseCells out{point, heading};
    return shipProcess("RDiveDirectlyAt", {target, distance, endSpeed}, {point, heading},
                       [=](const ShipStep& step) {
                           if (!target.get()) return out.hold(step.ship);
                           const Pilot pilot(step);
                           const DiveStep dive =
                               diveSolution(pilot, perceive(step.agent, target.get()).position,
                                            distance.get(), pilot.topSpeed, endSpeed.get());
                           out.set(dive.course);
                           return succeedWhen(dive.arrived);
                       });
}

ProcessPtr RVeerAway(ShipCell target, NumberCell radius, NumberCell angle, NumberCell speed,
                     NumberCell startDistance, VectorCell point, VectorCell heading,
                     VectorCell side) {
    const VeerCells cells{target, radius, angle, speed, startDistance, {point, heading}, side};
    return shipProcess("RVeerAway", cells.in(), cells.out(),
                       [cells, veer = std::optional<Veer>()](const ShipStep& step) mutable {
                           if (!cells.target.get()) return cells.course.hold(step.ship);
                           const Pilot pilot(step);
                           const Sighting seen = perceive(step.agent, cells.target.get());
                           cells.course.set(cells.advance(pilot, seen, veer).course);
                           return succeedWhen(vec3dLength(seen.position - pilot.position) >
                                              pilot.radius + seen.radius + wellAway);
                       });
}

ProcessPtr RDiveToSide(ShipCell target, NumberCell distance, VectorCell point, VectorCell heading) {
    const CourseCells out{point, heading};
    return shipProcess("RDiveToSide", {target, distance}, {point, heading},
                       [=, side = DVector()](const ShipStep& step) mutable {
                           if (!target.get()) return out.hold(step.ship);
                           const DiveStep dive =
                               diveToSide(Pilot(step), perceive(step.agent, target.get()),
                                          distance.get(), side);
                           out.set(dive.course);
                           return succeedWhen(dive.arrived);
                       });
}
