// The beep and the click of menus and stations, and their eight looping ambient sounds.
#pragma once

#include <span>

void uiPlayBeep();
void uiPlayBeepShip();
void uiPlayBeepMenu();
void uiPlayClick();

void ambientSoundsInit();
void ambientSoundsFree();
// Starts the looping sound unless it plays: 0 to 3, of the computer's (33) or the mechanical (34)
// buttons.
void ambientSoundStart(int slot);
void ambientSoundStartBank34(int slot);
// The same as plain functions, four of each, for widgets that take a callback.
std::span<void (*const)()> ambientSoundStarters();

// Tells the race letter of the player's ship, 0 without one. Installed with the ships.
void uiSetPlayerRaceHook(char (*race)());
