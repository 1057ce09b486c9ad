// The lines of a ship's definition that build its tree of systems, and those that name a system.
//
// A line that names a system has to come after that system's "Resource" line.
#pragma once

#include "game/names.h"

struct DefinitionLine;

// False when the key is none of these.
bool shipParseSystemLine(Ship* ship, const DefinitionLine& line);

// Switches on, with its charge filled, every system of the subtree that was declared "on".
void resourceRefreshTree(Resource* resource);
