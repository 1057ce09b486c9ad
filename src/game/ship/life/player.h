// Which ship is the player's (shipGetPlayer, ship.h): its bridge is on the screen, its race chooses
// the sounds and the head-up display, and the world follows it from system to system.
#pragma once

#include "game/names.h"

#include <cstdint>

void shipSwitchPlayer(Ship* ship);  // null: there is none

// Switches to the ship and puts its bridge on the screen, with this palette or the present one.
// While a station is up, that is asked to close, and the rest waits for it.
void shipMakePlayerShip(Ship* ship, const uint8_t* palette = nullptr);
inline void shipMakePlayerShipDefault(Ship* ship) { shipMakePlayerShip(ship); }
bool shipPlayerRequestPending();
void shipCancelPlayerRequest(const Ship* ship);  // when it is this ship that waits

void shipAssignPlayer(Ship* previous, Ship* ship);  // and tells the peers
void shipSetPlayerNoNet(Ship* previous, Ship* ship);

// The ship of that name without a model: a player may call his own ship so.
bool shipIsExternalCamera(const Ship* ship);
// Turns the present camera on its ship about one of its own axes.
void shipRotateCamera(int axis, float angle);
