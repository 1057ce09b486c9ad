// Gives a ship's systems the curves that its definition left unset, and prints its tree for those
// who tune it.
#pragma once

#include "game/names.h"

#include <string>

struct RDefaultResourceParameters;

void shipApplyDefaultResourceParameters(Ship* ship);  // and prepares every curve
const RDefaultResourceParameters* defaultResourceParametersFind(const Resource* resource);

// Marks the systems that get no power while the cloak is in use.
void shipMarkManagedResources(Ship* ship);
void resourceTreeMarkCloakBlocked(Resource* resource);

// Each returns what it has printed. The second also appends that to "junk.txt".
std::string shipDumpResourceTreeCharge(const Ship* ship);
std::string shipDumpResourceTreePowerUsage(const Ship* ship);
std::string shipDumpResourceTreeDamageInfo(const Ship* ship);
std::string shipDumpResourceTreeResourceParams(const Ship* ship);
