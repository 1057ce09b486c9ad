// The menu's screen on which the player puts the functions of the selected controller map on keys
// and joystick buttons: he picks one by mouse, or by arrows and Enter, and presses its new button.
#pragma once

void keymapScreenOpen();
bool keymapScreenRun(int code);  // true: Esc is its own
void keymapScreenClose();

void keymapKeepAssignments();  // writes "custom.kmf"
