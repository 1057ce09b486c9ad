// The reader of a ship's definition file (".shp"); docs/ships.md describes every key.
//
// A wrong line is told with file, line and key, and has no effect.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>
#include <vector>

// What the file says beside the fields of the ship's record.
struct DefinitionExtras {
    std::string shieldName = "shield";
    std::vector<float> mipDistances;
    std::vector<std::string> followOns;  // by animation sequence: the name of the next, or empty
};

DefinitionExtras shipReadDefinition(Ship* ship, std::string_view text, std::string_view fileName);

// Reads name, scale and the limits of motion anew, for those who tune a flying ship.
void reloadShipSystems(Ship* ship, std::string_view fileName);
