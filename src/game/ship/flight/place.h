// Where a ship is: in which star system, and where in it. Also the ships that have just warped
// away, so that the player can follow one.
#pragma once

#include "game/names.h"
#include "math/location.h"
#include "math/vector.h"

// The world follows the player's ship there.
void shipSetLocation(Ship* ship, const Location& location);
void shipSetLocationAndSend(Ship* ship, const Location& location);
// As if it had been at rest there for the last frames.
void shipPlaceAt(Ship* ship, float x, float y, float z);
void shipPlaceAt(Ship* ship, const Vector& point);
void shipPlaceOwnShip(Ship* ship, const Vector& point);  // not a peer's; and tells the peers
// A ship that has flown over the edge of its system goes on in the neighbouring one.
void shipCrossSystemEdge(Ship* ship);

bool shipsInSameSystem(const Ship* a, const Ship* b);
bool objectInShipSystem(const Ship* ship, const WorldObject* object);

Vector shipGetRelativePosition(const Ship* ship, const Ship* other);  // in the ship's frame
// A point of one part of the ship's model, whether or not that hangs under the ship just now.
Vector shipModelPointToWorld(const Object3D* shipObject, const Object3D* part, const Vector& point);

double shipGetMoveDistance(const Ship* ship);  // to its warp destination, in galaxy units
int shipGetLocationCoord(const Ship* ship, int level, int axis);  // -1: there is no such number
// The pitch or the yaw of one of the ship's axes in the world.
float shipGetAxisComponent(const Ship* ship, int axis, bool pitch);

// A ship stays on the list of those that warped away for 30 seconds.
void shipNoteWarpOut(Ship* ship);
void shipNoteWarpOutAI(Ship* ship);  // and tells the peers
Ship* shipGetLastWarpedShip();
void shipsForgetWarpedShips();
