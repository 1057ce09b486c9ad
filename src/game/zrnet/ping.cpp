#include "game/zrnet/ping.h"

#include "base/notyet.h"

void pingService() { NOT_YET(); }

void pingOnRequest(int, Packet&) { NOT_YET(); }

void pingOnReply(int, Packet&) { NOT_YET(); }

void pingReset(int) { NOT_YET(); }

void pingResetAll() { NOT_YET(); }
