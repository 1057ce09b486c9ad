// The lobby: the screens on which players find a game and get ready for it.
#pragma once

#include <string>
#include <string_view>

void lobbyOpen();
int lobbyInput(int code);
void lobbyClose();
std::string lobbyGetCurrent();  // the script that starts the chosen game

void lobbySetPlayerName(std::string_view name);
void lobbySetGameName(std::string_view name);

bool lobbyInGameLobby();  // screens 3, 5 and 7 to 10, where a lost host is reported
void lobbyShowGameStart();
void lobbyShowLinkFailure(std::string_view text);  // the box "Failure", then the first screen
