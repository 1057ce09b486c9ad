// Where the player's guns point while he sits in the gunnery chair. All other ships aim ahead.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"

struct Vector;

struct Bearing {
    float yaw = 0, pitch = 0;  // to starboard, and downward
};
Bearing bearingOf(const Vector& direction);

// The controls write the commanded rates of gunneryYaw and gunneryPitch anew in every frame.
void shipUpdateGunneryAim(Ship* ship, double seconds);
float shipGetMaxGunneryAngle(const Ship* ship);
float shipGetMinGunneryAngle(const Ship* ship);

ShootFlags shipGetAimedArc(const Ship* ship);  // in which the aim lies
// Fires the weapon groups that are named through that arc.
void shipFireAlongAim(Ship* ship, ShootFlags flags);
