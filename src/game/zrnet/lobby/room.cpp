#include "game/zrnet/lobby/room.h"

#include "base/notyet.h"

void lobbyAdmitPlayer(PacketSockStream&, std::string_view, const SockAddress&) { NOT_YET(); }

void lobbyClearSlot(int) { NOT_YET(); }

void lobbyApplySlotRecord(int, const PlayerSlot&) { NOT_YET(); }

void lobbyApplyPlayerSettings(int, const PlayerSlot&) { NOT_YET(); }

void lobbyReceiveSettings(Packet&) { NOT_YET(); }

void lobbyUnlockAll() { NOT_YET(); }

void lobbyPostChat(std::string_view, std::string_view) { NOT_YET(); }
