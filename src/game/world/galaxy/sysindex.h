// The index of the "*.sys" files: which system has which name, and where it lies.
#pragma once

#include "game/script/procref.h"
#include "math/location.h"

#include <string>
#include <string_view>
#include <vector>

struct SysIndexEntry {
    int seed = 0;
    Location location;
    int sunClassCode = -1;  // of its last sun
    std::string name, fileName;
    ProcRef enterScript, leaveScript;
};

void sysIndexBuild();  // reseeds the game's generator
void sysIndexFree();
void sysIndexPut(SysIndexEntry entry);  // in place of the one of the same name, or at the end

// The first that fits, or null. Entries keep their address.
SysIndexEntry* sysIndexFindSeed(int seed);
SysIndexEntry* sysIndexFind(const Location& location);
SysIndexEntry* sysIndexFindName(std::string_view name);
std::vector<std::string> sysIndexListNames();  // sorted
