// The response times of the other players, measured while their table is shown.
#pragma once

#include "game/zrnet/link/packet.h"

void pingService();
void pingOnRequest(int fromSlot, Packet& packet);
void pingOnReply(int fromSlot, Packet& packet);
void pingReset(int slot);
void pingResetAll();
