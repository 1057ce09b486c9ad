// Keypad, Alt, Ctrl and joystick buttons as keys: each has a code, which comes again every half
// second while it is held.
#pragma once

// The key itself when there is one, else the oldest code that waits, or -1.
int joyKeyPoll(int key);
bool joyKeyIsRepeated(int code);  // it has come again
// Whether a joystick button or direction is held: codes 256 to 267, and only while the joystick is
// in use.
bool joyKeyIsDown(int code);
