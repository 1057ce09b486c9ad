#include "game/ship/life/player.h"

#include "base/notyet.h"
#include "game/ship/ship.h"

void shipSwitchPlayer(Ship* ship) { shipStorePlayer(ship); }

void shipMakePlayerShip(Ship*, const uint8_t*) { NOT_YET(); }

void shipCancelPlayerRequest(const Ship*) { NOT_YET(); }

void shipAssignPlayer(Ship*, Ship*) { NOT_YET(); }

void shipSetPlayerNoNet(Ship*, Ship*) { NOT_YET(); }

bool shipIsExternalCamera(const Ship*) {
    NOT_YET();
    return {};
}

void shipRotateCamera(int, float) { NOT_YET(); }
