#include "game/ship/load/radarimage.h"

#include "base/log.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/picture/images.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/record.h"

#include <algorithm>

namespace {

ShipRadar& radarOf(Ship* ship) {
    if (!ship->radar) ship->radar = std::make_shared<ShipRadar>();
    return *ship->radar;
}

// Pixels darker than the threshold become transparent.
RleImage loadEncoded(std::string_view name, uint8_t threshold = 0) {
    if (name.empty()) return {};
    Image image = imageLoad(name);
    if (!image) return {};
    std::ranges::replace_if(
        image.pixels, [threshold](uint8_t value) { return value < threshold; }, 0);
    return imageEncodeRle(image.pixels.data(), image.width, image.height);
}

}  // namespace

void shipParseRadarBase(Ship* ship, const DefinitionLine& line) {
    radarOf(ship).baseName = line.value;
}

void shipParseRadarSection(Ship* ship, const DefinitionLine& line) {
    const auto fields = definitionFields(line.value);
    if (fields.size() < 2) return line.fault("it takes a file and its systems");
    RadarSection& section = radarOf(ship).sections.emplace_back();
    section.fileName = fields[0];
    section.on = fields.size() < 3 || textEqualNoCase(fields[2], "on");
    for (const std::string_view name : definitionFields(fields[1], ','))
        section.systems.push_back(line.system(ship, name));
}

void shipAddShieldRadarSections(Ship* ship) {
    const std::pair<const char*, Resource*> sectors[] = {{"_for.rad", ship->ShieldFore},
                                                         {"_aft.rad", ship->ShieldAft},
                                                         {"_str.rad", ship->ShieldStarboard},
                                                         {"_prt.rad", ship->ShieldPort}};
    ShipRadar& radar = radarOf(ship);
    for (size_t i = 0; i < std::size(sectors); ++i) {
        const auto [ending, facing] = sectors[i];
        const std::string name = ship->folderName + ending;
        if (!fileExists(mainResolvePath(name))) continue;
        if (!facing) {
            logDataFault(name, 0, {}, "Couldn't find shield section for this picture");
            continue;
        }
        RadarSection& section = radar.shieldSectors[i].emplace();
        section.fileName = name;
        section.systems = {facing};
    }
}

void shipLoadRadarImages(Ship* ship) {
    constexpr uint8_t faintestShield = 16;
    if (!ship->radar) {
        const std::string usual = ship->folderName + ".rad";
        if (!fileExists(mainResolvePath(usual))) return;
        radarOf(ship).baseName = usual;
    }
    ShipRadar& radar = *ship->radar;
    radar.base = loadEncoded(radar.baseName);
    if (!radar.base) return ship->radar.reset();
    for (RadarSection& section : radar.sections) section.image = loadEncoded(section.fileName);
    for (auto& sector : radar.shieldSectors)
        if (sector) sector->image = loadEncoded(sector->fileName, faintestShield);
}
