// Ties the polygons of a ship's model to the systems that its surfaces name in square brackets, so
// that a hit there damages these systems, and their damage shows there.
#pragma once

#include "game/names.h"

#include <cstdint>
#include <span>
#include <string>

void shipAutoPaint(Ship* ship);  // once, after its damage areas are read
// Appends a damage area with the systems whose names the mask's bits pick. Returns its number,
// counted from 1, or 0 when the ship lacks one of them.
int shipAddPaintGroup(Ship* ship, std::span<const std::string> names, uint32_t mask);
// Adds to the system's paint record for that part. False when the part has no such polygon.
bool resourceAddPaintPolygon(Resource* resource, Object3D* part, int polygon);
