#include "game/ship/load/classes.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ai/agent/hooks.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/definitionline.h"
#include "game/weapon/effects/warpflash.h"
#include "platform/files.h"
#include "platform/process.h"

#include <algorithm>

namespace {

constexpr std::string_view usualSubtargets[] = {"Phasers",      "Photons", "Impulse", "Warp",
                                                "Tractor Beam", "Sensors", "Cloak"};

struct Classes {
    bool setUp = false;
    std::vector<ShipClass> all;
    std::vector<SubtargetEntry> subtargets;
};
ProgramState<Classes> classes;

// The value of the first line that begins with exactly "Name:".
std::optional<std::string> nameIn(std::string_view text) {
    LineReader lines(text.substr(0, text.rfind('\n') + 1));  // a line without its end isn't seen
    while (const auto line = lines.next())
        if (line->starts_with("Name:"))
            return std::string(definitionSplitLine(*line, {}, 0)->value);
    return {};
}

void readSubtargetOrder() {
    constexpr const char* file = "ships/suborder.txt";
    const auto text = definitionReadFile(file);
    if (!text) {
        logMissing("subtarget order", file);
        for (const auto name : usualSubtargets) classes->subtargets.push_back({std::string(name)});
        return;
    }
    LineReader lines(*text);
    while (const auto line = lines.next())
        classes->subtargets.push_back({std::string(line->substr(0, line->find_first_of(":\r")))});
}

const ShipClass* findClass(std::string ShipClass::*field, std::string_view text) {
    const auto found = std::ranges::find_if(
        classes->all, [&](const ShipClass& one) { return textEqualNoCase(one.*field, text); });
    return found == classes->all.end() ? nullptr : &*found;
}

}  // namespace

void shipsInitClasses() {
    if (std::exchange(classes->setUp, true)) return;
    shipsScanClassFiles();
    aiInit();
    warpEffectsInit();
    readSubtargetOrder();
}

void shipsFreeClasses() {
    if (!std::exchange(classes->setUp, false)) return;
    shipsFreeAll();
    classes->all.clear();
    aiShutdown();
    warpEffectsFree();
    classes->subtargets.clear();
}

void shipsScanClassFiles() {
    const auto folders = dirListSorted("ships");
    if (folders.empty()) {
        Process::get().errorBox("No ships directory in " + Files::get().dataFolder() + '!',
                                "Error");
        Process::get().exit(1);
    }
    classes->all.clear();
    for (const std::string& folder : folders) {
        for (const std::string& file :
             fileListSorted(mainResolvePath(shipFolderPath(folder, "*.shp")))) {
            debugPrint("Found ship file %s.\n", file.c_str());
            const std::string base = file.substr(0, file.find('.'));
            const std::string text = definitionReadFile(shipFolderPath(folder, file)).value_or("");
            classes->all.push_back({nameIn(text).value_or(base), base, folder});
        }
    }
    std::ranges::stable_sort(classes->all, TextLessNoCase(), &ShipClass::name);
}

std::span<const ShipClass> shipClasses() { return classes->all; }
int shipClassGetCount() { return static_cast<int>(classes->all.size()); }

int shipClassFindIndex(std::string_view name) {
    const ShipClass* const found = findClass(&ShipClass::name, name);
    return found ? static_cast<int>(found - classes->all.data()) : -1;
}

const ShipClass* shipClassFindByFile(std::string_view fileName) {
    return findClass(&ShipClass::fileName, fileName);
}

std::string shipClassGetFileName(std::string_view name) {
    const ShipClass* const found = findClass(&ShipClass::name, name);
    return found ? found->fileName : "";
}

std::string shipClassGetFolder(std::string_view fileName) {
    const ShipClass* const found = shipClassFindByFile(fileName);
    return found ? found->folder : "";
}

std::span<SubtargetEntry> subtargetOrder() { return classes->subtargets; }
