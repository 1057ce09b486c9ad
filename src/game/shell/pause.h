// Pause, what the focus has to do with it, and the mouse pointer's visibility.
#pragma once

// Makes mainSetPaused, mainBeginMission and mainEndMission (game/core/gamestate.h) work.
void shellInstallServices();

void mainOnActivate(int active);
int mainOnNewPalette();

// Shows or hides the pointer by what is up at the moment.
void mainUpdateCursorMode();
