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

bool netCmdLineStart() {
    NOT_YET();
    return false;
}
void lobbyOpen() { NOT_YET(); }
int lobbyInput(int) {
    NOT_YET();
    return 0;
}
void lobbyClose() { NOT_YET(); }
std::string lobbyGetCurrent() {
    NOT_YET();
    return {};
}
void netStartGame() { NOT_YET(); }
void netEndGame() { NOT_YET(); }
