// Switches for those who make the game, behind debug keys.
#pragma once

void mainToggleFrameLimiter();  // on: resumes a paused game
int mainGetFrameLimiter();
void mainSetFrameLimiter(int on);
int mainToggleFrameRateDisplay();
void mainToggleScreenDumping();  // every pass of the main loop saves the screen
bool mainScreenDumpingIsOn();
void mainToggleShipEdit();  // the paint tool (painttool.h)
bool mainShipEditIsOn();
void mainToggleObjEdit();  // the tool that names targets
bool mainObjEditIsOn();
