#include "game/ai/process/attacksite.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/combat/eta.h"
#include "game/ship/record.h"
#include "math/interpolate.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <numbers>

namespace {

using std::numbers::pi;

// The circle that touches the line from the target to the site, at the site and on the ship's side,
// and the ship's way onto it. Places are counted from where that way joins the circle.
class SiteArc {
public:
    SiteArc(const Pilot& pilot, const Sighting& target, const AttackSite& site)
        : toShip_(unitOr(pilot.position - target.position, -pilot.forward)),
          outward_(unitOr(target.orientation * site.direction, toShip_)),
          across_(vec3dPerpendicularToward(outward_, toShip_)),
          circle_(target.position + outward_ * site.distance + across_ * site.arcRadius,
                  vec3Cross(across_, outward_), site.arcRadius),
          radial_(unitOr(pilot.position - circle_.centre, across_)),
          entry_(circle_, radial_, vec3dLength(pilot.position - circle_.centre)),
          shipAngle_(angleOf(radial_)) {}

    bool startsInside() const { return entry_.fromInside; }
    double radius() const { return circle_.radius; }
    double ship() const { return -entry_.length; }
    // Negative when the way from inside passes beside the site before it joins the circle.
    double site() const {
        const double angle = pi - shipAngle_ - angleBetween(radial_, entry_.joint);
        return radius() * (startsInside() ? angle : std::max(angle, 0.0));
    }
    double siteOnCircle() const { return site() + (site() < 0 ? 2 * pi * radius() : 0); }

    // From the place `exit` on, the way is straight.
    SiteStep stepTo(double place, double exit) const {
        Course course = entry_.at(std::min(place, exit));
        course.point += course.heading * std::max(place - exit, 0.0);
        return {course, site() - ship(), startsInside(), place >= site()};
    }

private:
    // It grows along the way, and is pi at the site.
    double angleOf(const DVector& radial) const {
        return std::atan2(vec3Dot(radial, outward_), vec3Dot(radial, across_));
    }

    DVector toShip_, outward_, across_;
    Circle circle_;
    DVector radial_;
    CircleEntry entry_;
    double shipAngle_;
};

// Where the ship is after this frame when it holds the arc's speed up to the exit.
double flyOn(const Pilot& pilot, const SiteArc& arc, double exit) {
    const double speed = pilot.turnSpeed(arc.radius());
    if (arc.startsInside()) return arc.ship() + speed * pilot.dt;
    return PositionTimeDtFromNowForStepDownThenUp(arc.ship(), pilot.dt, exit, speed, pilot.topSpeed,
                                                  pilot.braking, pilot.thrust);
}

SiteStep lineUp(const Pilot& pilot, const DVector& target, const DVector& axis, double radius) {
    const SiteArc arc(pilot, {.position = target, .velocity{}, .orientation{}},
                      {axis, 2 * radius, radius});
    const double exit = arc.siteOnCircle(), place = flyOn(pilot, arc, exit);
    SiteStep step = arc.stepTo(place, exit);
    step.passed = place >= exit;
    return step;
}

}  // namespace

SiteStep flyThroughSiteSolution(const Pilot& pilot, const Sighting& target,
                                const AttackSite& site) {
    const SiteArc arc(pilot, target, site);
    const double exit = arc.site() + pi / 2 * arc.radius();
    return arc.stepTo(flyOn(pilot, arc, exit), exit);
}

SiteStep stopAtSiteSolution(const Pilot& pilot, const Sighting& target, const AttackSite& site) {
    constexpr double creep = 0.75;
    const SiteArc arc(pilot, target, site);
    const double stop = arc.siteOnCircle(), left = stop - arc.ship();
    const double speed = pilot.turnSpeed(arc.radius());
    const double beyond = arc.startsInside() ? pilot.profile(left, speed)
                                             : PositionTimeDtFromNowForStepDown2x(
                                                   -left, pilot.dt, -stop, creep, speed,
                                                   pilot.topSpeed, pilot.braking);
    return arc.stepTo(stop + beyond, stop);
}

ProcessPtr RFlyToAttackSite(ShipCell target, NumberCell distance, NumberCell arcRadius,
                            VectorCell direction, VectorCell point, VectorCell heading,
                            NumberCell secondsLeft) {
    const CourseCells out{point, heading};
    return shipProcess(
        "RFlyToAttackSite", {target, distance, arcRadius, direction}, {point, heading, secondsLeft},
        [=, eta = ETA()](const ShipStep& step) mutable {
            secondsLeft.set(never);
            if (!target.get()) return out.hold(step.ship);
            const SiteStep way =
                flyThroughSiteSolution(Pilot(step), perceive(step.agent, target.get()),
                                       {direction.get(), distance.get(), arcRadius.get()});
            out.set(way.course);
            eta.addSample(way.remaining, step.dt);
            secondsLeft.set(eta.estimate().value_or(never));
            return succeedWhen(way.passed);
        });
}

ProcessPtr RStickToAttackSite(ShipCell target, NumberCell distance, NumberCell arcRadius,
                              VectorCell direction, VectorCell point, VectorCell heading) {
    constexpr double decloakWay = 3500;
    const CourseCells out{point, heading};
    return shipProcess("RStickToAttackSite", {target, distance, arcRadius, direction},
                       {point, heading}, [=](const ShipStep& step) {
                           if (!target.get()) return out.hold(step.ship);
                           const SiteStep way = stopAtSiteSolution(
                               Pilot(step), perceive(step.agent, target.get()),
                               {direction.get(), distance.get(), arcRadius.get()});
                           if (step.ship->cloak && (way.withinArc || way.remaining <= decloakWay))
                               shipAIRequestUncloak(&step.agent);
                           out.set(way.course);
                           return succeedWhen(way.passed);
                       });
}

ProcessPtr RPrepareFlybyApproachB(ShipCell target, VectorCell axis, NumberCell radius,
                                  VectorCell point, VectorCell heading) {
    const CourseCells out{point, heading};
    return shipProcess("RPrepareFlybyApproachB", {target, axis, radius}, {point, heading},
                       [=](const ShipStep& step) {
                           if (!target.get()) return out.hold(step.ship);
                           const SiteStep way =
                               lineUp(Pilot(step), perceive(step.agent, target.get()).position,
                                      axis.get(), radius.get());
                           out.set(way.course);
                           return succeedWhen(way.passed);
                       });
}
