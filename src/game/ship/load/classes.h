// The ship classes: one for each definition file in the sub-folders of "ships", found at start-up.
//
// A class has three names. loadShipSystems takes its file's base name; scripts and peers know it by
// its "Name" text; its "Class" text is only ever displayed.
#pragma once

#include <span>
#include <string>
#include <string_view>

struct ShipClass {
    std::string name, fileName, folder;
};

void shipsInitClasses();  // once at start-up; without a folder "ships" the game ends
void shipsFreeClasses();
void shipsScanClassFiles();

std::span<const ShipClass> shipClasses();  // ordered by name
int shipClassGetCount();
// Names count in any letter case. Without such a class: -1, null, or an empty text.
int shipClassFindIndex(std::string_view name);
const ShipClass* shipClassFindByFile(std::string_view fileName);
std::string shipClassGetFileName(std::string_view name);
std::string shipClassGetFolder(std::string_view fileName);

// The order in which the player steps through a target's systems.
struct SubtargetEntry {
    std::string name;
    bool enabled = true;
};
std::span<SubtargetEntry> subtargetOrder();
