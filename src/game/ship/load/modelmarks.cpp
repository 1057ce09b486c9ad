#include "game/ship/load/modelmarks.h"

#include "base/log.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "game/core/files.h"
#include "game/ship/load/debris.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/load/weapongroups.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"
#include "game/weapon/effects/pointmgr.h"
#include "Wbx/color.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr float radiansPerDegree = std::numbers::pi_v<float> / 180;
constexpr std::string_view groupWords[weaponGroupCount] = {"Primary", "Secondary", "Heavy",
                                                           "Heavy2", "Special"};

struct Mark {
    std::string_view name;
    int polygonIndex = 0;
    const Polygon* polygon = nullptr;
    Vector point;

    // A start and a direction belong together when they break off with the same parts.
    bool goesWith(const Mark& other) const {
        return polygon->fixedParts == other.polygon->fixedParts &&
               polygon->brokenPart == other.polygon->brokenPart &&
               polygon->paintParts == other.polygon->paintParts;
    }
};

// Of the surfaces whose name contains the word.
std::vector<Mark> marksOf(const Object3D& object, std::string_view word) {
    std::vector<Mark> marks;
    for (const Surface& surface : object.surfaces) {
        if (surface.polygonList.empty() || surface.name.find(word) == std::string::npos) continue;
        const Polygon& polygon = object.polygons[surface.polygonList[0]];
        if (polygon.vertexCount > 0)
            marks.push_back(
                {surface.name, surface.polygonList[0], &polygon, object.point(polygon, 0)});
    }
    return marks;
}

void fault(const Ship& ship, const Mark& mark, std::string_view what) {
    logDataFault(shipFolderPath(ship.folderName, ship.fileName), 0, mark.name, what);
}

// --- Launch points

std::optional<std::string_view> after(std::string_view name, std::string_view prefix) {
    return name.starts_with(prefix) ? std::optional(name.substr(prefix.size())) : std::nullopt;
}

void applyWeaponMark(Ship& ship, Object3D* object, const Mark& mark) {
    for (size_t group = 0; group < weaponGroupCount; ++group) {
        const std::string_view rest = after(mark.name, groupWords[group]).value_or("");
        const auto start = after(rest, "Start "), direction = after(rest, "Dir ");
        if (!start && !direction) continue;
        WeaponMount& mount =
            weaponGroupFindMount(ship.weaponGroups[group], start ? *start : *direction);
        (start ? mount.position : mount.direction) = mark.point;
        mount.object = object;
    }
}

void applyFighterMark(Ship& ship, Object3D* object, const Mark& mark) {
    constexpr int mostBays = 256;
    const auto start = after(mark.name, "FighterStart"), direction = after(mark.name, "FighterDir");
    if (!start && !direction) return;
    const std::string_view rest = start ? *start : *direction;
    const int number = rest.empty() ? 0 : textLeadingInt(rest.substr(1));
    if (number < 1 || number > mostBays) return fault(ship, mark, "there is no such fighter bay");

    ship.fighterBays.resize(std::max(ship.fighterBays.size(), static_cast<size_t>(number)));
    FighterBay& bay = ship.fighterBays[static_cast<size_t>(number - 1)];
    (start ? bay.start : bay.direction) = mark.point;
    bay.object = object;
}

// --- Particles

std::optional<float> threeDigits(std::string_view text) {
    const auto number = text.size() >= 3 ? textToNumber<unsigned>(text.substr(0, 3)) : std::nullopt;
    return number ? std::optional(static_cast<float>(*number)) : std::nullopt;
}

Vector colorOf(const Polygon& polygon) {
    const auto part = [](uint32_t value) { return static_cast<float>(value & 0xFF) / 255; };
    if (polygon.colour & 0x80000000u)
        return {part(polygon.colour >> 16), part(polygon.colour >> 8), part(polygon.colour)};
    const auto entry = colorGetPalette().subspan((polygon.colour & 0xFF) * 3);
    return {part(entry[0] * 4u), part(entry[1] * 4u), part(entry[2] * 4u)};
}

// "...ParticleDir[_Plasma][_]ccc[_rrr]": the cone in degrees, and points a second.
void addParticleEmitter(Ship* ship, Object3D* object, Ship* owner, const Mark& start,
                        const Mark& direction) {
    constexpr std::string_view plain = "ParticleDir", plasma = "ParticleDir_Plasma";
    const bool isPlasma = direction.name.find(plasma) != direction.name.npos;
    const std::string_view word = isPlasma ? plasma : plain;
    std::string_view rest = direction.name.substr(direction.name.find(word) + word.size());
    if (rest.starts_with('_')) rest.remove_prefix(1);
    const auto rate =
        rest.size() > 3 && rest[3] == '_' ? threeDigits(rest.substr(4)) : std::nullopt;

    pointmgrAddEmitter({.ship = owner,
                        .frameObject = ship ? ship->object : nullptr,
                        .modelObject = object,
                        .localPosition = start.point,
                        .direction = (direction.point - start.point) * 5,
                        .polygon = start.polygonIndex,
                        .rate = rate.value_or(20),
                        .spread = threeDigits(rest).value_or(0) * radiansPerDegree,
                        .intensity = 1,
                        .intensityRate = -0.16667f,
                        .lifetime = 6000,
                        .color = colorOf(*start.polygon),
                        .large = isPlasma});
}

// --- Debris

// "4L" is 4 large pieces, and a fifth more of each smaller size; "0" is none.
std::optional<std::array<uint8_t, 3>> debrisCounts(std::string_view token) {
    std::array<uint8_t, 3> counts{};
    if (token.empty() || token == "0") return counts;
    const size_t largest = std::string_view("LMS").find(textUpper(token.back()));
    if (largest == token.npos) return {};
    double count = definitionFloat(token.substr(0, token.size() - 1));
    for (size_t size = largest; size < counts.size(); ++size, count *= 1.2)
        counts[size] = static_cast<uint8_t>(std::clamp(count, 0.0, 255.0));
    return counts;
}

// "...DebrisStart_speed_cone_panels_rocks_parts"
void addDebrisEmitter(Ship& ship, Object3D* object, const Mark& start, const Mark& direction) {
    const auto part = static_cast<size_t>(start.polygon->brokenPart - 1);
    if (part >= object->partNames.size())
        return fault(ship, start, "Debris emitter associated with non-broken resource.");
    Resource* const system = shipFindResource(&ship, object->partNames[part]);
    if (!system) return;

    const auto tokens = textTokens(start.name.substr(start.name.find("DebrisStart")), "_!");
    auto emitter = std::make_shared<DebrisEmitter>();
    emitter->start = start.point;
    emitter->direction = direction.point - start.point;
    emitter->object = object;
    emitter->speed = definitionFloat(definitionField(tokens, 1)) * 0.5f;
    emitter->cone = definitionFloat(definitionField(tokens, 2)) * radiansPerDegree;
    for (size_t group = 0; group < emitter->counts.size(); ++group) {
        if (const auto counts = debrisCounts(definitionField(tokens, 3 + group)))
            emitter->counts[group] = *counts;
        else
            fault(ship, start, "Unrecognized junkbox");
    }
    system->debrisEmitter = std::move(emitter);
}

void forEachPair(const Object3D& object, std::string_view startWord, std::string_view directionWord,
                 const auto& visit) {
    for (const Mark& start : marksOf(object, startWord))
        for (const Mark& direction : marksOf(object, directionWord))
            if (start.goesWith(direction)) visit(start, direction);
}

// --- Decals

struct Decal {
    std::string_view surface, fileEnd;
};
constexpr Decal decals[] = {{"decal_top", "top.pcx"}, {"decal_bottom", "bot.pcx"}};

// Without a fleet's prefix: three capital letters and a blank.
std::string_view bareName(std::string_view name) {
    const auto isCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
    const bool prefixed =
        name.size() >= 4 && name[3] == ' ' && std::ranges::all_of(name.substr(0, 3), isCapital);
    return name.substr(prefixed ? 4 : 0);
}

void paintDecal(Object3D& object, std::string_view surfaceName, int texture) {
    for (const Surface& surface : object.surfaces) {
        if (!textEqualNoCase(surface.name, surfaceName)) continue;
        objectUnsharePolygons(&object);
        for (const int index : surface.polygonList)
            object.polygons[index].textureId = TextureRef(texture);
    }
}

}  // namespace

void shipScanLaunchPoints(Ship* ship, Object3D* model) {
    for (; model; model = model->nextSibling) {
        for (const Mark& mark : marksOf(*model, "")) {
            applyWeaponMark(*ship, model, mark);
            applyFighterMark(*ship, model, mark);
            if (mark.name.starts_with("TractorStart")) ship->tractorStart = mark.point;
        }
        shipScanLaunchPoints(ship, model->firstChild);
    }
}

void shipSetupEmitters(Ship* ship, Object3D* object, Ship* owner) {
    forEachPair(*object, "ParticleStart", "ParticleDir",
                [&](const Mark& start, const Mark& direction) {
                    addParticleEmitter(ship, object, owner, start, direction);
                });
    if (!ship) return;
    forEachPair(*object, "DebrisStart", "DebrisDir", [&](const Mark& start, const Mark& direction) {
        addDebrisEmitter(*ship, object, start, direction);
    });
}

void shipSetupAllEmitters(Ship* ship) {
    // The finest level comes last, so that it is its debris emitters which the systems keep.
    for (size_t level = ship->scenes.size(); level-- > 0;)
        for (Object3D* const object : ship->scenes[level].scene->objects)
            shipSetupEmitters(ship, object, ship);
}

bool shipHasDecalSurfaces(const Ship* ship) {
    if (!ship->scene) return false;
    for (const Object3D* const object : ship->scenes[0].scene->objects)
        for (const Surface& surface : object->surfaces)
            for (const Decal& decal : decals)
                if (textEqualNoCase(surface.name, decal.surface)) return true;
    return false;
}

void shipApplyNameDecals(Ship* ship) {
    if (ship->texturePath.empty() || !shipHasDecalSurfaces(ship)) return;
    const std::string_view letters = bareName(ship->name).substr(0, 4);
    if (letters.find_first_of("/\\") != letters.npos) return;  // a name picks no other folder

    for (const Decal& decal : decals) {
        const std::string file = (ship->texturePath + "/").append(letters).append(decal.fileEnd);
        int width = 0, height = 0;
        const int texture =
            fileExists(mainResolvePath(file)) ? textureLoad(file, {}, width, height) : 0;
        if (!texture) continue;
        for (const DetailLevel& level : ship->scenes)
            for (Object3D* const object : level.scene->objects)
                paintDecal(*object, decal.surface, texture);
        textureRelease(texture);
    }
}
