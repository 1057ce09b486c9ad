// One frame of the AI's fire: which group shoots at whom.
//
// A shot may run a script, and that may delete any ship.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"

class RShipAI;

// Flags that name no arc get all arcs, those that name no group the usual groups.
ShootFlags shootFlagsCompleted(ShootFlags flags);

// Its own side's marines are taking that ship, or about to, and this group wouldn't spare them.
// Only beams do, while a shield is in their way and the hull could take one that breaks through: a
// torpedo might come after the shield has fallen. The beams keep it down, so that others can follow
// and all can come home.
bool shipAIWouldHitMarines(const RShipAI& agent, int group, Ship* other);
// It is here, is seen, and is neither the own ship nor out of play.
bool shipAICanShootAt(RShipAI& agent, const Ship* other);

// One ready mount of the group fires, if the other is in its range and cone and nobody is in the
// way. Weapons that home or hold make the other the ship's target.
bool shipAIFireGroupAt(Ship* ship, int group, ShootFlags arcs, Ship* other);

// Each group fires at the target, which may be null. One that can't fires at the nearest other
// enemy, if that is allowed. Nothing fires while the ship's ramming field is up, which it would
// end.
enum class OtherEnemies { spared, firedAt };
void shipAIFireWeapons(RShipAI& agent, Ship* target, ShootFlags flags, OtherEnemies others);

// Along the mounts' axes, whatever is there.
void shipAIFireBlindly(Ship* ship, ShootFlags flags);
