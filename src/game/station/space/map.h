// The galaxy map: a 3D chart in a rectangle of a station's window.
//
// It has four levels: the galaxy's sectors, the stars of one sector, the planets of one system, and
// the tactical picture around a ship. Each fills a cube around the origin, at which the map's own
// camera looks. There is one map at a time, and it draws only in mapUpdate, into the window's
// picture. It leaves the game's random sequence alone.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/names.h"
#include "math/location.h"
#include "math/vector.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

struct Shot;
struct SystemBody;

enum class MapFlag : uint32_t {
    // Of several levels the first of system, tactical, sector and galaxy is drawn.
    galaxy = 0x1,
    sector = 0x2,
    system = 0x4,
    tacticalLarge = 0x8,
    tacticalSmall = 0x10,

    // What the tactical levels show.
    ships = 0x20,
    shots = 0x40,
    planets = 0x80,
    moons = 0x100,
    suns = 0x200,
    asteroids = 0x400,

    dropLines = 0x800,
    gridX = 0x1000,  // on the two faces across that axis
    gridY = 0x2000,
    gridZ = 0x4000,
    flat = 0x8000,  // floor and grids lie in the planes through the middle
    atmosphere = 0x80000,
};
using MapFlags = Flags<MapFlag>;

enum class MapKind {
    none = 0,
    location = 0x2,  // mapGetTargetLocation
    ship = 0x20,
    shot = 0x40,
    planet = 0x80,
    moon = 0x100,
    sun = 0x200,
    asteroid = 0x400,
    body = 0x40000,  // mapGetTargetBodyIndex
};

struct MapTarget {
    MapKind kind = MapKind::none;
    Ref<Ship> ship = {};
    Ref<Shot> shot = {};
    Ref<WorldObject> object = {};
};

struct MapTargetLocation {
    Location location;
    int systemIndex = -1;  // of starSystems()
    int gridValue = -1;    // the star's class code; on the galaxy level the sector's byte
    int bodyIndex = -1;
};

using MapCell = Location::Triple;  // of the level's cube, 0 to 15 on each axis
constexpr MapCell mapNoCell{-1, -1, -1};

// In the current named window. The ship, which may be null, gives the location that is shown.
void mapCreate(const Ship* ship, int x, int y, int width, int height,
               std::function<void()> afterDraw = {});
void mapClose();

constexpr int mapPicked = 2;
int mapUpdate(Ship* ship, MapFlags flags);  // one frame; mapPicked when a click met something

// --- Places

void mapShowSector(const Location& location);
void mapSetSelectedLocation(const Location& destination);
void mapGoToCurrentLocation(bool go, int bodyIndex);  // the shown location becomes the destination
void mapSelectNextSystem();
void mapSelectPrevSystem();
void mapMoveCursor(int dx, int dy, int dz);

void mapSetTarget(MapTarget target);
const MapTarget& mapGetTarget();
const MapTargetLocation& mapGetTargetLocation();
int mapGetTargetBodyIndex();
void mapSetTargetBodyIndex(int index);
// These two count the bodies of a generated or "*.sys" system.
std::optional<std::string> mapGetTargetBodyName();
SpriteInstance* getPlanetIcon(int index, MapKind request);

// --- A cell, or a point in its place

void mapSelectCell(int x, int y, int z);  // all -1: none
void mapMoveCell(int dx, int dy, int dz);
void mapSelectCellAt(const Vector& position);
MapCell mapGetSelectedCell();
MapCell mapPositionToCell(const Vector& position);
Vector mapCellCentre(const MapCell& cell);
void mapSetCellCallback(std::function<void(int x, int y, int z)> callback);

void mapSelectSystemLocation(const Vector& point);
bool mapIsSystemSelected();
Vector mapGetSelectedLocation();

// --- The bodies of the shown system. Without their icons the system level shows none.

void mapLoadBodyIcons();
void mapFreeBodyIcons();
void mapSelectBody(int index);  // -1: none
int mapGetSelectedBody();
const SystemBody* mapGetSelectedBodyRecord();
void mapSetSelectCallback(std::function<void(int body, int mouseX)> callback);

// --- The camera

void mapSetCameraDistance(float factor);  // times the level's size
void mapSetCameraDirection(const Vector& direction);
void mapZoomBy(float fraction);  // a positive one is nearer
void mapZoomFromDefault(float fraction);
void mapRotateByDrag(int dx, int dy);

struct MapRotation {
    int x = 0, y = 0;  // as if the mouse dragged so many pixels a frame
};
void mapSetRotation(int x, int y);
MapRotation mapGetRotation();

void mapSetOverlayImage(const uint8_t* pixels, int width, int height);  // null: none
void mapSeedTwinkle();
