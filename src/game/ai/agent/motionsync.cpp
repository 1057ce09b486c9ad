#include "game/ai/agent/motionsync.h"

#include "base/state.h"
#include "engine3d/object.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/motion/integrator.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/peers.h"
#include "game/ship/record.h"
#include "math/rotation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr uint32_t keepAliveMs = 20000;
constexpr double smoothingAllowance = 0.2;  // seconds

struct Tuning {
    uint32_t sendInterval = 100;
};
ProgramState<Tuning> tuning;

uint32_t now() { return peers().netGetTime(); }

DVector rotated(const Quaternion& turn, const DVector& v) {
    DVector result;
    return turn.RotateVector(result, v);
}

bool standsAsBelieved(const MotionSample& belief, const MotionSample& present) {
    return vec3dLength(belief.position - present.position) <= 0.01 &&
           belief.velocity == DVector{} && present.velocity == DVector{} &&
           std::abs(1 - belief.orientation.Dot(present.orientation)) <= 0.00001;
}

}  // namespace

Quaternion quaternionFromSpin(const DVector& angularVelocity) {
    DVector axis;
    double angle = 0;
    SplitRotationVector(angularVelocity, axis, angle);
    Quaternion spin;
    spin.FromAxisAngle(axis, angle != 0 ? angle : double{2 * std::numbers::pi_v<float>});
    return spin;
}

MotionSample motionStateCapture(const Ship* ship, uint32_t time) {
    MotionSample state;
    state.position = DVector(ship->object->position);
    state.velocity = DVector(ship->object->localVelocity);
    state.orientation.FromMatrix(shipOrientation(ship));
    state.spin = quaternionFromSpin(DVector(ship->currentAngularVelocity));
    state.targetSpeed = ship->velocity.z;
    state.time = time;
    return state;
}

MotionSample motionStateExtrapolate(const MotionSample& state, uint32_t time) {
    MotionSample later = state;
    later.time = time;
    if (time <= state.time) return later;

    const double dt = (time - state.time) / 1000.0;
    later.position += rotated(state.orientation, state.velocity * dt);
    Quaternion turn = state.spin;
    turn.ScaleAngle(dt);
    later.orientation.Multiply(state.orientation, turn);

    DVector velocity = state.velocity + state.acceleration * dt;
    const double target = state.targetSpeed;
    if (state.targetSpeed != noTargetSpeed && (target < state.velocity.z) != (target < velocity.z))
        velocity.z = target;
    later.velocity = rotated(turn, velocity);
    later.acceleration = rotated(turn, (velocity - state.velocity) * (1 / dt));
    return later;
}

uint32_t& motionSendInterval() { return tuning->sendInterval; }

std::shared_ptr<ShipMotionSync> shipMotionSyncCreate(const Ship* ship) {
    if (!ship || !ship->object) return nullptr;
    const MotionSample present = motionStateCapture(ship, now());
    return std::make_shared<ShipMotionSync>(
        ShipMotionSync{present, present, present, present.time, 0});
}

void shipResetMotionSync(Ship* ship) { GetOrMakeShipAI(ship)->ResetNetPrediction(); }

void shipMotionSyncRebase(ShipMotionSync& sync, const Ship* ship) {
    sync.sample = sync.base = motionStateCapture(ship, now());
    sync.restCount = 0;
}

void shipMotionSyncSample(ShipMotionSync& sync, const Ship*) {
    sync.reference = motionStateExtrapolate(sync.base, now());
}

bool shipMotionSyncAtRest(ShipMotionSync& sync, const Ship* ship) {
    constexpr int framesToRest = 3;
    if (ship->flags.has(ShipState::hidden)) return true;
    const bool still = standsAsBelieved(sync.reference, motionStateCapture(ship, 0));
    sync.restCount = still ? std::min(sync.restCount + 1, framesToRest) : 0;
    return sync.restCount == framesToRest;
}

bool shipMotionSyncDue(ShipMotionSync& sync, const Ship* ship) {
    const uint32_t elapsed = now() - sync.base.time;
    return (!shipMotionSyncAtRest(sync, ship) && elapsed >= tuning->sendInterval) ||
           elapsed >= keepAliveMs;
}

void shipMotionSyncSetReceived(ShipMotionSync& sync, const MotionSample& received) {
    sync.receivedAt = now();
    sync.reference = received;
    sync.reference.time = std::min(received.time, sync.receivedAt);
    sync.base = sync.sample;
}

void shipMotionSyncExtrapolate(ShipMotionSync& sync, Ship* ship) {
    const uint32_t time = now();
    const double horizon = tuning->sendInterval / 1000.0 + smoothingAllowance;
    const MotionSample believed = motionStateExtrapolate(sync.reference, time);
    const MotionSample goal =
        motionStateExtrapolate(sync.reference, time + static_cast<uint32_t>(horizon * 1000));
    DMatrix goalOrientation;
    goal.orientation.ToMatrix(goalOrientation);

    const double step = motionFrameTime(), lead = step + horizon, share = step / lead;
    const MotionState present = shipPresentMotion(ship);
    const DVector velocity = present.orientation * present.velocity * (1 - share) +
                             (goal.position - present.position) * (share / lead);
    const DVector spin =
        mat3dRotationVectorBetween(present.orientation, goalOrientation) * (1 / lead);
    DVector position = present.position + velocity * step;
    position += (believed.position - position) * std::min(step, 1.0);

    shipSetMotionState(ship, {position,
                              believed.velocity,
                              {},
                              mat3dMul(present.orientation, mat3dFromRotationVector(spin * step)),
                              spin});
    sync.sample = motionStateCapture(ship, time);
}
