// The main menu, as far as the shell knows of it.
#pragma once

#include "game/names.h"

#include <span>
#include <string>

void feLoadMainButtons();
bool feMainMenuActive();
void feShutdown();
// Binds a script's procedures (new or load, simulator, save, exit, multiplayer) and runs the menu.
void feMainMenuSetProcs(ScriptProgram* program, std::span<const int, 5> procedures, int layout,
                        int firstScreen);

// What the player chose for a quick battle, and for a mission of his own making.
std::string quickBattleGetShip(int slot, int side);
std::string quickBattleGetSystem();
float quickBattleGetCoord(int number);
int feTeamHandleFirst();  // script arrays of ship names
int feTeamHandleSecond();
