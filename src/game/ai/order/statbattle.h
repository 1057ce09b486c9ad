// Battles far from the player, which are settled by statistics. Scripts know them by numbers.
#pragma once

#include "game/names.h"

void statBatNew(int battle);
void statBatAddShipToSideA(int battle, Ship* ship);
void statBatAddShipToSideB(int battle, Ship* ship);
void statBatRunViaAI(int battle);
void statBatRunStatistically(int battle);
void statBatSetTimeDilation(int battle, double factor);
void statBatRemoveShip(const Ship* ship);
void statBatUpdateAll();  // once a frame
