#include "game/ai/process/stop.h"

#include "game/ai/motion/forces.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/piloting.h"
#include "game/ai/warp/clearpoint.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"

#include <algorithm>
#include <numbers>

namespace {

DVector safeStopPoint(const Pilot& pilot) {
    if (!resourceBelowLimit(pilot.ship->impulse) || pilot.braking <= 0) return pilot.position;
    const double speed = shipVelocityInShipFrame(pilot.ship).z;
    const double distance = speed * speed / (2 * pilot.braking);
    return FindClearWarpPoint(pilot.ship, pilot.position + pilot.forward * distance, 0,
                              1.2 * distance);
}

}  // namespace

bool shipHasMoved(const Ship* ship) {
    return ship->positionHistory[2] != ship->positionHistory[1] ||
           ship->orientationHistory[2] != ship->orientationHistory[1];
}

ProcessPtr RSlowToStop(NumberCell rate, VectorCell point, VectorCell heading) {
    return shipProcess("RSlowToStop", {rate}, {point, heading}, [=](const ShipStep& step) {
        if (!shipHasMoved(step.ship)) return Status::running;
        const Pilot pilot(step);
        // Without what it drifts sideways: that would turn into speed ahead.
        const double speed = vec3Dot(pilot.velocity, pilot.forward);
        const double left = std::max(std::abs(speed) - rate.get() * pilot.dt, 0.0);
        return CourseCells{point, heading}.set(
            {pilot.position + pilot.forward * (std::copysign(left, speed) * pilot.dt),
             pilot.forward});
    });
}

ProcessPtr CutThrottleInBeam() {
    return shipProcess("CutThrottleInBeam", {}, {}, [](const ShipStep& step) {
        constexpr double inPlace = 100;
        Ship* const ship = step.ship;
        const Ship* holder = ship->tractorHolder.get();
        if (holder || ship->tractoredShip) ship->velocity = {};
        // At the end of the beam it goes along, and brakes no more than the beam allows for: a
        // drive that held against the beam would turn the pull aside, and the two would sail off
        // faster and faster.
        if (holder && std::abs(shipBeyondHoldDistance(holder, ship)) < inPlace) {
            const double speed = vec3Dot(shipWorldVelocity(holder), shipAxisZ(ship));
            const double braking = 0.5 * ship->MaxAcceleration.z * step.dt;
            ship->velocity.z =
                float(std::copysign(std::max(std::abs(speed) - braking, 0.0), speed));
        }
        return Status::running;
    });
}

ProcessPtr SafeSlowToStopProcess(VectorCell point, VectorCell up, VectorCell heading) {
    constexpr double closeEnough = 100, sharpTurn = std::numbers::pi / 6;
    const auto stop = [=, out = CourseCells{point, heading}](const ShipStep& step) {
        const Pilot pilot(step);
        DVector way = safeStopPoint(pilot) - pilot.position;
        const double distance = dvectorNormalize(way);
        if (distance < closeEnough) {
            up.set({});
            return out.hold(step.ship);
        }
        const double advance = pilot.progress(distance, shipExpectedSpeed(step.ship, nullptr));
        if (angleBetween(way, pilot.forward) > sharpTurn && step.ship->emergencyTurnTime <= 0)
            shipStartEmergencyTurn(step.ship);
        up.set(shipUpVectorForTurn(step.ship, way));
        way = pilot.reach(way);
        return out.set({pilot.position + way * advance, way});
    };
    return shipProcess("SafeSlowToStopProcess", {}, {point, up, heading}, stop);
}

ProcessPtr RStopX(VectorCell point, VectorCell heading) {
    return shipProcess("RStopX", {}, {point, heading},
                       [=](const ShipStep& step) { return holdCourse(step.ship, point, heading); });
}
