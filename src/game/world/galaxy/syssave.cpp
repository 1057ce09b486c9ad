#include "game/world/galaxy/syssave.h"

#include "base/text.h"
#include "engine3d/object.h"
#include "game/core/files.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/sysindex.h"
#include "game/world/objects.h"
#include "Wbx/dialogs.h"

namespace {

constexpr int longestAnswer = 24;
constexpr int byDefault = -1;  // a box's place and color

const BodyRecord& recordOf(const WorldObject& object) {
    static const BodyRecord none;
    return object.userData ? *object.userData : none;
}

void addBody(SysFile& file, WorldObject& object, ObjectType type, std::string_view defaultName) {
    if (textEqualNoCase(object.name, object.displayName)) objmgrSetName(&object, defaultName);
    SysBody& body = file.bodies.emplace_back();
    body.type = type;
    body.name = object.name;
    body.displayName = object.displayName;
    body.classCode = recordOf(object).classCode;
    body.position = object.object->position;
    body.orbit = recordOf(object).orbit;
}

void addPlanet(SysFile& file, WorldObject& planet) {
    addBody(file, planet, ObjectType::planet,
            file.name + " " + bodySlotNumeral(recordOf(planet).slot));
    if (planet.type != ObjectType::planet) return;  // a second sun has no moons
    char letter = 'A';
    for (const Ref<WorldObject>& moon : recordOf(planet).children)
        if (moon) addBody(file, *moon, ObjectType::moon, planet.name + "-" + letter++);
}

bool giveUp(std::string_view message = "Aborted") {
    winsysMessageBox(message, byDefault, byDefault, byDefault);
    return false;
}

bool ask(std::string& answer, std::string_view prompt) {
    return winsysStringDialog(answer, longestAnswer, prompt, byDefault, byDefault) == 0 &&
           !answer.empty();
}

std::string withExtension(std::string_view name) {
    return std::string(name) + (textEndsNoCase(name, ".sys") ? "" : ".sys");
}

// A name that is free, or that the player wants overwritten.
bool settleFileName(std::string& name) {
    while (fileExists(mainResolvePath(name))) {
        const int overwrite =
            winsysYesNoBox(name + " exists.  Overwrite?", byDefault, byDefault, byDefault);
        if (overwrite != 0) return overwrite > 0;
        std::string other = name;
        if (!ask(other, "New Filename?") || textEqualNoCase(withExtension(other), name))
            return false;
        name = withExtension(other);
    }
    return true;
}

}  // namespace

std::string bodySlotNumeral(int slot) {
    constexpr const char* numerals[] = {"I",  "II",  "III",  "IV", "V",
                                        "VI", "VII", "VIII", "IX", "X"};
    return slot >= 1 ? numerals[(slot - 1) % 10] : "";
}

SysFile systemCollectBodies(std::string_view systemName) {
    SysFile file{std::string(systemName), spaceGetStoredLocation(), {}};
    for (WorldObject* sun = nullptr; (sun = objmgrFindNextOfType(sun, ObjectType::sun));) {
        addBody(file, *sun, ObjectType::sun, systemName);
        for (const Ref<WorldObject>& child : recordOf(*sun).children)
            if (child) addPlanet(file, *child);
    }
    return file;
}

bool systemSaveSys(std::string_view fileName, SysIndexEntry& entry) {
    std::string name = withExtension(fileName);
    if (!settleFileName(name)) return giveUp();
    if (!fileWriteWhole(mainResolvePath(name), sysFileFormat(systemCollectBodies(entry.name))))
        return giveUp("Error opening file for write. Aborted.");
    entry.fileName = name;
    return true;
}

bool systemPromptSave(std::string_view fileName) {
    const Location here = spaceGetStoredLocation();
    if (SysIndexEntry* const known = sysIndexFind(here)) return systemSaveSys(fileName, *known);
    SysIndexEntry entry;
    if (!ask(entry.name, "Enter System Name")) return giveUp();
    entry.location = locationMasked(here);
    entry.seed = galaxyCoordinateSeed(here);
    entry.sunClassCode = 0;
    if (!systemSaveSys(fileName, entry)) return false;
    sysIndexPut(std::move(entry));
    return true;
}
