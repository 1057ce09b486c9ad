// Saves the suns, planets and moons among the world objects as a "*.sys" file, and asks what has
// to be asked for that. After a failure the old file and the index are as they were.
#pragma once

#include "game/world/galaxy/sysfile.h"

struct SysIndexEntry;

std::string bodySlotNumeral(int slot);  // "I" to "X", then "I" again; empty below 1

// Bodies that still have their definition's name are named after the system.
SysFile systemCollectBodies(std::string_view systemName);

// The entry gets the name under which the file was written.
[[nodiscard]] bool systemSaveSys(std::string_view fileName, SysIndexEntry& entry);
// For the current location, which enters the index when it is new.
[[nodiscard]] bool systemPromptSave(std::string_view fileName);
