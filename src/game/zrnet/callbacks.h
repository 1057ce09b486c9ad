// Calls between the scripts of a network game, and the network's events that scripts hear of.
//
// A script sends a numbered callback with a text to one player or to all. Wherever it arrives, the
// procedure bound to that number runs when the delay has passed on the network's clock: at the same
// moment on every machine. A callback that finds no procedure then is dropped.
#pragma once

#include "game/script/procref.h"
#include "game/zrnet/link/packet.h"

constexpr int netCallbackEverybody = 65535;  // the sender too

// Of an id only the low 16 bits count.
void netCallbackSend(int destination, int id, float delaySeconds, std::string_view text);
void netCallbackBind(int id, ProcRef handler);
void netCallbackCancel(int id);  // those that are pending
void netCallbackUnbind(int id);  // and cancels them

void netCallbackReceive(int fromSlot, Packet& packet);  // whatever slot the packet names
void netCallbackRunDue();
void netCallbackClearAll();  // bindings and pending callbacks
void netCallbackReset();     // the handlers of events too

enum class NetEvent { disconnect, lateJoin, switchShip, takeOver };
void netSetEventHandler(NetEvent event, ProcRef handler);

// Each runs its handler to the end.
void netCallShipDisconnect(int slot, int other);  // in a game it waits until there is one
void netCallLateJoin(int slot);
void netCallSwitchShip(int oldSlot, int oldShipId, int newSlot, int newShipId);
void netCallTakeOverShip(int takerId, int takenId);
