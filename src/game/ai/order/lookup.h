// Finding ships and world objects by what a person types. Names count in any letter case, and the
// first in the list wins. Numbers count along the list from 1: ship 1 is the camera.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>

Ship* shipListFindByName(std::string_view name);
Ship* shipListFindByNumber(int number);
// A number, "t" for the ship's target, or a name.
Ship* shipListFindByText(const Ship* ship, std::string_view text);

WorldObject* objectListFindByName(std::string_view name);
WorldObject* objectListFindByNumber(int number);

std::string aiCommandUnderscoresToBlanks(std::string_view text);

float shipDistanceBetween(const Ship* ship, const Ship* other);  // 1e30 when one is missing
