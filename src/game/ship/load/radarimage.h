// A ship's picture on the head-up display: its outline from above, sections that its systems
// color, and four shield sectors.
#pragma once

#include "engine3d/rleimage.h"
#include "game/names.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

struct DefinitionLine;

struct RadarSection {
    std::string fileName;
    RleImage image;  // empty when the file is missing
    int state = 0;
    std::vector<Resource*> systems;  // null for a name that the ship lacks
    bool on = true;
};

struct ShipRadar {
    std::string baseName;
    RleImage base;
    std::vector<RadarSection> sections;
    std::array<std::optional<RadarSection>, 4> shieldSectors;  // fore, aft, starboard, port
};

void shipParseRadarBase(Ship* ship, const DefinitionLine& line);
void shipParseRadarSection(Ship* ship, const DefinitionLine& line);
void shipAddShieldRadarSections(Ship* ship);
void shipLoadRadarImages(Ship* ship);  // without its base picture a ship has no radar record
