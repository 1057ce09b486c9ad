// The response times of the other players, measured while their table is shown.
#pragma once

#include "game/zrnet/link/packet.h"

#include <optional>

bool netTogglePingDisplay();  // returns whether it is shown now
void netDrawPing();

void pingService();  // every tick
void pingOnRequest(int fromSlot, Packet& packet);
void pingOnReply(int fromSlot, Packet& packet);
std::optional<int> pingRoundTrip(int slot);  // the last one measured, in milliseconds
void pingReset(int slot);
void pingResetAll();  // and hides the table
