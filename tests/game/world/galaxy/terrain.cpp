#include "game/world/galaxy/terrain.h"

#include "engine3d/scene.h"
#include "game/ai/motion/queries.h"
#include "game/core/bridge.h"
#include "game/core/teams.h"
#include "game/script/interpret.h"
#include "game/ship/life/eventcallbacks.h"
#include "game/world/gascloud.h"
#include "tests/game/world/space.h"
#include "tests/support/script.h"

namespace {

const std::string air = globe("Sol", "Sun") +
                        "BodyName: Air\nBodyType: Atmosphere\nAtmosphereParent: Sol\n"
                        "AtmosphereObject: lump.lwo\nAtmosphereRadius: 2000:1000:2000\n";
constexpr Vector threeQuartersDeep{1000, 0, 0};

}  // namespace

TEST_F(Space, DepthFollowsTheShapeOfEachKindOfBody) {
    putLump("rocks/a/r_100.lwo", 10);
    install(air +
            "BodyName: Belt\nBodyType: Belt\nBeltParent: Sol\nBeltInnerRadius: 10000\n"
            "BeltOutterRadius: 20000\nBeltHeight: 2000\nBeltNumberOfTracks: 1\n"
            "BeltTracks: rocks\nBeltSegmentRockCounts: 1\nBeltTrackVelocities: 0\n"
            "BodyName: Veil\nBodyType: Nebula\nNebulaObject: lump.lwo\nNebulaRadius: 1000\n"
            "NebulaPosition: 0:50000:0\nNebulaOrientation: 3.14159:0:0\n");
    Ship* const ship = arrive({});
    puffsDraw();
    const struct {
        int body;
        Vector at;
        double depth;
    } cases[] = {
        {0, {}, 0},
        {1, {}, 1},
        {1, {0, 500, 0}, 0.75},
        {1, {0, 1000, 0}, 0},
        {2, {0, 0, 15000}, 1},
        {2, {10000, 0, 0}, 0.5},
        {2, {15000, 1001, 0}, 0},
        {3, {0, 50000, -700}, 0.95},
        {3, {0, 50000, 700}, 0},   // behind the turned dome
        {3, {0, 50000, -300}, 0},  // in its hollow
    };
    for (const auto& one : cases) {
        ship->object->position = one.at;
        EXPECT_NEAR(bodyInsideFraction(ship, body(one.body)), one.depth, 1e-6) << &one - cases;
    }
    EXPECT_EQ(spaceGetShipRadius(body(0).ship.get()), 2000);
    shipDelete(body(0).ship.get());
    ship->object->position = {};
    EXPECT_EQ(bodyInsideFraction(ship, body(1)), 0);
}

TEST_F(Space, TerrainActsByDepthAndFrameTime) {
    struct : Bridge {
        float noise = -1;
        void hudSetScreenStaticLevel(float strength) override { noise = strength; }
    } screen;
    install(air +
            "TerrainEffectsDamage: 1: 1\nTerrainEffectsInterference: Scanners: 0.1: 0.5\n"
            "TerrainEffectsInterference: scanners: 0.1: 0.1\nTerrainEffectsStatic: 0: 4\n"
            "TerrainEffectsBreakdownChance: 0.75: 0.75\nTerrainEffectsJamming: 0.5\n"
            "TerrainEffectsFailure: Impulse: 1: 0\nTerrainEffectsECM: 2: 6\n"
            "TerrainEffectsWeaponBonus: Phasers: 1.5: 1.5\n");
    Ship* const ship = arrive(threeQuartersDeep);
    setFrameTime(500);
    bridgeInstall(&screen);
    spaceUpdateShipTerrain(ship);
    bridgeInstall(nullptr);
    systemApplyEnvironment();

    EXPECT_EQ(ship->terrain, 0x900u);
    EXPECT_NEAR(ship->hull->efficiency, 0.75, 1e-4);
    EXPECT_NEAR(shipFindResource(ship, "Scanners")->interference, 0.5, 0.05);
    EXPECT_NEAR(ship->breakdownChance, 0.5, 1e-4);
    EXPECT_FALSE(ship->impulse->has(ResourceFlag::switchedOn));
    EXPECT_EQ(screen.noise, 3);
    EXPECT_EQ(teamGetJamming(teamEnvironment), 0.5);
    EXPECT_EQ(spaceGetTerrainEffect(ship, "", TerrainKind::ECM), 5);
    EXPECT_EQ(spaceGetTerrainEffect(ship, "PHASERS", TerrainKind::WeaponBonus), 1.5);
    EXPECT_EQ(spaceGetTerrainEffect(ship, "Photons", TerrainKind::WeaponBonus), 0);
    EXPECT_EQ(spaceGetTerrainEffect(body(0).ship.get(), "", TerrainKind::ECM), 0);
    ship->location = away;
    EXPECT_EQ(spaceGetTerrainEffect(ship, "", TerrainKind::ECM), 0);
}

TEST_F(Space, ScriptsHearWhichBodiesAShipEntersAndLeaves) {
    scriptTestStart();
    install(air);
    Ship* const ship = arrive({0, 5000, 0});
    const Script script(R"(var entered  var left
        proc enter(body) { entered = entered + (body == "Air") }
        proc leave(body) { left = left + (body == "Air") })");
    shipBindEventCallback(ship, "TerrainEnteredCallback", script, script.number("enter"));
    shipBindEventCallback(ship, "TerrainExitedCallback", script, script.number("leave"));
    const auto fly = [&](const Vector& to) {
        ship->object->position = to;
        spaceUpdateShipTerrain(ship);
        return std::pair(script.global(0), script.global(1));
    };
    EXPECT_EQ(fly({0, 5000, 0}), std::pair(0, 0));
    EXPECT_EQ(fly(threeQuartersDeep), std::pair(1, 0));
    EXPECT_EQ(fly({}), std::pair(1, 0));
    EXPECT_EQ(fly({0, 5000, 0}), std::pair(1, 1));
    EXPECT_EQ(fly({}), std::pair(2, 1));
    ship->location = away;
    EXPECT_EQ(fly({}), std::pair(2, 2)) << "gone to another system, the player not";
    interpretFreeAll();
}

TEST_F(Space, FeedbackAndFailureReachTheSystemsBelowTheNamedOne) {
    install(air + "TerrainEffectsFeedback: Phasers: 100\nTerrainEffectsFailure: Phasers: 1: 50\n");
    Ship* const ship = arrive(threeQuartersDeep);
    setFrameTime(20);
    Resource* const gun = shipFindResource(ship, "Fwd Phasers 1");
    spaceApplyWeaponFeedback(ship->impulse);
    spaceApplyWeaponFeedback(gun);
    EXPECT_NEAR(ship->hull->efficiency, 0.9, 1e-4);
    EXPECT_TRUE(spaceCheckSystemFailure(ship->impulse, true));
    EXPECT_FALSE(spaceCheckSystemFailure(gun, false));
    EXPECT_EQ(gun->efficiency, 1);
    EXPECT_FALSE(spaceCheckSystemFailure(gun, true));
    EXPECT_LT(gun->efficiency, 1);
}

TEST_F(Space, GritWearsDownAMovingHullThatTorpedoesCannotHurt) {
    folder.put("wall.lwo",
               make::packModel({.points = {{-900, -900, 0}, {-900, 900, 0}, {900, 0, 0}},
                                .polygons = {{{0, 1, 2}, 0}, {{2, 1, 0}, 0}},
                                .surfaces = {{"hull"}}}));
    install(air + "TerrainEffectsMovement: 0.1: 0.1\n");
    Ship* const ship = arrive(threeQuartersDeep);
    auto* const scene = new Scene;
    Object3D* const wall = scene->objects.emplace_back(objectLoad("wall.lwo", 0, 0, 0));
    objectAttach(scene->root, wall);
    ship->scenes.push_back({.prefix = "", .scene = scene});
    ship->damageAreas.push_back({{ship->hull}});
    for (const int side : {0, 1}) objectSetPolygonArea(wall, side, 1);
    ship->hull->flags.set(ResourceFlag::ImmunePhoton);
    ship->radius = 10;
    setFrameTime(100);
    spaceUpdateShipTerrain(ship);
    EXPECT_EQ(ship->hull->efficiency, 1);
    ship->object->localVelocity = {0, 0, 10};
    ship->speed = 10;
    spaceUpdateShipTerrain(ship);
    EXPECT_NEAR(ship->hull->efficiency, 0.9, 1e-4);
}
