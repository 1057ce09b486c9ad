// How a player comes into a host's game and out of it: request and answer, kick and bye.
#pragma once

#include "game/zrnet/link/packetsocks.h"

// --- A client

// Doesn't wait, and a request can be sent at once. A connect that fails later tells nobody: the
// connecting screen sees that there is no host connection any more.
[[nodiscard]] bool netConnectToHost(const SockAddress& address);
[[nodiscard]] bool netConnectToHostByName(std::string_view host, uint16_t port);
bool netHasHostConnection();  // it stands, or is being made
void DropHostConnection();    // quietly
void netSendJoinRequest(std::string_view playerName, std::string_view password);

// --- The host

bool netKickSlot(int slot);  // false when it has no connection

// --- Both

void netSendBye();  // without it the others would take the end for a lost connection
void netSendByeAndLeave();

// --- For link/dispatch

void netOnJoinRequest(PacketSockStream& stream, Packet& packet);
void netOnJoinAnswer(PacketSockStream& stream, Packet& packet);
void netOnKick(int slot);
void netOnHostLostInLobby();
