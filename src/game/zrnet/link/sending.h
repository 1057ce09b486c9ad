// How messages leave: to a slot, to a side, to all, or to one of the session's groups.
//
// Game messages go to players, the lobby's to the authorized. The host passes on whatever a client
// in the game sends it plainly, so what is meant for the host alone goes by
// netSendToSlot(hostSlot). Every send is logged with its payload's bytes, once for each receiver.
#pragma once

#include "game/zrnet/link/packetsocks.h"

// Directly, or through the host. Nothing goes to the own slot or to one that isn't valid.
void netSendToSlot(int slot, const Packet& packet);
void netSendToAllPlayers(const Packet& packet);
void netSendToTeam(const Packet& packet);
void netSendToEnemies(const Packet& packet);
void netSendToHost(const Packet& packet);
void netSendToHostRouted(const Packet& packet);
void netSendToAuthorized(const Packet& packet);
void netSendToIncoming(const Packet& packet);                  // also to those who have not joined
void netSendToIncomingExcept(int slot, const Packet& packet);  // only to those who have
void netSendToGroup(const PacketSockGroupStream& group, const Packet& packet);
void netSendOn(PacketSockStream& stream, const Packet& packet);

// The first two tell whether there were any.
bool netRemoveSocketsOfSlot(int slot);
bool netShutdownSocketsOfSlot(int slot, bool receive, bool send);
PacketSockStream* netFindSocketForSlot(int slot);
bool netIsSlotReachable(int slot);  // directly, or through the host

void netClearSendLog();
void netTrimSendLog();         // to the last three seconds
uint32_t netSendRate();        // bytes a second
uint32_t netBandwidthShare();  // the session's budget, shared with those that the host routes
bool netUnderBandwidthLimit();

// Those with an id that are not hidden.
int netCountLiveShips();
int netCountOwnLiveShips();
