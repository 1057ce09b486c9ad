// Widgets of the bridge's screens: value registers, text boxes, and the bar that shows how far
// loading has come.
#pragma once

#include "base/callplace.h"

void uikitInit();
void uikitShutdown();

int widgetRegisterTick();       // once a frame
int widgetRegisterUpdateAll();  // draws what has changed
void widgetFreeWindow(int windowId);

// The bar is up only while something loads; the calls do nothing without it, and the range is -1.
// The place in the code is for diagnostics.
int widgetStatusBarProgress(double fraction, CallPlace = CallPlace::here());
void widgetStatusBarGetRange(int& current, int& start, int& end);
void widgetStatusBarReset(int fill, int end);
void widgetStatusBarSetRange(int current, int start, int end);
