// Where the star-system editor's system lies, and how it gets into a file and into the index.
#pragma once

#include "game/world/galaxy/sysindex.h"

constexpr std::string_view syseditUndefined = "Undefined";  // a name or file name that isn't set

bool syseditIsActive();
void syseditSetActive(bool on);

SysIndexEntry syseditSystemRecord(const Location& location);  // a copy of the index's, or a new one
// Moves all world objects and the player to the entry's place, and writes them under its file
// name. After a failure everything is as it was.
[[nodiscard]] bool syseditSaveSystem(SysIndexEntry& entry);

void syseditGenesisMove();  // takes the player to a place that has no "*.sys" system
void syseditWarpToSystem();
