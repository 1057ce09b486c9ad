// A ship's five weapon groups and their mounts, from the defaults to the finished ship.
//
// "WeaponInfo" lines fill the groups, marks on the model make the mounts, and each mount fires
// through the system of its own name.
#pragma once

#include "game/names.h"

#include <string_view>

struct DefinitionLine;
struct WeaponGroup;

void shipSetWeaponDefaults(Ship* ship);
void shipParseWeaponInfo(Ship* ship, const DefinitionLine& line);

// Milliseconds that a shot of the group needs for a distance; 0 when it never gets there.
int weaponFlightTime(const WeaponGroup& group, double distance);
void shipComputeFlightTimes(Ship* ship);
void shipFinishWeaponGroups(Ship* ship);  // finds their beam types and the looks of their shots

// The group's mount of that name, in any letter case; a new one when there is none.
WeaponMount& weaponGroupFindMount(WeaponGroup& group, std::string_view name);
void shipBindWeaponMounts(Ship* ship);
void shipComputeMountFrames(Ship* ship);  // turns their direction points into directions
// Banks and their weapons need less power on ships that the AI flies.
void shipScaleBanksByDifficulty(Ship* ship);
