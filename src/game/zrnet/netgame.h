// The network game as the rest of the game sees it. docs/network.md tells how its parts meet.
#pragma once

#include "game/core/netstate.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/lobby.h"

void netStartup();
void netShutdown();
void netTick();  // several times a frame, in the menus too

void netStartGame();             // when the menu ends for it
void netProcessQueuedPackets();  // when its world is loaded
void netEndGame();
