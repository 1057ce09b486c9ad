// What the entries of the debug menus do, where that is more than one call.
#pragma once

struct ShipClass;

#include "game/names.h"

// These ask in a dialog, under which the game goes on: the ship may be gone by the answer.
void debugAskCommand(Ship* ship);
void debugAskAnimation(Ship* ship);
void debugAskTeam(Ship* ship);
void debugAskSystemToKill(Ship* ship);
void debugAskShipToLoad();
const ShipClass* debugAskShipClass(int x, int y);  // null when none is chosen

void debugToggleCamera();  // whether it follows the player from ship to ship
void debugTakeNextShip();
void debugZoomOut();
void debugZoomIn();
void debugWidenView(float radians);

void debugGoToHelm(Ship* ship);
void debugToggleCloak(Ship* ship);
void debugToggleGunnery(Ship* ship);
void debugSteady(Ship* ship);  // at rest, and facing along z
void debugBlowUpOthers();

void debugTogglePaintMode();
void debugSavePaint();
