#include "game/station/space/editsystem.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/ship/flight/place.h"
#include "game/ship/ship.h"
#include "game/station/space/editbodies.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/syssave.h"
#include "game/world/objects.h"
#include "Wbx/dialogs.h"

namespace {

constexpr int longestSystemName = 24;
constexpr int byDefault = -1;  // a box's place and color

MissionState<bool> active;

void movePlayer(const Location& location) {
    if (Ship* const player = shipGetPlayer())
        shipSetLocationAndSend(player, location);
    else
        debugPrint("sysedit:  ERROR! shipGetPlayer failure!\n");
}

void printLocation(const char* which, const Location& at) {
    debugPrint("%s QSS: %d %d %d %d %d %d %d %d %d \n", which, at.quadrant[0], at.quadrant[1],
               at.quadrant[2], at.sector[0], at.sector[1], at.sector[2], at.system[0], at.system[1],
               at.system[2]);
}

// As the next start will read it from the file.
void enterIntoIndex(SysIndexEntry& entry) {
    entry.seed = galaxyCoordinateSeed(entry.location);
    if (const WorldObject* const home = syseditFindHomestar(); home && home->userData)
        entry.sunClassCode = home->userData->classCode;
    // Or a system that was renamed would still be found under its old name first.
    SysIndexEntry* const before = sysIndexFindSeed(entry.seed);
    if (before && textEqualNoCase(before->fileName, entry.fileName) &&
        !sysIndexFindName(entry.name))
        *before = entry;
    else
        sysIndexPut(entry);
}

}  // namespace

bool syseditIsActive() { return *active; }
void syseditSetActive(bool on) { *active = on; }

SysIndexEntry syseditSystemRecord(const Location& location) {
    SysIndexEntry entry;
    if (const SysIndexEntry* const known = sysIndexFind(location)) {
        entry = *known;
    } else {
        entry.name = entry.fileName = syseditUndefined;
        entry.sunClassCode = 0;
    }
    entry.seed = galaxyCoordinateSeed(location);
    entry.location = locationMasked(location);
    return entry;
}

bool syseditSaveSystem(SysIndexEntry& entry) {
    const Location before = spaceGetStoredLocation(), there = locationMasked(entry.location);
    spaceStoreLocation(there);
    if (!systemSaveSys(entry.fileName, entry)) {
        spaceStoreLocation(before);
        return false;
    }
    for (WorldObject* object = nullptr; (object = objmgrNext(object));)
        objmgrSetLocation(object, there);
    entry.location = there;
    enterIntoIndex(entry);
    movePlayer(there);
    return true;
}

void syseditGenesisMove() {
    Location place = locationMasked(spaceGetLocation());
    printLocation("current", place);
    while (sysIndexFind(place)) {
        for (size_t i = 0; i < place.quadrant.size(); ++i) randNext();
        for (int& number : place.sector) number = randNext() % 4;
        for (int& number : place.system) number = randNext() % 32;
    }
    printLocation("new", place);
    movePlayer(place);
}

void syseditWarpToSystem() {
    for (const std::string& known : sysIndexListNames()) debugPrint("%s\n", known.c_str());
    std::string name;
    if (winsysStringDialog(name, longestSystemName, "Enter System Name", byDefault, byDefault) != 0)
        return;
    if (const auto location = spaceGetPositionByName(name))
        movePlayer(*location);
    else
        winsysMessageBox("No such system found.", byDefault, byDefault, byDefault);
}
