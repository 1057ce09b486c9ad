// The main view: space as the view ship sees it, with the head-up display over it.
//
// Screens put it into one of their windows with mainSetViewWindow; the tick then draws it every
// frame, or the warp frame while the player's ship is in warp.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>

// In the current named window, cut at its edges. A rectangle without a size only removes the view.
void mainSetViewWindow(int x, int y, int width, int height);
void mainForgetViewWindow();  // the window is gone
void mainRemoveView();

bool mainHasView();
int mainViewWindow();  // the named window's index, or -1
const std::string& mainViewWindowName();
Camera* mainViewCamera();
bool mainIsMainViewUp();  // the bridge itself, or the disc prompt

// The ship from which space is seen.
Ship* mainGetViewShip();
void mainSetViewShip(Ship* ship);
void mainViewShipDeleted(Ship* ship);

void mainDrawFrame();
void mainDrawWarpFrame();

struct Vector;
void mainLightForward(const Vector& position);  // moves the scene's main light, when there is one
