// The places that a mission wants a ship to fly to. The helm and the verbal orders offer them.
#pragma once

#include "game/names.h"
#include "math/vector.h"

#include <string>
#include <string_view>
#include <vector>

enum class NavObjectiveKind : int { system = 1, body = 2, point = 3 };

struct NavObjective {
    std::string name;          // unique on its ship, in any letter case
    std::string positionName;  // under which the star-system database finds it
    std::string displayName;
    NavObjectiveKind kind = NavObjectiveKind::system;
    int active = 1;
    Vector point;
};

// False without a ship, and when it has an objective of that name.
bool navAddObjective(Ship* ship, std::string_view name, std::string_view positionName,
                     std::string_view displayName, NavObjectiveKind kind, const Vector& point = {});
bool navSetObjectiveValue(Ship* ship, std::string_view name, int active);  // false: not found
void navFreeObjectives(Ship* ship);

// The active ones in the order of their creation: other star systems, and places in this one.
std::vector<std::string> navListSystemObjectives(const Ship* ship);
std::vector<std::string> navListInSystemObjectives(const Ship* ship);
const NavObjective* navGetSystemObjective(const Ship* ship, int index);
const NavObjective* navGetInSystemObjective(const Ship* ship, int index);
