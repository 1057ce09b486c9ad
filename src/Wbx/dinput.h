// The keyboard and the mouse as the library reads them. Each gives 1 for success and 0 otherwise.
#pragma once

#include "platform/directinput.h"

int dinputInit();
void dinputRelease();
int dinputAcquireMouse();
int dinputAcquireKeyboard();
int dinputUnacquireMouse();
int dinputUnacquireKeyboard();
int dinputReadMouse(int& dx, int& dy, int& left, int& right);  // movement since the last reading
int dinputReadKey(KeyChange& key);
void dinputFlushKeyboard();
