#include "game/ai/process/orbit.h"

#include "game/ai/core/random.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/debug.h"
#include "math/rotation.h"

namespace {

DVector radialOf(const Pilot& pilot, const DVector& centre) {
    return unitOr(pilot.position - centre, {0, 0, 1});
}

// The axis of an orbit. Every few seconds it sets out for a random one near it.
class Wander {
public:
    void start(const DVector& axis) {
        previous_ = next_ = axis;
        startPeriod();
    }

    void advance(double dt) {
        timer_ += dt;
        if (timer_ <= period_) return;
        startPeriod();
        previous_ = next_;
        for (int i = 0; i < 3; ++i) next_[i] += 0.5 - RandomUniform();
        next_ = unitOr(next_, {1, 0, 0});
    }

    Course fly(const Pilot& pilot, double cruise, const DVector& centre, double radius,
               const DVector& radial) const {
        const DVector axis = vec3dTurnTowardLimited(previous_, next_, timer_ / period_);
        const DVector hint = vec3Cross(vec3dPerpendicularToward(radial, axis), radial);
        return shipOrbitSolution(pilot, cruise, {centre, radius, pilot.turnSpeed(radius), hint});
    }

    Course buzz(const ShipStep& step, const Pilot& pilot, double cruise, const DVector& centre,
                double radius) {
        const DVector radial = radialOf(pilot, centre);
        // The centre may have been missing in the first step.
        if (step.first || period_ == 0)
            start(vec3dAnyPerpendicular(radial));
        else
            advance(pilot.dt);
        return fly(pilot, cruise, centre, radius, radial);
    }

private:
    void startPeriod() {
        timer_ = 0;
        period_ = 2 * (1 + RandomUniform());
    }

    DVector previous_{1, 0, 0}, next_{1, 0, 0};
    double timer_ = 0, period_ = 0;
};

}  // namespace

Course shipOrbitSolution(const Pilot& pilot, double cruise, const OrbitWish& orbit) {
    const DVector radial = radialOf(pilot, orbit.centre);
    const DVector axis = vec3Cross(radial, vec3dPerpendicularToward(radial, orbit.hint));
    const CircleEntry entry({orbit.centre, axis, orbit.radius}, radial,
                            vec3dLength(pilot.position - orbit.centre));
    return pilot.reachable(entry.at(entry.fromInside
                                        ? orbit.speed * pilot.dt - entry.length
                                        : pilot.profile(entry.length, cruise, orbit.speed)));
}

ProcessPtr RFlyToOrbit(ShipCell centre, NumberCell radius, NumberCell speed, VectorCell hint,
                       VectorCell point, VectorCell heading, VectorCell headingCopy) {
    const auto fly = [=](const ShipStep& step) {
        const Pilot pilot(step);
        Course course = pilot.hold();
        if (centre.get()) {
            const DVector middle = perceive(step.agent, centre.get()).position;
            course = shipOrbitSolution(pilot, pilot.topSpeed,
                                       {middle, radius.get(), speed.get(), hint.get()});
        }
        headingCopy.set(course.heading);
        return CourseCells{point, heading}.set(course);
    };
    return shipProcess("RFlyToOrbit", {centre, radius, speed, hint}, {point, heading, headingCopy},
                       fly);
}

ProcessPtr RBuzzAroundShip(ShipCell centre, NumberCell radius, VectorCell point,
                           VectorCell heading) {
    const auto fly = [=, wander = Wander()](const ShipStep& step, const Pilot& pilot,
                                            const Sighting& other) mutable {
        return wander.buzz(step, pilot, pilot.topSpeed, other.position, radius.get());
    };
    return solverProcessBy("RBuzzAroundShip", centre, {centre, radius}, {point, heading}, fly);
}

ProcessPtr RBuzzAroundPoint(VectorCell centre, NumberCell radius, VectorCell point,
                            VectorCell heading) {
    const auto fly = [=, wander = Wander()](const ShipStep& step, const Pilot& pilot) mutable {
        const double cruise = shipExpectedSpeed(step.ship, nullptr);
        return wander.buzz(step, pilot, cruise, centre.get(), radius.get());
    };
    return solverProcess("RBuzzAroundPoint", {centre, radius}, {point, heading}, fly);
}

ProcessPtr LoiterAroundCurrentLocation(NumberCell radius, VectorCell point, VectorCell heading) {
    const auto fly = [=, wander = Wander(), centre = DVector()](const ShipStep& step,
                                                                const Pilot& pilot) mutable {
        if (!step.first) return wander.buzz(step, pilot, pilot.topSpeed, centre, radius.get());
        centre = pilot.position;
        debugPrint("Starting LoiterAroundCurrentLocation (%7.1f %7.1f %7.1f) R %7.1f\n", centre.x,
                   centre.y, centre.z, radius.get());
        wander.start(vec3Normalized(shipAxisY(step.ship)));
        return wander.fly(pilot, pilot.topSpeed, centre, radius.get(), pilot.forward);
    };
    return solverProcess("LoiterAroundCurrentLocation", {radius}, {point, heading}, fly);
}
