// The lobby: the screens on which players find a game and get ready for it.
//
// The main menu opens it, and it shows one screen at a time in a window of its own, until the
// player goes back or the game begins. docs/lobby.md tells the way through it.
#pragma once

#include <string>
#include <string_view>

enum class LobbyScreen {
    none = -1,
    playerName,
    gameList,
    newGame,
    room,
    connecting,
    password,
    hostAddress,
    gameStart,
    campaign,
    quickMatch,
    ship,
};

// --- For the main menu

void lobbyOpen();
int lobbyInput(int code);       // 0 when the menu should act on it
void lobbyClose();              // leaves a game that has not begun
std::string lobbyGetCurrent();  // the script that starts the chosen game
void lobbyShutdown();

// --- For the options and the command line

void lobbySetPlayerName(std::string_view name);
void lobbySetGameName(std::string_view name);
const std::string& lobbyPlayerName();

// --- For the session and the screens

LobbyScreen lobbyScreen();
LobbyScreen lobbyPreviousScreen();
void lobbySetScreen(LobbyScreen screen);     // none: back to the menu
bool lobbyIsBehindRoom(LobbyScreen screen);  // one that the room leads to, and back from
bool lobbyInGameLobby();                     // on a screen that needs the host
void lobbyShowGameStart();
void lobbyShowLinkFailure(std::string_view text);  // the box "Failure", then the first screen

void lobbyResetNetState();  // before a game is created or joined
void lobbyLeaveGame();
