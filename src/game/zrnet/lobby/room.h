// The game room, where the players of a game wait for its start: how its slots and settings change
// and get around.
//
// The host owns the truth. A client sends him the choices for its own slot, and gets them back in
// a record like everybody else. All this also runs in the middle of a game, for latecomers; the
// screens follow when they are up.
#pragma once

#include "game/zrnet/link/packetsocks.h"
#include "game/zrnet/lobby/slotrecord.h"

// --- On the host

void lobbySeatPlayer(int slot, std::string_view name, const SockAddress& address);
// Seats him in the stream's slot, and sends him the twelve records and the settings.
void lobbyAdmitPlayer(PacketSockStream& stream, std::string_view name, const SockAddress& address);
void lobbySendAllSlots(PacketSockStream& stream);
void lobbyApplyPlayerSettings(int slot, const PlayerSlot& record);
void lobbyNextSlotType(int slot);  // open, closed, computer; a player is kicked
// The edit copy becomes the current settings. Players keep their ships where they can.
void lobbyConfirmSettings();
void lobbyStartGame();  // when all are ready; otherwise the chat tells why not

// --- On a client

void lobbyApplySlotRecord(int slot, const PlayerSlot& record);
void lobbyReceiveSettings(Packet& packet);
void lobbyLockSettings();
void lobbyUnlockAll();

// --- On both

void lobbyResetRoom();            // for a new game: the scenario's defaults, and open slots
bool lobbyMayChange(int slot);    // its race, ship and team
void lobbySlotChanged(int slot);  // after such a change: tells the others, repairs the escorts
void lobbyClearSlot(int slot);    // its player has left
