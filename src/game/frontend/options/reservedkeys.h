// The typed keys that the player can't give to another function: digits with and without Shift, F1
// to F8 likewise, and the first two joystick buttons.
#pragma once

bool optionsKeyIsReserved(int code);
