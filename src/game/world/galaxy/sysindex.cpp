#include "game/world/galaxy/sysindex.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/sysfile.h"

#include <algorithm>
#include <deque>

namespace {

ProgramState<std::deque<SysIndexEntry>> entries;

void indexFile(const std::string& fileName) {
    const auto file = sysFileLoad(fileName);
    if (!file) return;
    SysIndexEntry entry;
    entry.name = file->name;
    entry.fileName = fileName;
    entry.location = locationMasked(file->location);
    entry.location.quadrant = file->location.quadrant;
    entry.seed = galaxyCoordinateSeed(entry.location);
    for (const SysBody& body : file->bodies)
        if (body.type == ObjectType::sun) entry.sunClassCode = body.classCode;
    sysIndexPut(std::move(entry));
}

}  // namespace

void sysIndexBuild() {
    randSetSeed(0);
    sysIndexFree();
    for (const std::string& fileName : fileListSorted(mainResolvePath("*.sys")))
        indexFile(fileName);
}

void sysIndexFree() { entries->clear(); }

void sysIndexPut(SysIndexEntry entry) {
    SysIndexEntry* const known = sysIndexFindName(entry.name);
    (known ? *known : entries->emplace_back()) = std::move(entry);
}

SysIndexEntry* sysIndexFindSeed(int seed) {
    const auto found = std::ranges::find(*entries, seed, &SysIndexEntry::seed);
    return found == entries->end() ? nullptr : &*found;
}

SysIndexEntry* sysIndexFind(const Location& location) {
    return sysIndexFindSeed(galaxyCoordinateSeed(location));
}

SysIndexEntry* sysIndexFindName(std::string_view name) {
    for (SysIndexEntry& entry : *entries)
        if (textEqualNoCase(entry.name, name)) return &entry;
    return nullptr;
}

std::vector<std::string> sysIndexListNames() {
    std::vector<std::string> names;
    for (const SysIndexEntry& entry : *entries) names.push_back(entry.name);
    std::ranges::sort(names, TextLessNoCase());
    return names;
}
