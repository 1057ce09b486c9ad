// The helm station.
#pragma once

#include "game/names.h"

struct Location;
struct Vector;

// To the place where ships arrive in that system. The record is null in deep space.
bool helmWarpToLocation(Ship* ship, const StarSystem* record, const Location& location);

// For the map: a line whose greys run toward its end. It shows only while the helm is open.
void helmDrawCourseLine3D(const Vector& from, const Vector& to);
