#include "game/station/space/maplevels.h"

#include "base/random.h"
#include "engine3d/polyline.h"
#include "engine3d/sprite.h"
#include "game/ai/combat/evaluation.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/screen/racecolors.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/systems/scan.h"
#include "game/weapon/effects/shot.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/gascloud.h"
#include "game/world/objects.h"
#include "Wbx/color.h"

namespace {

constexpr int starShade = 103;
constexpr int orbitSteps = 30;
constexpr int orbitRole = 8, selectedOrbitRole = 7;
constexpr int cloudPoints = 2000, faintestCloudShade = 6;

// --- A system -----------------------------------------------------------------------------------

void drawOrbit(const SystemBody& body, int color) {
    if (body.period == 0) return;
    Vector from = systemOrbitPosition(body, {}, 0);
    for (int step = 1; step <= orbitSteps; ++step) {
        const Vector to = systemOrbitPosition(body, {}, double(body.period) * step / orbitSteps);
        polyDrawLine3D(std::exchange(from, to), to, color);
    }
}

// --- The tactical picture -----------------------------------------------------------------------

struct ObjectRow {
    ObjectType type;
    MapFlag flag;
    MapKind kind;
    ScanKind scan;
};
constexpr ObjectRow objectRows[] = {
    {ObjectType::planet, MapFlag::planets, MapKind::planet, SCAN_PLANET},
    {ObjectType::moon, MapFlag::moons, MapKind::moon, SCAN_MOON},
    {ObjectType::sun, MapFlag::suns, MapKind::sun, SCAN_SUN},
    {ObjectType::asteroid, MapFlag::asteroids, MapKind::asteroid, SCAN_ASTEROID},
};

struct Tactical {
    Chart& chart;
    const Ship* viewer;
    const MapTarget& captioned;

    Vector placeOf(const Vector& position) const {
        Vector place = position;
        if (viewer) worldToObject(place, viewer->object, position);
        return place;
    }

    ChartItem* draw(SpriteInstance* icon, const Vector& position, MapTarget target) const {
        const Vector place = placeOf(position);
        chart.drawDropLine(place);
        ChartItem* const item = icon ? chart.drawIcon(*icon, place, true) : nullptr;
        if (item) item->target = std::move(target);
        return item;
    }

    void drawShip(Ship& ship) const {
        constexpr Flags<ShipState> unseen{ShipState::unscannable, ShipState::retired,
                                          ShipState::hidden};
        if (!ship.object || !spaceIsCurrentLocation(ship.location) || ship.flags.hasAny(unseen) ||
            shipIsExternalCamera(&ship))
            return;
        const ChartItem* const item =
            draw(ship.sprite, ship.object->position, {.kind = MapKind::ship, .ship = &ship});
        if (!item || captioned.ship != &ship) return;
        chart.setCaption(*item,
                         viewer ? scanReadoutText(viewer, &ship, shipDetectionLevel(viewer, &ship))
                                : ship.className);
    }

    void drawShot(Shot& shot) const {
        if (!spaceIsCurrentLocation(shot.location)) return;
        draw(shot.sprite.get(), shot.position, {.kind = MapKind::shot, .shot = &shot});
        if (!shot.sprite) polyDrawPoint(placeOf(shot.position), shot.colourIndex);
    }

    void drawObject(WorldObject& object, const ObjectRow& row) const {
        if (!spaceIsCurrentLocation(object.location)) return;
        const ChartItem* const item =
            draw(object.icon, object.object->position, {.kind = row.kind, .object = &object});
        const bool nameless = row.kind == MapKind::asteroid && object.name == object.displayName;
        if (!item || captioned.object != &object || nameless) return;
        chart.setCaption(*item,
                         viewer ? scanReadoutText(viewer, &object, row.scan, 1) : object.name);
    }
};

}  // namespace

void mapDrawGalaxy(Chart& chart, SpriteInstance& star) {
    for (int index = 0; index < galaxyGrid.count(); ++index) {
        const Location::Triple sector = galaxyGrid.cellOf(index);
        const int value = galaxyGetQuadrantByte(sector);
        if (value == 0) continue;
        const Vector place = galaxyGrid.centreOf(sector);
        spriteSetPalette(star, galaxyPaletteColour(value));
        ChartItem* const item = chart.drawIcon(star, place);
        if (!item) continue;
        item->index = index;
        item->area = {item->area.x1 - chartReach, item->area.y1 - chartReach,
                      item->area.x2 + chartReach, item->area.y2 + chartReach};
    }
}

void mapDrawStars(Chart& chart, std::span<const int> classCodes) {
    for (int index = -1; const int code : classCodes) {
        ++index;
        if (code < 0) continue;
        const Vector place = sectorGrid.centreOf(sectorGrid.cellOf(index));
        const auto shade = static_cast<size_t>(galaxyClassColour(code) * 256 + starShade);
        polyDrawPoint(place, colorTables().intensity[shade]);
        if (ChartItem* const item = chart.addPoint(place)) item->index = index;
    }
}

std::optional<Vector> mapDrawBodies(Chart& chart, const StarSystem& system,
                                    std::span<const BodyIcon> icons, int selected) {
    std::optional<Vector> selectedPlace;
    const auto draw = [&](int index, const Vector& place) {
        SpriteInstance* const icon =
            index < std::ssize(icons) ? icons[size_t(index)].get() : nullptr;
        chart.drawDropLine(place);
        ChartItem* const item = icon ? chart.drawIcon(*icon, place) : nullptr;
        if (item) item->index = index;
        if (index != selected) return;
        selectedPlace = place;
        if (item) chart.setCaption(*item, system.body(index)->name);
        if (!icon) debugPrint("Hm, no icon for selected planet\n");
    };
    for (int index = 1; index < system.bodyCount(); ++index) {
        if (systemFindParentBody(&system, index) != 0) continue;
        const SystemBody& body = *system.body(index);
        if (body.major == 0 && body.minor == 0) break;
        drawOrbit(body, stationPlayerColorIndex(index == selected ? selectedOrbitRole : orbitRole));
        draw(index, systemOrbitPosition(body, {}, clockGetStarDate()));
    }
    if (system.bodyCount() > 0) draw(0, {});
    return selectedPlace;
}

void mapDrawCloud(const Vector& centre) {
    const Object3D* const dome = atmosphereGetObject();
    const float radius = dome ? dome->radius : 0;
    if (radius <= 0) return;
    randPushSeed(1);  // the same points in every frame
    for (int i = 0; i < cloudPoints; ++i) {
        Vector offset;
        for (int axis = 0; axis < 3; ++axis) offset[axis] = randFloat(2 * radius) - radius;
        offset.z = std::abs(offset.z);
        const float reach = vectorLength(offset) / radius;
        const int shade = static_cast<int>(31 * reach * reach);  // it thickens toward its shell
        if (reach > 1 || shade < faintestCloudShade) continue;
        polyDrawPoint(dome->position - centre + dome->orientation * offset,
                      colorRgb15ToIndex(shade << 10 | shade / 2 << 5 | shade));
    }
    randPopSeed();
}

void mapDrawTactical(Chart& chart, const Ship* ship, const MapTarget& captioned) {
    const Tactical picture{chart, ship, captioned};
    if (chart.flags().has(MapFlag::ships))
        for (Ship& other : ships()) picture.drawShip(other);
    if (chart.flags().has(MapFlag::shots))
        for (Shot* shot = nullptr; (shot = shotNext(shot));) picture.drawShot(*shot);
    for (const ObjectRow& row : objectRows) {
        if (!chart.flags().has(row.flag)) continue;
        for (WorldObject* object = nullptr; (object = objmgrFindNextOfType(object, row.type));)
            picture.drawObject(*object, row);
    }
}
