// The keyboard and the mouse as the library reads them. Each gives 1 for success and 0 otherwise.
#pragma once

#include "platform/directinput.h"

int dinputInit();
void dinputRelease();
int dinputAcquireMouse();
int dinputAcquireKeyboard();
int dinputUnacquireMouse();
int dinputUnacquireKeyboard();
std::optional<MouseReading> dinputReadMouse();
int dinputReadKey(KeyChange& key);
void dinputFlushKeyboard();
