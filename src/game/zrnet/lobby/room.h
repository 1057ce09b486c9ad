// The game room, where the players of a game wait for its start.
#pragma once

#include "game/zrnet/link/packetsocks.h"
#include "game/zrnet/lobby/slotrecord.h"

// On the host: clears the stream's slot and puts the player into it, tells everybody, and sends him
// the twelve records and the settings.
void lobbyAdmitPlayer(PacketSockStream& stream, std::string_view name, const SockAddress& address);
void lobbyClearSlot(int slot);

// Each gets the slot as it is with a message's values in it, clamped already.
void lobbyApplySlotRecord(int slot, const PlayerSlot& record);
void lobbyApplyPlayerSettings(int slot, const PlayerSlot& record);

void lobbyReceiveSettings(Packet& packet);
void lobbyUnlockAll();
void lobbyPostChat(std::string_view name, std::string_view text);
