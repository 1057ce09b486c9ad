#include "game/zrnet/callbacks.h"

#include "base/notyet.h"

void netCallbackReceive(int, Packet&) { NOT_YET(); }

void netCallbackRunDue() { NOT_YET(); }

void netCallbackClearAll() { NOT_YET(); }

void netCallShipDisconnect(int, int) { NOT_YET(); }

void netCallLateJoin(int) { NOT_YET(); }

void netCallSwitchShip(int, int, int, int) { NOT_YET(); }

void netCallTakeOverShip(int, int) { NOT_YET(); }
