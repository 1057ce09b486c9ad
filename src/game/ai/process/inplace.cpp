#include "game/ai/process/inplace.h"

#include "game/ai/gunnery/firepower.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/dodge.h"
#include "game/ship/ship.h"
#include "math/profiles.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

Status commandSpin(Ship* ship, const DVector& spin) {
    ship->velocity = {};
    ship->angularVelocity = vec3dToFloats(spin);
    return Status::running;
}

// The angular velocity that brings the point into the ship's x-z plane, in its frame.
DVector tiltToward(const Ship* ship, const DVector& point, double dt) {
    constexpr double level = 0.01;
    const DVector way =
        unitOr(mat3dTransMulVec(shipOrientation(ship), point - shipPosition(ship)), {0, 0, 1});
    const DVector flat = unitOr({way.x, 0, way.z}, {0, 0, 1});
    if (angleBetween(way, flat) <= level) return {};
    const double limit = std::min(ship->MaxAngularAcceleration.x, ship->MaxAngularAcceleration.z);
    const double angle = angleBetween(way, turnDirectionToward(way, flat, dt, limit, limit));
    return vec3Normalized(vec3Cross(flat, way)) * (angle / dt);
}

enum class Side { fore, aft, port, starboard };  // the weapons' arcs

Side strongestSide(Ship* ship) {
    if (shipActiveSpecialMount(ship)) return Side::fore;
    const auto strength = [ship](Side side) {
        const Resource* shield = std::array{ship->ShieldFore, ship->ShieldAft, ship->ShieldPort,
                                            ship->ShieldStarboard}[size_t(side)];
        return shipExpectedWeaponDamage(ship, int(side)) *
               (0.2 + 0.8 * std::clamp(resourceCombinedLevel(shield), 0.0, 1.0));
    };
    return std::ranges::max(std::array{Side::fore, Side::aft, Side::starboard, Side::port}, {},
                            strength);
}

struct Attitude {
    DVector heading, up;
};

Attitude presenting(const Ship* ship, Side side, const DVector& fromEnemy) {
    if (side == Side::fore) return {-fromEnemy, {}};
    if (side == Side::aft) return {fromEnemy, {}};
    DMatrix turned = shipOrientation(ship);
    mat3dTurnAxis0Toward(turned, side == Side::port ? fromEnemy : -fromEnemy);
    return {turned.column(2), turned.column(1)};
}

// The time to turn the side there, and then to use it.
double timeToKeepSide(const Ship* ship, const DVector& heading) {
    constexpr double leastTurnTime = 2, fightTime = 20;
    const DVector limits = shipAngularAccelerationLimitsIgnoringEmergencyTurns(ship);
    const double acceleration = std::max(limits.x + limits.y, leastTurnRate);
    const double rate = 0.7 * std::max(shipMaxTurnRate(ship), leastTurnRate);
    const double angle = angleBetween(shipAxisZ(ship), heading);
    return std::max(MinTimeToTravel(angle, rate, acceleration, acceleration), leastTurnTime) +
           fightTime;
}

}  // namespace

ProcessPtr RSpinAt(ShipCell target, NumberCell rate) {
    return shipProcess("RSpinAt", {target, rate}, {}, [=](const ShipStep& step) {
        DVector spin;
        if (target.get())
            spin = tiltToward(step.ship, perceive(step.agent, target.get()).position, step.dt);
        return commandSpin(step.ship, {spin.x, rate.get(), spin.z});
    });
}

ProcessPtr SpinInPlace(NumberCell rate) {
    return shipProcess("SpinInPlace", {rate}, {}, [=](const ShipStep& step) {
        return commandSpin(step.ship, {0, rate.get(), 0});
    });
}

ProcessPtr RTractorFight1(ShipCell target, VectorCell point, VectorCell up, VectorCell heading) {
    constexpr double standoff = 3500;
    const auto fight = [=, out = CourseCells{point, heading}, side = Side::fore,
                        timer = 0.0](const ShipStep& step) mutable {
        Ship* const enemy = target.get() ? target.get() : step.ship->tractoredShip.get();
        if (!enemy) return Status::succeeded;
        const Pilot pilot(step);
        const DVector place = perceive(step.agent, enemy).position;
        const DVector fromEnemy = unitOr(pilot.position - place, -pilot.forward);
        if (!shipOutweighs(step.ship, enemy)) {
            if (const auto dodge = shipPointAlongDirection(step.ship, enemy, -fromEnemy)) {
                up.set({});
                return out.set(*dodge);
            }
        }

        const bool choosing = timer <= 0;
        if (choosing) side = strongestSide(step.ship);
        const Attitude attitude = presenting(step.ship, side, fromEnemy);
        timer = choosing ? timeToKeepSide(step.ship, attitude.heading) : timer - step.dt;

        const bool backOff =
            !step.ship->tractorHolder && shipGapDistance(step.ship, enemy) < standoff;
        up.set(attitude.up);
        return out.set({backOff ? place + fromEnemy * standoff : pilot.position,
                        pilot.reach(attitude.heading)});
    };
    return shipProcess("RTractorFight1", {target}, {point, up, heading}, fight);
}
