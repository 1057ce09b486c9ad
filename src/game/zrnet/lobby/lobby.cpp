#include "game/zrnet/lobby/lobby.h"

#include "base/notyet.h"

void lobbyOpen() { NOT_YET(); }

int lobbyInput(int) {
    NOT_YET();
    return {};
}

void lobbyClose() { NOT_YET(); }

std::string lobbyGetCurrent() {
    NOT_YET();
    return {};
}

void lobbySetPlayerName(std::string_view) { NOT_YET(); }

void lobbySetGameName(std::string_view) { NOT_YET(); }

bool lobbyInGameLobby() {
    NOT_YET();
    return {};
}

void lobbyShowGameStart() { NOT_YET(); }

void lobbyShowLinkFailure(std::string_view) { NOT_YET(); }
