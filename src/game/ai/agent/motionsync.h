// Dead reckoning in a network game: what the peers believe of an own ship's motion, and the
// smoothed motion of one of theirs.
#pragma once

#include <cstdint>
#include <memory>

#include "game/ai/motion/integrator.h"

struct ShipMotionSync;

struct ReceivedMotion {
    MotionState state;
    double targetSpeed = 0;
    uint32_t time = 0;  // of the network, ms
};

std::shared_ptr<ShipMotionSync> shipMotionSyncCreate(const Ship* ship);
void shipMotionSyncRebase(ShipMotionSync& sync, const Ship* ship);
void shipMotionSyncSample(ShipMotionSync& sync, const Ship* ship);
bool shipMotionSyncDue(ShipMotionSync& sync, const Ship* ship);
void shipMotionSyncExtrapolate(ShipMotionSync& sync, Ship* ship);
void shipMotionSyncSetReceived(ShipMotionSync& sync, const ReceivedMotion& received);
