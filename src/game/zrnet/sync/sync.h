// Ships in step: the door between the session and the messages that keep one world on all machines.
//
// Every ship exists on every machine, but only its owner simulates it. The owner tells all what
// changes; whoever does something to another machine's ship tells its owner alone.
#pragma once

#include "game/core/peers.h"
#include "game/zrnet/link/packet.h"
#include "game/zrnet/sync/contacts.h"
#include "game/zrnet/sync/motion.h"
#include "game/zrnet/sync/ownership.h"
#include "game/zrnet/sync/status.h"
#include "game/zrnet/sync/tractors.h"

// What the simulation calls. It sends only while a network game runs.
Peers& netPeers();

// Runs the handler of a game message, which may run scripts; false when the code has none. The
// session has checked its sender.
bool netDispatchSyncMessage(Packet& packet);
