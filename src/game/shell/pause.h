// Pause, focus, the mouse pointer's visibility, and the ship that the main view shows.
#pragma once

#include "game/names.h"

// Makes mainSetPaused, mainBeginMission and mainEndMission (game/core/gamestate.h) work.
void shellInstallServices();

void mainOnActivate(int active);
int mainOnNewPalette();

// Shows or hides the pointer by what is up at the moment.
void mainUpdateCursorMode();

bool mainIsMainViewUp();  // the bridge itself, or the disc prompt
// Which functions bring windows to the screen: the front end's, those that mix them with the
// paused scene, or the library's own.
void mainChooseBlits();

Ship* mainGetViewShip();
void mainSetViewShip(Ship* ship);
void mainViewShipDeleted(Ship* ship);
