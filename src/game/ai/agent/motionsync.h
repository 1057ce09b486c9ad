// Dead reckoning in a network game: what the peers believe of an own ship's motion, and the
// smoothed motion of one of theirs.
//
// The owner sends a moving ship once in each send interval, and one at rest every 20 seconds. A
// peer carries the last state that it got on to the present, and steers its copy toward that.
#pragma once

#include "game/names.h"
#include "math/quaternion.h"

#include <cstdint>
#include <memory>

constexpr float noTargetSpeed = -99999;

struct ShipMotionSync {
    MotionSample sample;     // of the ship here: at the last send, or after the last smoothing step
    MotionSample base;       // what was sent last
    MotionSample reference;  // what the peers believe now; for a copy, what was received last
    uint32_t receivedAt = 0;
    int restCount = 0;  // frames in a row
};

Quaternion quaternionFromSpin(const DVector& angularVelocity);
MotionSample motionStateCapture(const Ship* ship, uint32_t time);  // without its acceleration
MotionSample motionStateExtrapolate(const MotionSample& state, uint32_t time);

uint32_t& motionSendInterval();  // ms; the network sets it by its bandwidth

std::shared_ptr<ShipMotionSync> shipMotionSyncCreate(const Ship* ship);
void shipResetMotionSync(Ship* ship);  // after it was made or placed by other means

// --- The owner's side
void shipMotionSyncRebase(ShipMotionSync& sync, const Ship* ship);  // after each send
void shipMotionSyncSample(ShipMotionSync& sync, const Ship* ship);  // once a frame
bool shipMotionSyncAtRest(ShipMotionSync& sync, const Ship* ship);
bool shipMotionSyncDue(ShipMotionSync& sync, const Ship* ship);

// --- A peer's
void shipMotionSyncSetReceived(ShipMotionSync& sync, const MotionSample& received);
void shipMotionSyncExtrapolate(ShipMotionSync& sync, Ship* ship);  // once a frame
