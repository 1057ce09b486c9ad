// What arrives on a stream: who may send which message, and where it goes.
//
// A stream begins with the connection-phase handler, and gets the handlers of its role when it
// joins the player group. The session acts on its own messages; the others go up to its listener
// with the slot that they came from. Game messages wait until there is a world for them.
#pragma once

#include "game/zrnet/link/packetsocks.h"

void netConnectionPhaseHandler(PacketSockStream& stream, Packet& packet);
void netReceiveFromPeer(int slot, Packet& packet);  // what came wrapped in another message
void netSetConnectionHandlers(PacketSockStream& link);
void netOnLinkClosed(int slot);  // a stream of the player group is gone

void netProcessQueuedPackets();
void netClearQueuedPackets();
