#include "game/station/space/map.h"

#include "base/random.h"
#include "engine3d/camera.h"
#include "engine3d/light.h"
#include "engine3d/viewspace.h"
#include "game/screen/namedwindows.h"
#include "game/screen/racecolors.h"
#include "game/ship/ship.h"
#include "game/station/space/maplevels.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/gascloud.h"
#include "math/orbits.h"
#include "tests/support/ownscreen.h"

namespace {

constexpr Rect area{100, 40, 499, 439};

// Still has no period, and stands at the far end of its orbit.
constexpr std::string_view tessaly =
    "SystemName: Tessaly\nSystemSect: 2: 1: 1\nSystemSys: 4: 5: 6\n"
    "BodyName: Star\nBodyType: Sun\nBodyFilename: sun\n"
    "BodyName: Still\nBodyType: Planet\nBodyFilename: rock\nBodyMajor: 900000\nBodyMinor: 900000\n";

void open() { mapCreate(shipGetPlayer(), area.x1, area.y1, area.width(), area.height()); }

int frame(MapFlags flags) {
    stageFrame();
    return mapUpdate(shipGetPlayer(), flags);
}

// Holds the button over a point of the chart for some frames, and counts the picks.
int click(OwnScreen& screen, const Vector& point, MapFlags flags) {
    frame(flags);
    ScreenPoint seen;
    worldProjectPoint(point, seen);
    screen.point(area.x1 + (seen.x >> 16), area.y1 + (seen.y >> 16));
    frame(flags);
    screen.button(true);
    int picks = 0;
    for (int i = 0; i < 4; ++i) picks += frame(flags) == mapPicked;
    screen.button(false);
    frame(flags);
    return picks;
}

float distance() { return vectorLength(cameraGetCurrent()->object->position); }

int pixelsOf(int color) {
    int count = 0;
    for (const uint8_t* const row : cameraGetCurrent()->rows)
        count += static_cast<int>(std::count(row, row + area.width(), color));
    return count;
}

TEST(Map, CellsAreClampedAndTellOfEveryChoice) {
    OwnScreen().run([] {
        open();
        frame(MapFlag::tacticalSmall);
        std::vector<MapCell> told;
        mapSetCellCallback([&](int x, int y, int z) { told.push_back({x, y, z}); });
        mapSelectCell(-5, 20, 7);
        mapMoveCell(-1, 1, 1);
        mapSelectCellAt({-100000, 12499, 1e30f});
        mapSelectCell(-1, -1, -1);
        EXPECT_EQ(told, (std::vector<MapCell>{{0, 15, 7}, {0, 15, 8}, {0, 8, 15}}));
        EXPECT_EQ(mapGetSelectedCell(), mapNoCell);
        EXPECT_EQ(mapCellCentre({0, 8, 15}), (Vector{-93750, 6250, 93750}));

        mapSelectCell(1, 1, 1);
        mapSelectSystemLocation({1, 2, 3});
        EXPECT_TRUE(mapIsSystemSelected());
        EXPECT_EQ(mapGetSelectedCell(), mapNoCell);
        mapMoveCell(1, 0, 0);
        EXPECT_FALSE(mapIsSystemSelected());
        mapClose();
    });
}

TEST(Map, TheCameraKeepsItsZoomUntilTheFlagsChange) {
    OwnScreen().run([] {
        const int lights = lightCount();
        open();
        mapSetCameraDirection({0, -0.55f, 1});
        mapZoomFromDefault(0);  // before there is a default
        frame(MapFlag::sector);
        const Camera& camera = *cameraGetCurrent();
        EXPECT_NEAR(distance(), 2.78 * 16, 0.01);
        EXPECT_NEAR(camera.object->position.y / camera.object->position.z, -0.55, 0.001);
        EXPECT_LT(camera.object->orientation.column(1).y, 0);

        mapZoomBy(0.5f);
        mapSetRotation(40, 0);
        frame(MapFlag::sector);
        EXPECT_NEAR(distance(), 1.39 * 16, 0.01);
        EXPECT_NEAR(std::abs(camera.object->position.x), distance() * std::sin(0.125), 0.01);
        EXPECT_EQ(camera.nearDist, 1);
        frame({MapFlag::sector, MapFlag::gridX});
        EXPECT_NEAR(distance(), 2.78 * 16, 0.01);
        frame({MapFlag::sector, MapFlag::system});  // no system is here
        EXPECT_NEAR(distance() / 33554432, 2.78, 0.001);

        nwinDelete("screen");
        EXPECT_EQ(frame(MapFlag::sector), 0);
        mapClose();
        EXPECT_EQ(lightCount(), lights);
    });
}

TEST(Map, StarsAndSectorsAreSteppedThroughAndPicked) {
    OwnScreen screen;
    screen.run([&] {
        const std::vector<int> grid = galaxyBuildSectorGrid({}, {1, 2, 3});
        std::vector<int> stars;
        for (int i = 0; i < std::ssize(grid); ++i)
            if (grid[size_t(i)] >= 0) stars.push_back(i);
        const auto cursor = [] {
            return sectorGrid.indexOf(mapGetTargetLocation().location.system);
        };

        open();
        randSetSeed(4711);
        mapShowSector({{}, {5, 2, 3}, sectorGrid.cellOf(stars.back())});
        mapSelectNextSystem();
        EXPECT_EQ(cursor(), stars.front());
        EXPECT_EQ(mapGetTargetLocation().gridValue, grid[size_t(stars.front())]);
        mapSelectPrevSystem();
        EXPECT_EQ(cursor(), stars.back());
        mapSetTargetBodyIndex(0);
        EXPECT_TRUE(mapGetTargetBodyName());
        EXPECT_TRUE(getPlanetIcon(0, MapKind::body));
        EXPECT_FALSE(getPlanetIcon(0, MapKind::sun));
        mapSeedTwinkle();
        EXPECT_EQ(randGetSeed(), 4711u);

        // The first lies in the layer next to the camera.
        const Vector nearest = sectorGrid.centreOf(sectorGrid.cellOf(stars.front()));
        EXPECT_EQ(click(screen, nearest, MapFlag::sector), 1);
        EXPECT_EQ(cursor(), stars.front());
        mapMoveCursor(-99, 99, 0);
        EXPECT_EQ(cursor() % 1024, 31 * 32);

        EXPECT_EQ(click(screen, galaxyGrid.centreOf({0, 1, 0}), MapFlag::galaxy), 1);
        EXPECT_EQ(mapGetTargetLocation().location.sector, (Location::Triple{0, 1, 0}));
        mapClose();
    });
}

TEST(Map, BodiesArePickedByTheirIcons) {
    OwnScreen screen;
    screen.stage.put("systems/tessaly.zrs", tessaly);
    screen.run([&] {
        open();
        mapShowSector(*spaceGetPositionByName("Tessaly"));
        EXPECT_EQ(click(screen, {}, MapFlag::system), 0);  // without icons
        mapLoadBodyIcons();
        mapRotateByDrag(200, 100);
        int told = -1;
        mapSetSelectCallback([&](int body, int) { told = body; });
        EXPECT_EQ(click(screen, BodyOrbitPosition({}, 0, 0, 9e5, 9e5, 0, 0, 0), MapFlag::system),
                  1);
        EXPECT_EQ(told, 1);
        EXPECT_EQ(mapGetSelectedBodyRecord()->name, "Still");
        EXPECT_GT(pixelsOf(stationPlayerColorIndex(9)), 10);  // its caption
        EXPECT_EQ(click(screen, {}, MapFlag::system), 1);
        EXPECT_EQ(mapGetSelectedBody(), 0);
        mapSelectBody(3);
        EXPECT_FALSE(mapGetSelectedBodyRecord());
        mapClose();
    });
}

TEST(Map, TheTacticalLevelTurnsWithTheShipAndLeavesOutOtherSystems) {
    OwnScreen screen("", R"(place("Test Ship", "Near", 60000, 0, 0, "")
                            place("Test Ship", "Away", 60000, 60000, 0, ""))");
    screen.run([&] {
        const MapFlags flags{MapFlag::tacticalSmall, MapFlag::ships};
        for (Ship& ship : ships())
            if (ship.name == "Away") ship.location.system[0] = 9;
        objectSetAngles(shipGetPlayer()->object, 0, 3.14159f, 0);
        open();
        EXPECT_EQ(click(screen, {60000, 0, 0}, flags), 0);
        EXPECT_EQ(click(screen, {-60000, 60000, 0}, flags), 0);
        EXPECT_EQ(click(screen, {-60000, 0, 0}, MapFlag::tacticalSmall), 0);
        ASSERT_EQ(click(screen, {-60000, 0, 0}, flags), 1);
        EXPECT_EQ(mapGetTarget().kind, MapKind::ship);
        EXPECT_EQ(mapGetTarget().ship->name, "Near");
        mapClose();
    });
}

TEST(Map, AGasCloudShowsWithoutRestartingTheGamesNumbers) {
    OwnScreen("Issuvane").run([] {
        puffsDraw();
        open();
        frame(MapFlag::system);
        const int black = pixelsOf(cameraGetCurrent()->background);
        randSetSeed(4711);
        mapUpdate(shipGetPlayer(), {MapFlag::system, MapFlag::atmosphere});
        EXPECT_EQ(randGetSeed(), 4711u);
        EXPECT_LT(pixelsOf(cameraGetCurrent()->background), black - 5);
        mapClose();
    });
}

}  // namespace
