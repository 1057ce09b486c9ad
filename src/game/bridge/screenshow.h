// What a bridge screen holds only while it is shown: its pictures, animations and movies.
//
// Each group of ambient movies plays one of them by chance, and after 2 to 12 seconds the next.
#pragma once

struct InterfaceControl;
struct Screen;

void shipLoadMenuPictures(Screen* screen);  // into the current named window; null: none is shown
void shipReleaseMenuPictures(Screen* screen);

// The control of the shown screen that has the radar, or null.
InterfaceControl* shipGetRadarControl();
void shipSetRadarControl(InterfaceControl* control);
