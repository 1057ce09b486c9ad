// Wingmen: ships attached to a leader, each with its place on a ring behind it.
//
// Ship::wingmen is ordered by slot. A wingman owns its node, and keeps it when its leader is
// deleted. Attaching to a wingman attaches to its leader.
#pragma once

#include "base/ref.h"
#include "game/names.h"
#include "math/vector.h"

struct AttachNode {
    Ref<Ship> leader;
    Vector offset;  // in the leader's frame
    int slot = 0;
};

void shipAttachToLeader(Ship* leader, Ship* ship);  // and orders it into formation
AttachNode* shipInsertAttached(Ship* leader, Ship* ship, int slot);
void shipDetachFromLeader(Ship* ship, bool quiet);  // switches its AI off; quiet: no peer is told
void shipLayoutAttached(Ship* leader);

Ship* shipGetLeader(const Ship* ship);    // null without one, or when it is deleted
int shipGetAttachSlot(const Ship* ship);  // -1 when it isn't attached
Ship* shipFindAttachedBySlot(const Ship* leader, int slot);
