// Calls between the scripts of a network game, and the network's events that scripts hear of.
#pragma once

#include "game/zrnet/link/packet.h"

void netCallbackReceive(int fromSlot, Packet& packet);  // whatever slot the packet names
void netCallbackRunDue();
void netCallbackClearAll();

void netCallShipDisconnect(int slot, int other);
void netCallLateJoin(int slot);
void netCallSwitchShip(int oldSlot, int oldShipId, int newSlot, int newShipId);
void netCallTakeOverShip(int takerId, int takenId);
