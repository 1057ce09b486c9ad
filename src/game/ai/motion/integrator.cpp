#include "game/ai/motion/integrator.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/motion/flightrules.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/path.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shaking.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/commands.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/rotation.h"

#include <limits>

namespace {

constexpr float rockWatchRadius = 12000;

SpeedLimits impulseLimits(const Ship* ship) {
    const double top = shipGetImpulseSpeed(ship);
    return {std::max(-top, shipMaxReverseSpeed(ship)), top, ship->MaxAcceleration.z,
            0.5 * ship->MaxAcceleration.z};
}

// The player's throttle follows what the drive can give.
void limitThrottle(Ship* ship) {
    if (ship != shipGetPlayer() || shipHasMode(ship, AgentMode::warpMotion)) return;
    if (ship->aiFlags.has(AiFlag::AI_FLYS_SHIP) && !ship->flags2.has(ShipState2::gunnery)) return;
    const SpeedLimits limits = impulseLimits(ship);
    ship->velocity.z = float(BoxedValue(ship->velocity.z, limits.floor, limits.top));
}

void gatherForces(Ship* ship, double dt) {
    if (ship == shipGetCameraShip()) return;
    shipGravityStep(ship);
    shipTractorStep(ship, dt);
    if (!netGameActive()) {
        shipTurbulenceShake(ship, dt);
        shipTractorBeamShake(ship, dt);
    }
    shipAddExtraVelocityForce(ship, dt);
}

// How fast the ship would go along `forward` if it did all that it is commanded at once.
double wantedSpeed(const Ship* ship, const MotionState& now, const DVector& forward, double dt) {
    const DMatrix turned = flightTurned(now.orientation, DVector(ship->angularVelocity), dt);
    return vec3Dot(turned * DVector(ship->velocity), forward);
}

MotionState normalRule(Ship* ship, const MotionState& now, double dt) {
    const SpeedLimits limits = impulseLimits(ship);
    FlightStep step = flightCoast(ship, now, limits.top, dt);
    const double wanted = wantedSpeed(ship, now, step.orientation.column(2), dt);
    step.setForwardSpeed(flightReachableSpeed(step.forwardSpeed(dt), wanted, limits, dt), dt);
    return flightFinish(now, step, dt);
}

MotionState warpRule(const Ship* ship, const MotionState& now, double dt) {
    const DVector turn =
        mat3dToRotationVector(mat3dFromRotationVector(DVector(ship->angularVelocity) * dt));
    const DVector allAxes(1, 1, 1);
    const DVector spin =
        flightReachableSpin(now.angularVelocity, turn * (1 / dt), allAxes * shipWarpTurnRate(ship),
                            allAxes * shipWarpTurnAcceleration(ship), dt);
    const DMatrix orientation = flightTurned(now.orientation, spin, dt);
    const DVector forward = orientation.column(2);
    const double speed = std::max(wantedSpeed(ship, now, forward, dt), 0.0);
    return flightFinish(now, {forward * (speed * dt), orientation, spin}, dt);
}

bool fliesStraightAgain(const FlightStep& step) {
    return vec3Dot(vec3Normalized(step.move), step.orientation.column(2)) > 0.98 &&
           vec3dLength(step.angularVelocity) < 0.01;
}

MotionState driftRule(Ship* ship, const MotionState& now, double dt) {
    constexpr double lossPerStep = 0.003;
    AgentMotion& agent = shipAgentMotion(ship);
    MotionState kicked = now;
    kicked.velocity += agent.velocityKick;
    kicked.angularVelocity += agent.spinKick;

    const bool recovering = shipIsRecovering(ship);
    const DVector spin =
        recovering ? shipBreakdownRecoveryTurn(ship, kicked, dt) : kicked.angularVelocity;
    const FlightStep step{
        flightDrift(ship, now.orientation, kicked.velocity * (1 - lossPerStep), dt),
        flightTurned(now.orientation, spin, dt), spin};
    if (recovering && fliesStraightAgain(step)) agent.breakdownCountdown = 0;
    return flightFinish(now, step, dt);
}

MotionState carriedRule(const Ship* holder, const MotionState& now) {
    return {shipPosition(holder) + shipOrientation(holder) * DVector(holder->towOffset),
            mat3dTransMulVec(now.orientation, shipWorldVelocity(holder)),
            {},
            now.orientation,
            {}};
}

// As floats, which is how most of it is stored.
bool isFinite(const MotionState& state) {
    const DMatrix& m = state.orientation;
    for (const DVector& v : {state.position, state.velocity, state.acceleration,
                             state.angularVelocity, m[0], m[1], m[2]})
        if (!(vec3dLength(v) < std::numeric_limits<float>::max())) return false;
    return true;
}

void store(Ship* ship, const MotionState& state) {
    Object3D* object = ship->object;
    shipStorePosition(ship, state.position);
    object->localVelocity = vec3dToFloats(state.velocity);
    object->localAcceleration = vec3dToFloats(state.acceleration);
    object->orientation = mat3dToFloat(state.orientation);
    ship->speed = float(vec3dLength(state.velocity));
    ship->currentAngularVelocity = vec3dToFloats(state.angularVelocity);

    matrixOrthonormalize(object->orientation);
    if (object->firstChild) objectMove(object->firstChild);
    if (!ship->shield) return;
    shieldSetPosition(ship->shield.get(), object->position);
    shieldSetOrientation(ship->shield.get(), object->orientation);
}

void sendMotionFlag(Ship* ship) {
    if (ship->netMotionFlag == ship->netMotionRequest) return;
    ship->netMotionRequest = false;
    ship->netMotionFlag = !ship->netMotionFlag;
    peers().netSendMotionFlag(ship, ship->netMotionFlag);
}

}  // namespace

MotionState shipPresentMotion(const Ship* ship) {
    return {shipPosition(ship), shipVelocityInShipFrame(ship),
            DVector(ship->object->localAcceleration), shipOrientation(ship),
            DVector(ship->currentAngularVelocity)};
}

void shipAddExtraVelocityForce(Ship* ship, double dt) {
    AgentMotion& agent = shipAgentMotion(ship);
    agent.externalForce += agent.extraVelocity * (shipMass(ship) / dt);
}

MotionState shipIntegrateMotion(Ship* ship) {
    const double dt = motionFrameTime();
    const AgentMotion& agent = shipAgentMotion(ship);
    const bool controlled = shipIsControlledAndFree(ship);
    if (controlled) limitThrottle(ship);
    gatherForces(ship, dt);

    const MotionState now = shipPresentMotion(ship);
    ship->rockWatchRadius = 0;
    if (agent.mode.has(AgentMode::immovable)) return {now.position, {}, {}, now.orientation, {}};
    const Ship* holder = ship->tractorHolder.get();
    if (holder && ShipIsWarpingWithDriveNarrow(holder)) return carriedRule(holder, now);
    if (!controlled || shipIsBrokenDown(ship)) return driftRule(ship, now, dt);

    ship->rockWatchRadius = rockWatchRadius;
    if (agent.mode.has(AgentMode::warpMotion)) return warpRule(ship, now, dt);
    if (agent.mode.has(AgentMode::emergencyReverse)) return shipEmergencyReverseRule(ship, now, dt);
    if (agent.mode.has(AgentMode::emergencyStop)) return shipEmergencyStopRule(ship, now, dt);
    return normalRule(ship, now, dt);
}

void shipSetMotionState(Ship* ship, const MotionState& state) {
    AgentMotion& agent = shipAgentMotion(ship);
    if (isFinite(state)) store(ship, state);
    shipPredictPath(ship);

    // Also after a refusal: a push may be what spoiled the state.
    agent.mode.clear(AgentMode::warpMotion);
    agent.externalForce = agent.velocityKick = agent.spinKick = {};
    shipEmergencyTurnEffects(ship);
    const bool backing = ship->object->localVelocity.z < 0;
    agent.backingTime = backing ? agent.backingTime + motionFrameTime() : 0;
}

void shipUpdateMotion(Ship* ship) {
    shipSetMotionState(ship, shipIntegrateMotion(ship));

    const double dt = motionFrameTime();
    RShipAI& agent = *GetOrMakeShipAI(ship);
    CountDown(agent.breakdownCountdown, dt);
    if (CountDown(agent.emergencyStopCountdown, dt)) agent.mode.set(AgentMode::emergencyStop);
    if (CountDown(agent.emergencyReverseCountdown, dt)) agent.mode.set(AgentMode::emergencyReverse);
    agent.extraVelocity = {};
    agent.mode.clear({AgentMode::guidedTorpedo, AgentMode::ramming});
    agent.UpdateTargetAspectTimer();
    sendMotionFlag(ship);
}
