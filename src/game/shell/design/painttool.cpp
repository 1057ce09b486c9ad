#include "game/shell/design/painttool.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "engine3d/scene.h"
#include "game/core/debug.h"
#include "game/screen/namedwindows.h"
#include "game/shell/design/designtools.h"
#include "game/shell/mainview.h"
#include "game/ship/load/damageareas.h"
#include "game/ship/pick.h"
#include "game/ship/ship.h"
#include "game/world/objects.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"
#include "Wbx/dialogs.h"
#include "Wbx/font.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace {

constexpr size_t rowCount = 40, fixedColors = 28;
constexpr int menuX = 440, menuWidth = 250, border = 7;
constexpr int swatchX = 9, swatchWidth = 20, textX = 31;
constexpr uint32_t unpainted = 0x80404040;
constexpr uint32_t flaggedPolygon = 64;
constexpr WindowFlags menuFlags{WindowFlag::topLayer, WindowFlag::draggable};

struct Row {
    Ref<Resource> resource;
    bool selected = false;
    int depth = 0;
    int rgb15 = 0;
};

struct OldColor {
    Ref<Object3D> part;
    int polygon;
    uint32_t color;
};

struct PaintTool {
    Ref<Ship> ship;
    Ref<Ship> shown;  // the ship of the menu
    int window = -1;
    std::vector<Row> rows;
    std::vector<OldColor> oldColors;
    DecorRandom random;
};
ProgramState<PaintTool> tool;

std::vector<Object3D*> modelOf(const Ship& ship) {
    if (ship.scene) return ship.scene->objects;
    return ship.object ? std::vector<Object3D*>{ship.object} : std::vector<Object3D*>();
}

template <class Visit>  // visit(part, polygon index)
void forEachPolygon(const Ship& ship, Visit visit) {
    for (Object3D* const part : modelOf(ship))
        for (int i = 0; i < part->polygons.size(); ++i) visit(part, i);
}

Polygon& polygonOf(Object3D* part, int polygon) { return part->polygons[polygon]; }

DamageArea* areaOf(Ship& ship, const Object3D* part, int polygon) {
    const intptr_t area = objectGetPolygonArea(part, polygon);
    const bool there = area >= 1 && area <= static_cast<intptr_t>(ship.damageAreas.size());
    return there ? &ship.damageAreas[static_cast<size_t>(area - 1)] : nullptr;
}

bool holds(const std::vector<Resource*>& resources, const Resource* resource) {
    return std::ranges::find(resources, resource) != resources.end();
}
bool holdsWithChildren(const std::vector<Resource*>& resources, const Resource& resource) {
    return holds(resources, &resource) &&
           std::ranges::all_of(resource.children, [&](const auto& child) {
               return !editIsPaintableResource(child.get()) || holdsWithChildren(resources, *child);
           });
}

bool isUnder(const Resource* resource, const Resource* ancestor) {
    for (; resource && ancestor; resource = resource->parent)
        if (resource == ancestor) return true;
    return false;
}

// --- The model's colours ------------------------------------------------------------------------

void rememberColors(const Ship& ship) {
    for (Object3D* const part : modelOf(ship)) objectUnsharePolygons(part);
    forEachPolygon(ship, [](Object3D* part, int polygon) {
        tool->oldColors.push_back({part, polygon, polygonOf(part, polygon).colour});
    });
}

void restoreColors() {
    for (const OldColor& old : tool->oldColors)
        if (old.part && old.polygon < old.part->polygons.size())
            old.part->polygons[old.polygon].colour = old.color;
    tool->oldColors.clear();
}

uint32_t polygonColor(int rgb15) {
    const auto part = [rgb15](int shift) { return static_cast<uint32_t>(rgb15 >> shift & 31) * 8; };
    return 0x80000000u | part(10) << 16 | part(5) << 8 | part(0);
}

// --- The menu -----------------------------------------------------------------------------------

int rowY(size_t row) { return static_cast<int>(row) * fontCurrent().lineHeight() + border; }

int rowColor(size_t row) {
    if (row >= fixedColors) return tool->random.next();  // 15 bits
    const auto part = [row](size_t step, size_t start) {
        return static_cast<int>((row * step + start) % 32);
    };
    return part(11, 31) << 10 | part(19, 7) << 5 | part(5, 13);
}

void redrawMenu() {
    editRefreshDamageTextures();
    if (Ship* const ship = mainGetEditShip()) editApplyPaint(ship, editColorPolygons);
    winsysWindowDraw(tool->window);
}

void selectRow(size_t row) {
    const bool join = kbIsKeyHeld(0x2A) || kbIsKeyHeld(0x36);
    for (size_t i = 0; i < tool->rows.size(); ++i)
        if (i != row && !join) tool->rows[i].selected = false;
    if (row < tool->rows.size()) tool->rows[row].selected = !tool->rows[row].selected;
    redrawMenu();
}

using Resources = std::vector<std::unique_ptr<Resource>>;

// Rows for the systems and those below them, as many as there is room for.
void collectRows(const Resources& resources, int depth) {
    for (const auto& resource : resources) {
        if (!editIsPaintableResource(resource.get())) continue;
        if (tool->rows.size() == rowCount) return;
        tool->rows.push_back({.resource = resource.get(),
                              .selected = false,
                              .depth = depth,
                              .rgb15 = rowColor(tool->rows.size())});
        collectRows(resource->children, depth + 1);
    }
}

void addRowButton(size_t row) {
    const int height = fontCurrent().lineHeight();
    winsysWindowFillRect(tool->window, swatchX, rowY(row), swatchWidth, height,
                         colorRgb15ToIndex(tool->rows[row].rgb15));
    const int button = winsysButtonAdd(tool->window, border, rowY(row), menuWidth - 2 * border,
                                       height, -1, -1, -1, -1, nullptr, nullptr, nullptr, {});
    winsysButtonSetProcs(button, {}, {}, {}, [row](int, int) { selectRow(row); });
}

// One area for each polygon, so that each can be painted by itself.
void splitAreas(Ship& ship) {
    std::vector<DamageArea> areas;
    forEachPolygon(ship, [&](Object3D* part, int polygon) {
        const DamageArea* const old = areaOf(ship, part, polygon);
        areas.push_back(old ? *old : DamageArea());
    });
    ship.damageAreas = std::move(areas);
    intptr_t number = 0;
    forEachPolygon(ship, [&](Object3D* part, int polygon) {
        ++number;
        const bool used = !ship.damageAreas[static_cast<size_t>(number - 1)].resources.empty();
        objectSetPolygonArea(part, polygon, used ? number : 0);
    });
}

void closeMenu() {
    restoreColors();
    tool->rows.clear();
    tool->shown.reset();
    if (tool->window != -1) winsysWindowDelete(tool->window);
    tool->window = -1;
}

void openMenu(Ship& ship) {
    tool->shown = &ship;
    splitAreas(ship);
    rememberColors(ship);
    collectRows(ship.resources, 0);
    const int height = rowY(tool->rows.size()) + border;
    tool->window = winsysWindowCreate(menuX, fontCurrent().lineHeight() + 4, menuWidth, height,
                                      colorFace, menuFlags);
    winsysWindowDrawBorder(tool->window);
    for (size_t row = 0; row < tool->rows.size(); ++row) addRowButton(row);
    winsysWindowShow(tool->window);
    redrawMenu();
}

template <class Change>  // change(ship, part, polygon)
void changeAll(Change change) {
    Ship* const ship = mainGetEditShip();
    if (!ship || !mainShipEditIsOn()) return;
    forEachPolygon(*ship, [&](Object3D* part, int polygon) { change(ship, part, polygon); });
    editRefreshDamageTextures();
    editApplyPaint(ship, editColorPolygons);
}

// With Alt the whole part that was hit, else only the polygon when it is `painted` or not.
template <class Change>
void changeHit(Ship* ship, Object3D* part, int polygon, bool painted, Change change) {
    if (kbIsKeyHeld(0x38) || kbIsKeyHeld(0xB8)) {
        for (int i = 0; i < part->polygons.size(); ++i) change(ship, part, i);
    } else if ((polygonOf(part, polygon).colour != unpainted) == painted) {
        change(ship, part, polygon);
    }
}

bool mouseIsOver(std::string_view window, int& x, int& y) {
    mouseGetPosition(x, y);
    const NamedWindow* const under = nwinFindByWbxId(winsysWindowAt(x, y));
    return under && textEqualNoCase(under->name, window);
}

}  // namespace

void mainSetEditShip(Ship* ship) { tool->ship = ship; }
Ship* mainGetEditShip() { return tool->ship.get(); }

bool editIsPaintableResource(const Resource* resource) {
    if (!resource || resource->has(ResourceFlag::damageArea) || !resource->ship) return false;
    const Ship& ship = *resource->ship;
    // These have no place on the hull.
    const std::array placeless{ship.comm,    ship.jamming,  ship.ecm,          ship.probe,
                               ship.shuttle, ship.workbees, ship.planetTargets};
    const auto under = [resource](const Resource* family) { return isUnder(resource, family); };
    return !under(ship.shields) &&
           (resource->has(ResourceFlag::damagePainted) ||
            std::ranges::none_of(std::span(ship.weaponSystems).first(3), under)) &&
           std::ranges::find(placeless, resource) == placeless.end();
}

void editPaintArea(Ship* ship, Object3D* part, int polygon) {
    if (!ship) return;
    if (!areaOf(*ship, part, polygon)) {
        intptr_t number = polygon + 1;
        for (const Object3D* const earlier : modelOf(*ship)) {
            if (earlier == part) break;
            number += earlier->polygons.size();
        }
        if (ship->damageAreas.size() < static_cast<size_t>(number))
            ship->damageAreas.resize(static_cast<size_t>(number));
        objectSetPolygonArea(part, polygon, number);
    }
    auto& resources = areaOf(*ship, part, polygon)->resources;
    for (const Row& row : tool->rows)
        if (row.selected && row.resource && !holds(resources, row.resource.get()))
            resources.push_back(row.resource.get());
}

void editUnpaintArea(Ship* ship, Object3D* part, int polygon) {
    DamageArea* const area = ship ? areaOf(*ship, part, polygon) : nullptr;
    if (!area) return;
    for (const Row& row : tool->rows)
        if (row.selected) std::erase(area->resources, row.resource.get());
}

void editPaintAll() { changeAll(editPaintArea); }
void editUnpaintAll() { changeAll(editUnpaintArea); }

void editApplyPaint(Ship* ship, int mode) {
    if (!ship) return;
    forEachPolygon(*ship, [ship, mode](Object3D* part, int index) {
        Polygon& polygon = polygonOf(part, index);
        if (mode == editColorPolygons) polygon.colour = unpainted;
        const DamageArea* const area = areaOf(*ship, part, index);
        if (!area) return;
        for (const Resource* const resource : area->resources) {
            const auto row = std::ranges::find_if(tool->rows, [resource](const Row& one) {
                return one.selected && one.resource == resource;
            });
            if (row == tool->rows.end()) continue;
            if (mode == editFlagPolygons) objectSetPolygonFlags(polygon, flaggedPolygon);
            if (mode == editUnflagPolygons) objectClearPolygonFlags(polygon, flaggedPolygon);
            if (mode == editColorPolygons) polygon.colour = polygonColor(row->rgb15);
        }
    });
}

void editSaveAreas(Ship* ship) {
    std::vector<DamageArea> merged;
    forEachPolygon(*ship, [&](Object3D* part, int polygon) {
        const DamageArea* const area = areaOf(*ship, part, polygon);
        if (!area || area->resources.empty()) return objectSetPolygonArea(part, polygon, 0);
        const auto same = std::ranges::find_if(merged, [area](const DamageArea& other) {
            return std::ranges::is_permutation(other.resources, area->resources);
        });
        objectSetPolygonArea(part, polygon, same - merged.begin() + 1);
        if (same == merged.end()) merged.push_back(*area);
    });
    ship->damageAreas = merged;
    const Ref<Ship> kept(ship);  // the game may go on under the message
    shipSaveDamageAreas(ship, merged);
    if (kept) splitAreas(*ship);
}

void editRefreshDamageTextures() {
    if (tool->window == -1) return;
    for (size_t i = 0; i < tool->rows.size(); ++i) {
        const Row& row = tool->rows[i];
        if (!row.resource) continue;
        const std::string text =
            std::string(static_cast<size_t>(row.depth) * 2, ' ') + row.resource->name;
        winsysWindowPrint(tool->window, text, menuWidth - textX - border, textX, rowY(i),
                          row.selected ? colorWarning : colorMessage);
    }
}

void mainPaintMenu(Ship* ship) {
    if (tool->window != -1 && (!ship || tool->shown != ship)) closeMenu();
    if (ship && tool->window == -1) openMenu(*ship);
}

void mainPickPolygonTool() {
    int x, y;
    Object3D* part = nullptr;
    int polygon = 0;
    if (!mouseIsOver("fullscreen", x, y)) return;
    Ship* const hit = shipPickPolygon(mainViewCamera(), x, y, part, polygon);
    Ship* const ship = mainGetEditShip();
    if (!ship || hit != ship || !part) return;
    if (kbIsKeyHeld(0x2A) || kbIsKeyHeld(0x36)) {
        changeHit(ship, part, polygon, false, editPaintArea);
    } else if (kbIsKeyHeld(0x1D) || kbIsKeyHeld(0x9D)) {
        changeHit(ship, part, polygon, true, editUnpaintArea);
    } else {
        const DamageArea* const area = areaOf(*ship, part, polygon);
        for (Row& row : tool->rows)
            row.selected =
                area && row.resource && holdsWithChildren(area->resources, *row.resource);
    }
    redrawMenu();
}

void mainNameTargetTool() {
    constexpr int longestName = 31;
    int x, y;
    mouseGetPosition(x, y);
    Object3D* part = nullptr;
    int polygon = 0;
    WorldObject* const object = objmgrPickAt(mainViewCamera(), x, y, part, polygon);
    if (!object) return;
    const auto place = std::ranges::find(object->parts, part);
    if (place == object->parts.end()) {
        debugPrint("Couldn't find object!!!\n");
        return;
    }
    const int index = static_cast<int>(place - object->parts.begin());
    const auto named = std::ranges::find_if(object->targetPoints, [&](const TargetPoint& point) {
        return point.part == index && point.polygon == polygon;
    });
    if (named != object->targetPoints.end()) {
        objmgrRemoveTargetPoint(object, static_cast<int>(named - object->targetPoints.begin()));
        return;
    }
    const Ref<WorldObject> kept(object);  // the game goes on under the dialog
    std::string name;
    if (winsysStringDialog(name, longestName, "Input name of this target", 0, 0) == -1)
        name = "No Name";
    if (kept) objmgrAddTargetPoint(kept.get(), name, index, polygon);
}
