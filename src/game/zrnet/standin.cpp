// Bodies that let the game run alone until the network is there.
#include "game/zrnet/chat.h"
#include "game/zrnet/netgame.h"

void netStartup() {}
void netShutdown() {}
void netTick() {}
void netProcessQueuedPackets() {}
void netCmdLineConnect(std::string_view) {}
void netCmdLineServe() {}
void netCmdLineName(std::string_view) {}
bool netPlayerNameFixed() { return false; }
void lobbySetPlayerName(std::string_view) {}
void lobbySetGameName(std::string_view) {}

bool chatIsEntryMode() { return false; }
void chatSetEntryMode(int) {}
int chatHandleKey(int) { return -1; }
void chatSetMacro(int, std::string_view) {}
void chatDrawEntry() {}
bool netOverlayShown() { return false; }
void netSetOverlayShown(int) {}
int netPlayerListKey(int) { return -1; }
void netDrawOverlay() {}
void netDrawPing() {}
void netStubA() {}
void netStubB() {}
