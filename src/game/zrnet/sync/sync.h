// Keeping ships in step: what the session and the network's tick ask of it.
#pragma once

#include "game/zrnet/link/packet.h"

// Runs the handler of a game message; false when the code has none. The sender has been checked.
bool netDispatchSyncMessage(Packet& packet, int fromSlot);

// For a latecomer: every own ship with an id goes to him, and all their systems count as unsent.
void netSendOwnShipsTo(int slot);

void netOnShipCountChanged();
void netPeriodicStatusStep();
void netTargetLinksRefresh();
void netTargetLinksClear();
void netTractorRefreshAll();
void netPairEventClearAll();
