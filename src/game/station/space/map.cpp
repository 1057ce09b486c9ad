#include "game/station/space/map.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/deferred.h"
#include "engine3d/light.h"
#include "engine3d/poly.h"
#include "engine3d/sprite.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/picture/icons.h"
#include "game/screen/namedwindows.h"
#include "game/screen/racecolors.h"
#include "game/screen/windowimages.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/station/space/helm.h"
#include "game/station/space/maplevels.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/starsystem.h"
#include "Wbx/mouse.h"

#include <numbers>

namespace {

constexpr Lens lens{1.0471976f, 1, 1000000, 0.3f, 0.15f};
constexpr float lightIntensity = 0.75f;
constexpr float blinkingLevel = 0.15f;  // of damage
constexpr int markerRole = 15;
constexpr size_t twinkleCount = 606;

enum class Level { none, galaxy, sector, system, tacticalLarge, tacticalSmall };

// What lasts from mapCreate to mapClose.
struct OpenMap {
    ObjectTree eye;
    std::unique_ptr<SpriteInstance> star;
    float ambient = 0;
    std::function<void()> afterDraw;
    std::function<void(int, int, int)> onCell;
    std::function<void(int, int)> onBody;

    Level level = Level::none;
    float size = 0;
    std::optional<MapFlags> lastFlags;
    float distance = 0, defaultDistance = 0;  // 0: the next frame places the camera
    bool buttonWasDown = false;

    Location shown;  // the cursor is its sector or its system
    std::optional<Location> destination;
    MapTarget target;
    MapTargetLocation targetLocation;
    int nextBodyIndex = -1;  // of the targets to come
    MapCell cell = mapNoCell;
    Vector point;
    bool pointSelected = false;
    int body = -1;
    std::vector<BodyIcon> bodyIcons;

    // These are about the shown location, and are loaded when they are first needed.
    std::vector<int> stars;
    std::optional<std::vector<SysBody>> sysBodies;
    std::vector<BodyIcon> sysIcons;
};

struct Map : OpenMap {
    WindowView view;
    Light* light = nullptr;
    float distanceFactor = 2.78f;
    MapRotation rotation;
    std::array<double, twinkleCount> twinkle{};

    ~Map() {
        if (light) light->freeCallback = {};
    }
};
ProgramState<Map> map;

// Generating stars and planets reseeds the game's generator.
template <class Generate>
auto keepingSequence(Generate generate) {
    randPushSeed(0);
    auto result = generate();
    randPopSeed();
    return result;
}

const std::vector<int>& stars() {
    if (map->stars.empty())
        map->stars = keepingSequence([] { return galaxyBuildSectorGrid({}, map->shown.sector); });
    return map->stars;
}

const std::vector<SysBody>& sysBodies() {
    if (!map->sysBodies)
        map->sysBodies = keepingSequence([] { return systemLoadBodies(map->shown); });
    return *map->sysBodies;
}

void forgetSysBodies() {
    map->sysBodies.reset();
    map->sysIcons.clear();
}

// --- Levels and the cursor ----------------------------------------------------------------------

Level levelOf(MapFlags flags) {
    if (flags.has(MapFlag::system)) return Level::system;
    if (flags.has(MapFlag::tacticalLarge)) return Level::tacticalLarge;
    if (flags.has(MapFlag::tacticalSmall)) return Level::tacticalSmall;
    if (flags.has(MapFlag::sector)) return Level::sector;
    return flags.has(MapFlag::galaxy) ? Level::galaxy : Level::none;
}

float sizeOf(Level level) {
    switch (level) {
        case Level::galaxy:
            return 2;
        case Level::sector:
            return 16;
        case Level::tacticalLarge:
            return 50000000;
        case Level::tacticalSmall:
            return 100000;
        default:
            const float extent = systemOrbitExtent(map->shown);
            return extent > 0 ? 1.1f * extent : systemHalfWidth / 2;
    }
}

// Cells are the system's, even while a wider level is shown.
float cellCubeSize() { return map->level >= Level::system ? map->size : sizeOf(Level::system); }

// The system level has the sun in its middle, wherever that stands among the ships.
Vector cubeCentre() {
    const StarSystem* const system = systemRecordAt(map->shown);
    const SystemBody* const sun = system && map->level <= Level::system ? system->body(0) : nullptr;
    return sun ? sun->coordinates : Vector();
}

void enterLevel(Level level) {
    if (map->level == Level::sector) map->stars = {};
    if (map->level == Level::system) forgetSysBodies();
    map->level = level;
    map->size = sizeOf(level);
    map->distance = 0;
}

bool showsGalaxy() { return map->level == Level::galaxy; }
StarGrid cursorGrid() { return showsGalaxy() ? galaxyGrid : sectorGrid; }

Location::Triple& cursorOf(Location& location) {
    return showsGalaxy() ? location.sector : location.system;
}

void setCursor(const Location::Triple& cell) {
    cursorOf(map->shown) = cell;
    if (showsGalaxy()) map->stars = {};
    forgetSysBodies();
    const int value = showsGalaxy() ? galaxyGetQuadrantByte(cell)
                                    : stars()[static_cast<size_t>(sectorGrid.indexOf(cell))];
    map->targetLocation = {map->shown, systemIndexAtSector(map->shown), value, map->nextBodyIndex};
    map->target = {MapKind::location};
}

void selectSystem(int direction) {
    if (showsGalaxy()) return;
    const int count = sectorGrid.count(), start = sectorGrid.indexOf(map->shown.system);
    for (int step = 1; step <= count; ++step) {
        const int index = (start + direction * step + count) % count;
        if (stars()[static_cast<size_t>(index)] >= 0) return setCursor(sectorGrid.cellOf(index));
    }
}

void setCell(MapCell cell) {
    for (int& number : cell) number = std::clamp(number, 0, chartCells - 1);
    map->cell = cell;
    map->pointSelected = false;
    if (const auto tell = map->onCell) tell(cell[0], cell[1], cell[2]);
}

// --- The camera ---------------------------------------------------------------------------------

void moveEyeTo(float distance) {
    objectSetPositionVector(map->eye.get(), vectorNormalized(map->eye->position) * distance);
    map->distance = distance;
}

void lookAtCentre() {
    map->eye->orientation = {};
    objectPointAxes(map->eye.get(), {}, 2, 1, 0, 1);
}

void placeCamera(MapFlags flags) {
    if (std::exchange(map->lastFlags, flags) != flags || map->distance == 0)
        moveEyeTo(map->defaultDistance = map->distanceFactor * map->size);
    const float reach = map->size * std::numbers::sqrt3_v<float>;
    cameraSetClipPlanes(map->view.camera(), std::max(map->distance - reach, 1.0f),
                        map->distance + reach);
    mapRotateByDrag(map->rotation.x, map->rotation.y);
}

// --- Drawing ------------------------------------------------------------------------------------

std::unique_ptr<SpriteInstance> makeStar() {
    constexpr uint8_t ownColor = 8;  // of a solid sprite's shades
    auto star = spriteCreate(spriteSolid | spritePixelSize, nullptr, 0, {}, 1);
    spriteAddFrame(*star, {2, 2, 0, std::vector<uint8_t>(4, ownColor), {}}, 1);
    return star;
}

int blinkingColor() {
    const DamageColor color = damageLevelColor(blinkingLevel);
    return nwinColorIndex(color.red, color.green, color.blue);
}

void drawCursorAndShip(const Chart& chart, const Ship* ship) {
    chart.drawBox(cursorGrid().centreOf(cursorOf(map->shown)), 1, blinkingColor());
    if (!ship) return;
    Location here = locationMasked(ship->location);
    if (showsGalaxy() || here.sector == map->shown.sector)
        chart.drawCross(cursorGrid().centreOf(cursorOf(here)), stationPlayerColorIndex(markerRole));
}

// From the shown system toward another one, right across the cube.
Vector wayTo(const Location& destination) {
    Vector way;
    for (size_t axis = 0; axis < 3; ++axis)
        way[int(axis)] = static_cast<float>((destination.sector[axis] - map->shown.sector[axis]) *
                                                sectorGrid.across +
                                            destination.system[axis] - map->shown.system[axis]);
    return vectorNormalized(way) * (2 * map->size);
}

void drawSystem(Chart& chart, const Ship* ship) {
    const Vector centre = cubeCentre(), from = ship ? ship->object->position - centre : Vector();
    const auto drawCourse = [&](const Vector& to) {
        if (ship) helmDrawCourseLine3D(from, to);
    };
    const StarSystem* const system = systemRecordAt(map->shown);
    if (ship && system && !map->bodyIcons.empty())
        if (const auto place = mapDrawBodies(chart, *system, map->bodyIcons, map->body))
            drawCourse(*place);
    if (ship && locationMasked(ship->location) == map->shown)
        chart.drawCross(from, stationPlayerColorIndex(markerRole));
    if (ship && map->destination && map->destination != map->shown)
        drawCourse(from + wayTo(*map->destination));
    if (map->pointSelected) {
        drawCourse(map->point - centre);
    } else if (map->cell != mapNoCell) {
        chart.drawBox(mapCellCentre(map->cell) - centre, 2 * map->size / chartCells,
                      blinkingColor());
        drawCourse(mapCellCentre(map->cell) - centre);
    }
    if (chart.flags().has(MapFlag::atmosphere) && spaceIsCurrentLocation(map->shown))
        mapDrawCloud(centre);
}

void drawLevel(Chart& chart, const Ship* ship) {
    switch (map->level) {
        case Level::galaxy:
            mapDrawGalaxy(chart, *map->star);
            return drawCursorAndShip(chart, ship);
        case Level::sector:
            mapDrawStars(chart, stars());
            return drawCursorAndShip(chart, ship);
        case Level::system:
            return drawSystem(chart, ship);
        default:
            return mapDrawTactical(chart, ship, map->target);
    }
}

void drawFrame(Chart& chart, const Ship* ship) {
    std::vector<Light*> lights;
    if (map->light) {
        lightSetPosition(map->light, -map->eye->position);
        lights.push_back(map->light);
    }
    lightPushActive(std::move(lights));
    cameraSetCurrent(map->view.camera());
    cameraInvalidate();
    cameraClear();
    polyBeginView();
    chart.drawGrid();
    // The depths of so small a cube are all alike, and its grid would hide what lies before it.
    if (map->level == Level::galaxy || map->level == Level::sector)
        std::ranges::fill(map->view.camera()->depth, UINT32_MAX);
    drawLevel(chart, ship);
    polyFinishFrame();
    chart.drawCaption();
    cameraDrawOverlay();
    cameraInvalidate();
    if (const auto afterDraw = map->afterDraw) afterDraw();
    cameraPresent();
    lightPopActive();
    if (map->eye) lightSetAmbient(map->ambient);
}

// --- Picking ------------------------------------------------------------------------------------

void pick(const ChartItem& item, int mouseX) {
    if (item.target.kind != MapKind::none) {
        map->target = item.target;
    } else if (map->level != Level::system) {
        setCursor(cursorGrid().cellOf(item.index));
    } else {
        map->body = item.index;
        if (const auto tell = map->onBody) tell(item.index, mouseX);
    }
}

bool readMouse(const Chart& chart) {
    const bool down = (mouseGetButtons() & (mouseLeftPress | mouseLeftHeld)) != 0;
    if (std::exchange(map->buttonWasDown, down) || !down) return false;
    int x = 0, y = 0;
    mouseGetPosition(x, y);
    const ViewPixel pointer = map->view.pointer();
    if (winsysWindowAt(x, y) != map->view.windowId() || !map->view.contains(pointer)) return false;
    const ChartItem* const item = chart.itemAt(pointer);
    if (item) pick(*item, x);
    return item != nullptr;
}

}  // namespace

void mapCreate(const Ship* ship, int x, int y, int width, int height,
               std::function<void()> afterDraw) {
    mapClose();
    map->view.open(rectOf(x, y, width, height), lens);
    map->afterDraw = std::move(afterDraw);
    if (ship) map->shown = locationMasked(ship->location);

    map->eye.reset(objectCreate());
    cameraAttach(map->view.camera(), map->eye.get());
    objectSetPosition(map->eye.get(), 0, 0, -1);
    lookAtCentre();
    map->ambient = lightGetAmbient();
    map->light = lightCreate(lightIntensity, 0, 0, 1);
    lightSetFreeCallback(map->light, [](Light*) { map->light = nullptr; });
    map->star = makeStar();
}

void mapClose() {
    if (map->eye) lightSetAmbient(map->ambient);
    if (map->light) lightFree(map->light);
    map->view.close();
    static_cast<OpenMap&>(*map) = {};
}

int mapUpdate(Ship* ship, MapFlags flags) {
    const Level level = levelOf(flags);
    if (!map->view.camera() || level == Level::none) return 0;
    if (level != map->level) enterLevel(level);
    map->size = sizeOf(level);
    placeCamera(flags);
    Chart chart(flags, map->size, map->distance / map->defaultDistance);
    drawFrame(chart, shipIsValid(ship) ? ship : nullptr);
    return map->view.camera() && readMouse(chart) ? mapPicked : 0;
}

// --- Places -------------------------------------------------------------------------------------

void mapShowSector(const Location& location) {
    map->shown = locationMasked(location);
    map->stars = {};
    forgetSysBodies();
    enterLevel(Level::sector);
}

void mapSetSelectedLocation(const Location& destination) {
    map->destination = locationMasked(destination);
}

void mapGoToCurrentLocation(bool go, int bodyIndex) {
    if (!go) return;
    map->destination = map->shown;
    map->nextBodyIndex = bodyIndex;
}

void mapSelectNextSystem() { selectSystem(1); }
void mapSelectPrevSystem() { selectSystem(-1); }

void mapMoveCursor(int dx, int dy, int dz) {
    const Location::Triple& from = cursorOf(map->shown);
    Location::Triple cell{from[0] + dx, from[1] + dy, from[2] + dz};
    for (int& number : cell) number = std::clamp(number, 0, cursorGrid().across - 1);
    setCursor(cell);
}

void mapSetTarget(MapTarget target) { map->target = std::move(target); }
const MapTarget& mapGetTarget() { return map->target; }
const MapTargetLocation& mapGetTargetLocation() { return map->targetLocation; }
int mapGetTargetBodyIndex() { return map->targetLocation.bodyIndex; }
void mapSetTargetBodyIndex(int index) { map->targetLocation.bodyIndex = index; }

std::optional<std::string> mapGetTargetBodyName() {
    const int index = mapGetTargetBodyIndex();
    if (index < 0 || index >= std::ssize(sysBodies())) return {};
    return sysBodies()[static_cast<size_t>(index)].name;
}

SpriteInstance* getPlanetIcon(int index, MapKind request) {
    if (request != MapKind::body) {
        debugPrint("Invalid type given to getPlanetIcon\n");
        return nullptr;
    }
    if (index < 0 || index >= std::ssize(sysBodies())) return nullptr;
    if (map->sysIcons.empty()) map->sysIcons = systemLoadBodyIcons(sysBodies());
    return map->sysIcons[static_cast<size_t>(index)].get();
}

// --- Cells --------------------------------------------------------------------------------------

void mapSelectCell(int x, int y, int z) {
    if (MapCell{x, y, z} != mapNoCell) return setCell({x, y, z});
    map->cell = mapNoCell;
    map->pointSelected = false;
}

void mapMoveCell(int dx, int dy, int dz) {
    setCell({map->cell[0] + dx, map->cell[1] + dy, map->cell[2] + dz});
}

void mapSelectCellAt(const Vector& position) { setCell(mapPositionToCell(position)); }
MapCell mapGetSelectedCell() { return map->cell; }

MapCell mapPositionToCell(const Vector& position) {
    constexpr double half = chartCells / 2, farOutside = 1e9;
    const double size = cellCubeSize();
    const Vector place = position - cubeCentre();
    const auto along = [&](double at) {
        return static_cast<int>(std::clamp(half * at / size + half, -farOutside, farOutside));
    };
    return {along(place.x), along(place.y), along(place.z)};
}

Vector mapCellCentre(const MapCell& cell) {
    return cubeCentre() + StarGrid{chartCells}.centreOf(cell) * (2 * cellCubeSize() / chartCells);
}

void mapSetCellCallback(std::function<void(int, int, int)> callback) {
    map->onCell = std::move(callback);
}

void mapSelectSystemLocation(const Vector& point) {
    map->point = point;
    map->pointSelected = true;
    map->cell = mapNoCell;
}
bool mapIsSystemSelected() { return map->pointSelected; }
Vector mapGetSelectedLocation() { return map->point; }

// --- Bodies -------------------------------------------------------------------------------------

void mapLoadBodyIcons() {
    mapFreeBodyIcons();
    const StarSystem* const system = systemRecordAt(map->shown);
    for (int index = 0; system && index < system->bodyCount(); ++index)
        map->bodyIcons.emplace_back(
            iconLoad(spriteLoop, index == 0 ? "01zrs000.icn" : "01zrp000.icn", {}, 1));
}

void mapFreeBodyIcons() { map->bodyIcons.clear(); }
void mapSelectBody(int index) { map->body = index; }
int mapGetSelectedBody() { return map->body; }

const SystemBody* mapGetSelectedBodyRecord() {
    const StarSystem* const system = systemRecordAt(map->shown);
    return system ? system->body(map->body) : nullptr;
}

void mapSetSelectCallback(std::function<void(int, int)> callback) {
    map->onBody = std::move(callback);
}

// --- The camera ---------------------------------------------------------------------------------

void mapSetCameraDistance(float factor) { map->distanceFactor = factor; }

void mapSetCameraDirection(const Vector& direction) {
    if (!map->eye || direction == Vector{}) return;
    const float distance = map->distance != 0 ? map->distance : vectorLength(map->eye->position);
    objectSetPositionVector(map->eye.get(), direction * distance);
    lookAtCentre();
    Matrix roll;
    matrixRotationZ(roll, std::numbers::pi_v<float>);
    matrixMultiply(roll, map->eye->orientation, map->eye->orientation);
}

void mapZoomBy(float fraction) {
    // At the centre the camera would lose its direction.
    if (map->eye && fraction < 1) moveEyeTo(vectorLength(map->eye->position) * (1 - fraction));
}

void mapZoomFromDefault(float fraction) {
    if (map->defaultDistance == 0) return;  // the first frame will put it there
    moveEyeTo(map->defaultDistance);
    mapZoomBy(fraction);
}

void mapRotateByDrag(int dx, int dy) {
    if (!map->eye) return;
    eyeOrbit(map->eye.get(), dx, dy,
             map->distance != 0 ? map->distance : vectorLength(map->eye->position));
}

void mapSetRotation(int x, int y) { map->rotation = {x, y}; }
MapRotation mapGetRotation() { return map->rotation; }

void mapSetOverlayImage(const uint8_t* pixels, int width, int height) {
    Camera* const camera = map->view.camera();
    if (!camera) return;
    if (!pixels || width <= 0 || height <= 0) return cameraSetOverlay(camera, nullptr, 0, 0);
    std::vector<uint8_t> fitted(static_cast<size_t>(camera->width * camera->height));
    imageScale(fitted.data(), camera->width, camera->height, pixels, width, height);
    cameraSetOverlay(camera, fitted.data(), camera->width, camera->height);
}

void mapSeedTwinkle() {
    const double now = clockGetRealTime();
    randPushSeed(7);
    for (double& start : map->twinkle) start = now - randNext() * 0.7 / 32767;
    randPopSeed();
}
