// The processes with which a plan fires. None of them steers, and the target may be gone.
//
// Shoot flags are a word of ShootFlags. One that names no arc means all arcs, one that names no
// group the usual ones.
#pragma once

#include "game/ai/core/process.h"
#include "game/weapon/shootflags.h"

// All groups but the second heavy one, through all arcs.
constexpr ShootFlags shootUsualWeapons = ShootFlags::fromWord(503);

// --- These never end
// Each group fires at the target if that is seen and in reach, else at the nearest other enemy,
// unless the agent keeps to its target. Of special weapons only beams and projectiles. These three
// spare a friend, unless the ship was told to attack it.
ProcessPtr RShootAtEnemies(ShipCell target, IntCell shootFlags);
// The special weapons that shake or pound a ship through the tractor beam.
ProcessPtr Shoot_GHRC_QCB_Process(ShipCell target);
ProcessPtr ShootAMFP(ShipCell target, NumberCell gap);  // from no farther than this
// The gunner of a player's ship: fires at the ship's own target as the agent's gunner mode says.
ProcessPtr ShootByGunnerMode(IntCell shootFlags);
ProcessPtr ShootAtWhatUserTargeted(IntCell shootFlags);  // and at nothing else
ProcessPtr ShootBlindly(IntCell shootFlags);
ProcessPtr SetShipToldToAttack(ShipCell target);

// With the first group that is named, at friend or foe. It fails when the target is gone.
ProcessPtr ShootOnce(ShipCell target, IntCell shootFlags);

// --- The ramming field
ProcessPtr ShootGDDSWhenCloseToTargetShip(ShipCell target);  // succeeds once the field is up
ProcessPtr FailWhenGDDSOffOrAfterCollision();
