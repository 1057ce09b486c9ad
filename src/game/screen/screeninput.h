// Input of the named windows: the poll with its key filters, and the mouse over their regions.
#pragma once

#include <functional>
#include <string_view>

// Every loop of the game calls this once a pass: the next input code after the filters saw it,
// -1 when there is none or a filter took it, -2 when only a mouse button changed.
int nwinPollInput();
// A filter gets every code, -1 and -2 too, and returns whether it took it. Filters stay until the
// program ends. The result is their number.
int nwinAddKeyFilter(std::function<int(int code)> filter);

// Once a frame: steps the movie and the pointer, tells regions what the mouse does, redraws the
// value registers.
void nwinUpdateMouse();

// Both tell whether any region heard something.
int nwinRegionMouse(int window, int x, int y, int buttons);
int nwinRegionHitTest(int window, int x, int y, int buttons);
// The regions under the pointer hear again that it entered them.
int nwinRefreshMouse();

// As if the mouse had done it: 0 to 4 for the callback, 5 to 8 for the right callback.
int nwinTriggerRegion(std::string_view name, int event);

int nwinMouseTrackOn();
int nwinMouseTrackOff();
int nwinSetRepeatDelay(int milliseconds);

void nwinFreeKeyFilters();
