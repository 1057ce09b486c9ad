// Whose a ship is: how a new one appears on all machines, how it passes to another machine, and
// which slot plays which ship.
//
// A ship's id names its owner, so a ship that changes hands gets a new id.
#pragma once

#include "game/names.h"

class Incoming;

void netSendShipState(Ship* ship);  // of a new own ship: the peers make their copies
void netSendOwnShipsTo(int slot);   // a latecomer; all their systems follow by and by
void netRenewShips(int slot);       // after a gap in the talk with him, who does the same
void netOnShipState(Incoming& in);

// Its fighters take their ids, side and location from it.
void netInitChildShips(Ship* ship);

void netTakeOverShip(Ship* ship);  // nothing for one that is this machine's already
void netOnShipNewId(Incoming& in);

// The player leaves one ship for another, and takes that over if need be. Either may be null.
void netSendShipNewId(Ship* previous, Ship* ship);
void netReleaseShip(Ship* ship);  // he has lost it
void netOnSwitchShip(Incoming& in);

// Both return the slot that names the ship, or -1.
int netSlotReleaseShip(const Ship* ship);
int netSlotHoldShip(const Ship* ship);

void netSendSlotInfo(int slot);  // its ship, and whether its player holds it
void netOnSlotInfo(Incoming& in);
