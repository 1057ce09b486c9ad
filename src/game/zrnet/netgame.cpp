#include "game/zrnet/netgame.h"

#include "base/notyet.h"

void netStartup() { NOT_YET(); }

void netShutdown() { NOT_YET(); }

void netTick() { NOT_YET(); }

void netProcessQueuedPackets() { NOT_YET(); }

void netCmdLineConnect(std::string_view) { NOT_YET(); }

void netCmdLineServe() { NOT_YET(); }

void netCmdLineName(std::string_view) { NOT_YET(); }

bool netPlayerNameFixed() {
    NOT_YET();
    return false;
}

void lobbySetPlayerName(std::string_view) { NOT_YET(); }

void lobbySetGameName(std::string_view) { NOT_YET(); }
