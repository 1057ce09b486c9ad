#include "game/ship/systems/autopaint.h"

#include "base/log.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"

#include <algorithm>
#include <map>

namespace {

// Polygons belong together when they name the same parts in the same way.
using PartsKey = std::pair<uint32_t, int>;

PartsKey keyOf(const Polygon& polygon) { return {polygon.paintParts, polygon.brokenPart}; }

uint32_t maskOf(const Polygon& polygon) {
    if (!polygon.brokenPart) return polygon.paintParts;
    return polygon.paintParts | uint32_t{1} << (polygon.brokenPart - 1) % objectMaxParts;
}

void paintPart(Ship* ship, Object3D* part) {
    std::map<PartsKey, int> areas;
    for (int index = 0; index < part->polygons.size(); ++index) {
        const Polygon polygon = std::as_const(part->polygons)[index];
        auto known = areas.find(keyOf(polygon));
        if (known == areas.end()) {
            if (polygon.has(PolygonFlag::excluded) || !maskOf(polygon)) continue;
            const int area = shipAddPaintGroup(ship, part->partNames, maskOf(polygon));
            known = areas.emplace(keyOf(polygon), area).first;
        }
        const int area = known->second;
        if (!area) continue;
        objectSetPolygonDamage(part, index, area);
        for (Resource* member : ship->damageAreas[static_cast<size_t>(area - 1)].resources)
            resourceAddPaintPolygon(member, part, index);
    }
}

}  // namespace

void shipAutoPaint(Ship* ship) {
    for (const DetailLevel& level : ship->scenes) {
        if (!level.scene) continue;
        for (Object3D* part : level.scene->objects)
            if (part && !part->partNames.empty() && !part->flags.has(ObjectFlag::hidden))
                paintPart(ship, part);
    }
}

int shipAddPaintGroup(Ship* ship, std::span<const std::string> names, uint32_t mask) {
    DamageArea area;
    for (size_t bit = 0; bit < std::min<size_t>(names.size(), objectMaxParts); ++bit) {
        if (!(mask >> bit & 1)) continue;
        Resource* const resource = shipFindResource(ship, names[bit]);
        if (!resource) {
            logDataFault(ship->fileName + ".shp", 0, "",
                         textFormat("Unable to auto-paint resource %s", names[bit].c_str()));
            return 0;
        }
        area.resources.push_back(resource);
    }
    for (Resource* member : area.resources) member->flags.set(ResourceFlag::damagePainted);
    ship->damageAreas.push_back(std::move(area));
    return static_cast<int>(ship->damageAreas.size());
}

bool resourceAddPaintPolygon(Resource* resource, Object3D* part, int polygon) {
    if (!resource || !part || polygon < 0 || polygon >= part->polygons.size()) return false;
    auto& records = resource->paintObjects;
    auto record = std::ranges::find_if(records, [part](auto& one) { return one.object == part; });
    if (record == records.end()) {
        record = records.emplace(records.end());
        record->object = part;
    }
    record->polygons.push_back(polygon);
    return true;
}
