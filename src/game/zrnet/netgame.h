// The network game as the rest of the game sees it.
#pragma once

#include "game/core/netstate.h"
#include "game/names.h"

#include <cstdint>
#include <string>
#include <string_view>

void netStartup();
void netShutdown();
void netTick();  // several times a frame
void netProcessQueuedPackets();

// From the command line.
void netCmdLineConnect(std::string_view hostAddress);
void netCmdLineServe();
void netCmdLineName(std::string_view playerName);
bool netPlayerNameFixed();

void lobbySetPlayerName(std::string_view name);
void lobbySetGameName(std::string_view name);

// For the main menu.
bool netCmdLineStart();  // the command line asks for a network game
void lobbyOpen();
int lobbyInput(int code);
void lobbyClose();
std::string lobbyGetCurrent();  // the script that starts the chosen game
void netStartGame();
void netEndGame();
