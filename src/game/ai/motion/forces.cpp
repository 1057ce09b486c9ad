#include "game/ai/motion/forces.h"

#include "game/ai/combat/evaluation.h"
#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/netstate.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/tractor.h"
#include "math/interpolate.h"
#include "math/profiles.h"

namespace {

bool isCelestial(const Ship* ship) { return ship->flags2.has(ShipState2::celestialBody); }
bool isSwitchedOn(const Resource* system) {
    return system && system->has(ResourceFlag::switchedOn);
}

double gravityRange(const Ship* body) {
    return body->radius * (body->GravitationalRange > 0 ? body->GravitationalRange : 1);
}

double pullAtCentre(const Ship* body) {
    return (body->GravitationalConstant > 0 ? body->GravitationalConstant : 1e-6) * shipMass(body);
}

bool exertsForce(const Ship* holder) {
    return shipGetTractorLink(holder) && !shipTractorBeamPassive(holder);
}

bool sharesContacts() { return netGameActive() && netRemoteContactFlag(); }
bool isRemote(const Ship* ship) { return ship && netIsRemoteObject(ship); }

// What brings the target to the hold distance and to the tractorer's velocity within a step.
DVector holdingAcceleration(const Ship* tractorer, const Ship* target, double strength, double dt) {
    constexpr double reelingSpeed = 400;
    const DVector outward = shipVectorTo(tractorer, target);
    const double excess = shipBeyondHoldDistance(tractorer, target);
    const DVector velocity = shipWorldVelocity(tractorer);
    const double top = vec3dLength(velocity) + reelingSpeed - vec3Dot(velocity, outward);
    const double start = -std::abs(excess);
    const double step = PositionTimeDtFromNowForStepDown(start, dt, 0, top, 0.8 * strength) - start;
    const DVector relative = outward * ((excess >= 0 ? -step : step) / dt);
    return (velocity + relative - shipWorldVelocity(target)) * (1 / dt);
}

// The held ship's drive cancels what it can of an acceleration along its axis.
DVector lessOwnThrust(const Ship* target, const DVector& acceleration) {
    if (!shipIsControlledAndFree(target)) return acceleration;
    const DVector forward = shipAxisZ(target);
    const double thrust = target->MaxAcceleration.z;
    return acceleration -
           forward * BoxedValue(vec3Dot(acceleration, forward), -thrust, 0.5 * thrust);
}

double fullCounterThrust(const Ship* ship) { return 0.2 * ship->MaxAcceleration.z; }

}  // namespace

double shipCounterThrust(const Ship* ship) {
    if (!isSwitchedOn(ship->impulse)) return 0;
    const double output = resourceGetOutput(ship->impulse);
    const double most = resourceGetMaxOutput(ship->impulse);
    return fullCounterThrust(ship) * (most > 0 ? output / most : 1);
}

DVector shipReduceByCounterThrust(const Ship* ship, const DVector& force) {
    const double pull = vec3dLength(force), held = shipCounterThrust(ship) * shipMass(ship);
    return held >= pull ? DVector{} : force * ((pull - held) / pull);
}

GravityPull shipGravityPullFrom(const Ship* ship, const Ship* body) {
    const auto [direction, distance] = shipVectorAndDistanceTo(ship, body);
    const double range = gravityRange(body);
    if (distance >= range) return {direction, 0};
    const double depth = (range - distance) / range;
    return {direction, pullAtCentre(body) * depth * depth};
}

DVector shipGravity(const Ship* ship) {
    if (ship == shipGetCameraShip() || shipHasMode(ship, AgentMode::noGravity) || isCelestial(ship))
        return {};
    DVector acceleration;
    for (const Ship& body : ships()) {
        if (!isCelestial(&body) || !shipsInSamePlace(ship, &body)) continue;
        const GravityPull pull = shipGravityPullFrom(ship, &body);
        acceleration += pull.direction * pull.acceleration;
    }
    return acceleration;
}

void shipGravityStep(Ship* ship) {
    const DVector acceleration = shipGravity(ship);
    if (acceleration == DVector{}) return;
    shipAgentMotion(ship).externalForce +=
        shipReduceByCounterThrust(ship, acceleration * shipMass(ship));
}

double shipGravityLimitRadius(const Ship* ship, const Ship* body) {
    const double range = gravityRange(body);
    if (shipDistance(ship, body) >= range) return 0;
    return range - range * std::sqrt(shipCounterThrust(ship) / pullAtCentre(body));
}

double shipLeastGravityLimitRadius(const Ship* ship, const Ship* body) {
    const double range = gravityRange(body), pull = range > 0 ? pullAtCentre(body) : 0;
    return pull > fullCounterThrust(ship)
               ? range - range * std::sqrt(fullCounterThrust(ship) / pull)
               : 0;
}

double shipImpulsePowerAgainstGravity(const Ship* ship) {
    constexpr double reserve = 1.01;  // with the exact power, rounding lets it sink
    const double pull = vec3dLength(shipGravity(ship)) * reserve, held = fullCounterThrust(ship);
    if (!ship->impulse || pull == 0) return 0;
    if (pull >= held) return resourceGetPowerHigh(ship->impulse);
    return shipImpulsePowerForOutput(ship, resourceGetMaxOutput(ship->impulse) * pull / held);
}

double shipImpulsePowerForOutput(const Ship* ship, double output) {
    if (!ship->impulse) return 0;
    return std::max(resourcePowerForOutput(ship->impulse, std::abs(output)), 0.0);
}

double shipBeyondHoldDistance(const Ship* tractorer, const Ship* target) {
    return shipDistance(tractorer, target) - tractorer->radius - target->radius -
           tractorer->tractorDistance;
}

TractorForces shipTractorForces(const Ship* tractorer, const Ship* target, double dt) {
    constexpr double tooHeavy = 64;
    if (!tractorer->tractorBeam || ShipIsWarpingWithDriveNarrow(tractorer) ||
        ShipIsWarpingWithDriveNarrow(target))
        return {};
    const double mass = shipMass(target), strength = shipTractorOutput(tractorer) / mass;
    DVector pull = lessOwnThrust(target, holdingAcceleration(tractorer, target, strength, dt));
    const double wanted = dvectorNormalize(pull);
    const DVector force = pull * (std::min(wanted, strength) * mass);

    const DVector line = shipVectorTo(tractorer, target);
    TractorForces forces{line * -vec3Dot(force, line), force};
    if (shipHasMode(tractorer, AgentMode::tractorImmune)) forces.onTractorer = {};
    if (shipHasMode(target, AgentMode::tractorImmune) || mass > tooHeavy * shipMass(tractorer))
        forces.onTarget = {};
    if (sharesContacts() && isRemote(tractorer) != isRemote(target)) {
        forces.onTractorer *= 0.2;
        forces.onTarget *= 0.55;
    }
    return forces;
}

void shipTractorStep(Ship* ship, double dt) {
    Ship *held = ship->tractoredShip.get(), *holder = ship->tractorHolder.get();
    DVector& force = shipAgentMotion(ship).externalForce;
    if (sharesContacts() && (isRemote(ship) || isRemote(held) || isRemote(holder))) {
        // Each machine moves only its own end of a beam.
        if (holder && exertsForce(holder)) force += shipTractorForces(holder, ship, dt).onTarget;
        if (held && exertsForce(ship)) force += shipTractorForces(ship, held, dt).onTractorer;
        return;
    }
    if (!held || held->tractorHolder != ship) return;
    if (!isSwitchedOn(ship->tractorBeam) || !exertsForce(ship)) return;
    const TractorForces forces = shipTractorForces(ship, held, dt);
    force += forces.onTractorer;
    shipAgentMotion(held).externalForce += forces.onTarget;
}

double shipTractorRangeFactor(const Ship* target, const Ship* tractorer) {
    const double range = shipDefaults().MaxTractorRange;
    const double radii = double(target->radius) + tractorer->radius;
    return InterpolateClamped(radii + 0.8 * range, 1, radii + range, 0,
                              shipDistance(target, tractorer));
}

TractorCheckResult shipTractorCheck(Ship* target, Ship* tractorer) {
    using enum TractorCheckResult;
    constexpr double faintest = 0.01;
    if (!tractorer->tractorBeam || !shipIsValid(target)) return impossible;
    if (isCelestial(target) || ShipIsWarpingWithDrive(tractorer)) return impossible;
    if (shipTractorRangeFactor(target, tractorer) <= 0) return outOfRange;
    if (shipHasMode(target, AgentMode::tractorImmune)) return impossible;
    return shipDetectionLevel(tractorer, target, false) >= faintest ? possible : impossible;
}

double shipTractorOutput(const Ship* ship) { return resourceGetOutput(ship->tractorBeam); }

bool shipTractorBeamPassive(const Ship* ship) {
    const TractorLink* link = shipGetTractorLink(ship);
    return link && link->mount && link->mount->group->flags.has(WeaponFlag::cage);
}
