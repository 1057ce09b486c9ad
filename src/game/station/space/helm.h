// The helm station.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>

struct Location;
struct Vector;

// To the place where ships arrive in that system. The record is null in deep space.
bool helmWarpToLocation(Ship* ship, const StarSystem* record, const Location& location);

// For the map: a line whose greys run toward its end. It shows only while the helm is open.
void helmDrawCourseLine3D(const Vector& from, const Vector& to);

// The name of the sector's picture, behind the people's letter: seven characters at most.
void helmSetScreenMap(std::string_view name);
const std::string& helmGetScreenMap();
