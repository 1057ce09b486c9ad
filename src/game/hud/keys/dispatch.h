// One pass of the main loop, turned into calls of key functions.
//
// In this order: Esc and Space against what the head-up display is showing, held keys and joystick
// buttons, the typed key, the buttons of the controller maps. A turn that no key has kept up then
// dies down.
#pragma once

void keyProcessFrame(int code);  // -1: held keys and buttons only
void keyLetTurnsDieDown();       // for the time of a frame, unless the AI flies
void keyDoDirectKey(int code);   // its ASCII function, then the DIRECT one of its place
void keyDoDirectScan(int scan);
