// Which of its screens a ship's bridge shows, and what lies over it.
//
// A station, a dialog or the history pushes a level while it is open, and pops it when it closes.
#pragma once

#include "game/bridge/screens.h"

bool shipPushInterface(Ship* ship, int namedWindow, const ScreenArea& area);  // four levels at most
bool shipPopInterface(Ship* ship);

bool shipSelectView(Ship* ship, std::string_view screen);
// A definition's first choice, unless the player wants the whole screen for the view.
void shipSelectScreen(Ship* ship, std::string_view screen);

// The first one of the current screen that may show one of these kinds, or null.
InterfaceControl* shipFindInterfaceControl(const Ship* ship, Flags<ControlKind> kinds);
void interfaceClearBuffer(InterfaceControl* control);
// Of the player's current screen. A kind that the control may not show changes nothing.
void shipSetInterfaceMode(std::string_view control, Flags<ControlKind> kind);
