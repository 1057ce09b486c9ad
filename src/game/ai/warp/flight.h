// The flight at warp, from the moment at which the drive engages.
//
// The ship doubles its speed three times a second, goes around the bodies in its way, and brakes
// as it has sped up. These processes hold the helm themselves, and none of them fails.
#pragma once

#include "game/ai/core/process.h"
#include "game/sound/soundids.h"

constexpr double inSystemWarpSpeed = 300000;

// It ends at rest, facing the object, which may be missing. A ship that is disabled on the way
// stops where it is.
ProcessPtr RWarpFromAToB(VectorCell destination, ShipCell object);

// --- To another system
ProcessPtr RWarpOut();
// The ship is left out of the world's update meanwhile. The direction is that of its arrival; zero
// is toward the body that it is bound for, or else straight on.
ProcessPtr InterSystemWarpCruise(VectorCell direction);
ProcessPtr RWarpIn2(VectorCell destination);

// --- For the sequence around it
enum class WarpSound {
    rampUp = SoundId::warpRampUp,
    idle = SoundId::warpIdle,
    acceleration = SoundId::warpAcceleration,
    deceleration = SoundId::warpDeceleration,
};
void shipPlayWarpSound(Ship* ship, WarpSound sound);
void shipDropOutOfWarp(Ship* ship);  // at rest, and with it the ship that it holds
