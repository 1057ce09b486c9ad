#include "game/world/galaxy.h"

#include "base/log.h"
#include "base/reader.h"
#include "game/core/files.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/encounters.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/sysindex.h"
#include "game/world/galaxy/zrsfile.h"

namespace {

// They lie beside the other files of the galaxy, or loose in the program's folder.
std::vector<std::string> listTextSystems() {
    std::vector<std::string> paths = fileListSorted(mainResolvePath("*.zrs"));
    for (const std::string& name : fileListSorted("systems\\*.zrs"))
        paths.push_back("systems\\" + name);
    return paths;
}

}  // namespace

void galaxyInstall() {
    galaxyBuildTables();
    sysIndexBuild();
    if (const auto groups = fileLoadWhole(GamePath("reinfo.txt")))
        encountersRead(textOf(*groups));
    else
        logMissing("encounters", "reinfo.txt");
    const auto paths = listTextSystems();
    systemsAllocate(paths.size());
    for (int index = 0; const std::string& path : paths) {
        if (const auto file = fileLoadWhole(path)) systemParseZrs(path, textOf(*file), index);
        ++index;
    }
}

void galaxyFree() {
    for (const StarSystem& system : starSystems())
        for (const SystemBody& body : system.bodies)
            if (body.ship) shipRetire(body.ship.get());
    spaceUnloadSystem();
    systemsFree();
    encountersFree();
    sysIndexFree();
}
