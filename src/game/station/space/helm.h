// The helm station.
#pragma once

#include "game/names.h"

#include <cstdint>
#include <string>
#include <string_view>

struct Location;
struct Vector;

// To the place where ships arrive in that system. The record is null in deep space.
bool helmWarpToLocation(Ship* ship, const StarSystem* record, const Location& location);

void helmSetShip(Ship* ship);  // whose helm is open; null: none
// The palette color of a course line's pixel or piece. The greys run with the warp factor.
uint8_t helmCourseColor(int step);
// For the map: a line whose greys run toward its end. It shows only while the helm is open.
void helmDrawCourseLine3D(const Vector& from, const Vector& to);

// The name of the sector's picture, behind the people's letter: seven characters at most.
void helmSetScreenMap(std::string_view name);
const std::string& helmGetScreenMap();
