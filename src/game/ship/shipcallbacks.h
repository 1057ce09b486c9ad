// Who wants to hear that a ship is deleted, or has died.
#pragma once

#include "game/names.h"

using ShipCallback = void (*)(Ship* ship);

void shipAddDeleteCallback(ShipCallback callback);
void shipRemoveDeleteCallback(ShipCallback callback);
void shipAddDiedCallback(ShipCallback callback);
void shipRemoveDiedCallback(ShipCallback callback);
