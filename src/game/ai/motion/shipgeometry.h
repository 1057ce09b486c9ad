// Where a ship is, where it faces and how it stands to another, in double precision.
//
// Its axes are x to starboard, y up and z forward.
#pragma once

#include "game/names.h"
#include "math/geometry.h"

struct Location;

// Finer than the 3D object's, which holds the rounded copy. Writing that copy moves the ship too.
DVector shipPosition(const Ship* ship);
void shipStorePosition(Ship* ship, const DVector& position);
DMatrix shipOrientation(const Ship* ship);
DVector shipAxisX(const Ship* ship);
DVector shipAxisY(const Ship* ship);
DVector shipAxisZ(const Ship* ship);
DVector shipVelocityInShipFrame(const Ship* ship);
DVector shipWorldVelocity(const Ship* ship);

double shipDistance(const Ship* ship, const Ship* other);
inline double shipCentreDistance(const Ship* a, const Ship* b) { return shipDistance(a, b); }
double shipGapDistance(const Ship* ship, const Ship* other);  // less both radii, at least 0
DVector shipVectorTo(const Ship* ship, const Ship* other);    // a unit vector
DirectionAndDistance shipVectorAndDistanceTo(const Ship* ship, const Ship* other);
DirectionAndDistance shipUnitVectorTo(const Ship* ship, const Ship* other);  // with the gap

struct Closing {
    double speed = 0;  // positive when they close in
    DVector direction;
    double gap = 0;  // negative when they overlap
};
Closing shipClosingSpeed(const Ship* ship, const Ship* other);
double shipTimeToContact(const Ship* ship, const Ship* other);  // 1e30: they don't close in

bool shipsInSamePlace(const Ship* a, const Ship* b);
bool locationsEqual(const Location& a, const Location& b);

void shipPlaceWithOrientation(Ship* ship, const DVector& position,
                              const DMatrix& orientation);  // at rest
void shipSetOrientationFromAngles(Ship* ship, double aboutY, double aboutX, double aboutZ);

// The up vector with which pitch and yaw share the turn toward the direction; zero when the ship
// faces there already.
DVector shipUpVectorForTurn(const Ship* ship, const DVector& direction);
