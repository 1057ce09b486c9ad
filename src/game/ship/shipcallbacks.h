// Who wants to hear that a ship is deleted, disabled, boarded or damaged, or has died; and the
// switches that hold for all ships.
//
// Each list has 32 slots, called in order; one more ends the game. A callback may add and remove
// entries of the list that is calling it, and may run scripts.
#pragma once

#include "game/names.h"

#include <cstdint>

enum class DamageKind : int;

using ShipCallback = void (*)(Ship* ship);
using ShipDisableCallback = void (*)(Ship* ship, int value);
using ShipBoardedCallback = void (*)(Ship* ship, Ship* boarder, int value);
using ShipDamageCallback = void (*)(Ship* ship, DamageKind kind, float amount, Ship* source);

void shipAddDeleteCallback(ShipCallback callback);
void shipRemoveDeleteCallback(ShipCallback callback);
void shipCallDeleteCallbacks(Ship* ship);

void shipAddDiedCallback(ShipCallback callback);
void shipRemoveDiedCallback(ShipCallback callback);
void shipCallDiedCallbacks(Ship* ship);

void shipAddDisableCallback(ShipDisableCallback callback);
void shipRemoveDisableCallback(ShipDisableCallback callback);
void shipCallDisableCallbacks(Ship* ship, int value);

void shipAddBoardedCallback(ShipBoardedCallback callback);
void shipRemoveBoardedCallback(ShipBoardedCallback callback);
void shipCallBoardedCallbacks(Ship* ship, Ship* boarder, int value);

void shipAddDamageCallback(ShipDamageCallback callback);  // never twice
void shipRemoveDamageCallback(ShipDamageCallback callback);
void shipCallDamageCallbacks(Ship* ship, DamageKind kind, float amount, Ship* source);

// Ships collide, and warn of each other, only while this is on.
bool shipCollisionsEnabled();
void shipCollisionsOn();
void shipCollisionsOff();

// A designer's switch: hits on the player's model do nothing.
bool& shipPlayerInvulnerable();
