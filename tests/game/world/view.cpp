#include "base/random.h"
#include "engine3d/camera.h"
#include "engine3d/viewstate.h"
#include "game/core/gamestate.h"
#include "game/core/teams.h"
#include "game/ship/show/effects.h"
#include "game/weapon/effects/phaser.h"
#include "game/world/atmosphere.h"
#include "game/world/belts.h"
#include "game/world/gascloud.h"
#include "game/world/nebula.h"
#include "game/world/spaceview.h"
#include "game/world/viewcamera.h"
#include "tests/game/world/space.h"

TEST_F(Space, TheCameraTakesItsPlaceByItsMode) {
    Ship* const ship = addShip("Ember");
    ship->radius = 100;
    ship->eyePoint = {0, 5, 50};
    ship->cameraDistance = 900;
    Camera camera;
    const auto expectView = [&](const Vector& from, const Vector& toward) {
        viewAttachCamera(&camera, ship);
        ASSERT_EQ(camera.object->parent, ship->object);
        EXPECT_EQ(camera.object->position, from);
        EXPECT_LT(vectorDistance(camera.object->orientation.column(2), toward), 1e-5);
    };
    viewSetDirection(ViewDirection::starboard);
    expectView(ship->eyePoint, {1, 0, 0});
    viewSetDirection(ViewDirection::dorsal);
    expectView(ship->eyePoint, {0, 1, 0});
    viewSetCameraMode(CameraMode::chase);
    expectView({0, 100, -500}, {0, 0, 1});
    viewSetCameraMode(CameraMode::external);
    expectView({900, 0, 0}, {-1, 0, 0});
    viewSetCameraMode(CameraMode::eye);
    expectView(ship->eyePoint, {0, 0, 1});

    ship->flags2.set(ShipState2::gunnery);
    ship->gunneryYaw.angle = 1.5707964f;
    ship->gunneryPitch.angle = -0.5f;
    expectView({}, {std::cos(0.5f), std::sin(0.5f), 0});
    viewAttachCamera(&camera, nullptr);
    EXPECT_EQ(ship->object->firstChild, nullptr);
}

TEST_F(Space, ACloudFogsWhatIsFarAndOnlyInsideItsShell) {
    spaceStoreLocation(home);
    gasCloudCreate("lump.lwo", {}, 100000, {}, home);
    puffsDraw();
    const auto clearness = [](float eye, float distance) {
        polyFrameView().position = {0, 0, eye};
        atmosphereDraw();
        atmosphereFogAt({distance, 0, eye});
        return atmosphereGetFogAlpha();
    };
    EXPECT_EQ(clearness(75000, 3000), 12);
    EXPECT_NEAR(clearness(75000, 1250), 134, 1);
    EXPECT_GE(clearness(75000, 100), 254);
    EXPECT_EQ(clearness(-75000, 3000), 255);
    EXPECT_EQ(clearness(101000, 3000), 255);
    spaceStoreLocation(away);
    puffsDraw();
    EXPECT_EQ(atmosphereGetObject(), nullptr);
}

TEST_F(Space, AnAtmosphereFogsByDepthAndGoesWithItsBody) {
    spaceStoreLocation(home);
    const ObjectTree planet(objectCreate());
    AtmosphereShape shape;
    shape.model = "lump.lwo";
    shape.radii = {1000, 1000, 1000};
    shape.thickness = 0.8f;
    shape.maxFog = 0.7f;
    shape.dustCount = 99999;
    atmosphereCreate(planet.get(), shape, home, 0);
    const auto fogAt = [](float x) {
        return atmosphereFogValue(polyFrameView().position = {x, 0, 0}, true);
    };
    EXPECT_EQ(fogAt(500), 153);
    EXPECT_NEAR(fogAt(0), 178, 1);
    EXPECT_EQ(fogAt(1001), 0);
    EXPECT_EQ(atmosphereFogValue({900, 0, 0}, false), 1);
    EXPECT_EQ(atmosphereValueAt({}), 10000);
    fogAt(500);
    for (const float x : {900, 1100})
        EXPECT_EQ(atmosphereFogValue({x, 0, 0}, false), 1) << "near, and 0 is the camera's own fog";
    atmosphereDraw();
    puffsDraw();
    EXPECT_TRUE(atmosphereIsFoggy()) << "the next picture has to begin with fog";
    atmosphereForgetBody(planet.get());
    EXPECT_EQ(atmosphereValueAt({}), 0);
}

TEST_F(Space, RocksKeepTheirPlacesAndHurtOnlyShipsOfTheirSystem) {
    putLump("rocks/a/r_90000.lwo", 5);
    spaceStoreLocation(home);
    const ObjectTree planet(objectCreate());
    BeltShape shape{10000, 12000, 500, 1, {"rocks"}, {3}, {0}};
    ASSERT_TRUE(beltCreateForBody(planet.get(), shape, home));
    shape.folders = {"nothing"};
    EXPECT_FALSE(beltCreateForBody(planet.get(), shape, home));

    Ship* const ship = build("Name: Bird\nMass: 1000\nCollisionDamageScale: 1000\n" + node("Hull"));
    ship->location = home;
    ship->rockWatchRadius = 50000;
    const auto rocks = [ship] {
        mainCountFrame();
        beltCollideAll();
        std::vector<Vector> places;
        for (const NearbyRock& rock : ship->nearbyRocks) places.push_back(rock.position);
        return places;
    };
    auto places = rocks();
    ASSERT_EQ(places.size(), 24u);
    for (const Vector& at : places) EXPECT_NEAR(std::hypot(at.x, at.z), 11000, 1001);
    randNext();
    EXPECT_EQ(rocks(), places);

    ship->object->position = places[5] - Vector{0, 0, 50};
    ship->object->velocity = ship->object->localVelocity = ship->velocity = {0, 0, 800};
    ship->location = away;
    const uint32_t seed = randGetSeed();
    rocks();
    EXPECT_EQ(randGetSeed(), seed);
    ship->location = home;
    rocks();
    EXPECT_NE(randGetSeed(), seed) << "the next hit has to roll anew";
    places.erase(places.begin() + 5);
    EXPECT_EQ(rocks(), places);
    clockAdvance(0.1);
    eventRunDue();
    EXPECT_LT(ship->hull->efficiency, 1);

    auto beam = std::make_unique<PhaserBeam>();
    beam->location = home;
    beam->start = beam->front = places[3];
    beam->damage = 1e6f;
    phaserLink(std::move(beam));
    rocks();
    places.erase(places.begin() + 3);
    EXPECT_EQ(rocks(), places);
    EXPECT_EQ(phaserNext(nullptr), nullptr);
    effectsFreeAll();
}

TEST_F(Space, RocksTellTheVelocityWithWhichTheyMove) {
    putLump("rocks/a/r_90000.lwo", 5);
    spaceStoreLocation(home);
    const ObjectTree planet(objectCreate());
    objectSetAngles(planet.get(), 0.5f, 0.3f, 0.2f);
    ASSERT_TRUE(
        beltCreateForBody(planet.get(), {10000, 12000, 500, 1, {"rocks"}, {3}, {-1}}, home));
    Ship* const ship = build("Name: Bird\n" + node("Hull"));
    ship->location = home;
    ship->rockWatchRadius = 50000;
    const auto rocks = [ship] {
        mainCountFrame();
        beltCollideAll();
        return ship->nearbyRocks;
    };
    const auto before = rocks();
    clockAdvance(1);
    const auto after = rocks();
    ASSERT_EQ(before.size(), 24u);
    ASSERT_EQ(after.size(), 24u);
    for (size_t i = 0; i < after.size(); ++i)
        EXPECT_LT(vectorDistance(after[i].position - before[i].position, after[i].velocity), 5);
}

TEST_F(Space, ANebulaOfSpheresDriftsOnceAndHarmsWhoIsInside) {
    folder.put("ball.geo", "# two\n2\nCube\nx 0 0 0 1\nSphere\nlump.lwo 0 0 0 100\n");
    EXPECT_EQ(nebulaParseFile("Collide ball.geo\nSparkle 1\n"), nullptr);
    ASSERT_TRUE(nebulaParseFile("Jamming 2\n"));
    ASSERT_TRUE(
        nebulaParseFile("Render ball.geo\ncollide ball.geo\nDamage 100\nCauses a b 1\n"
                        "Movement t 500 0 0 0\nEnd\nSparkle\n"));
    Ship* const ship = addCruiser("Ember", {500, 0, 0});
    nebulaAffectShipAll(ship, 1);
    EXPECT_EQ(ship->hull->efficiency, 1);
    nebulaUpdateAll(1);
    nebulaAffectShipAll(ship, 0.5f);
    EXPECT_NEAR(ship->hull->efficiency, 0.95, 1e-4);
    EXPECT_TRUE(ship->flags2.has(ShipState2::nebulaEffect));
    EXPECT_EQ(teamGetJamming(teamEnvironment), 2);
}

TEST(RangeClass, BoundsBelongToTheClassesAsTheSensorsExpect) {
    for (const auto& [distance, expected] :
         {std::pair(2999.0, 0), {3000, 1}, {12500, 1}, {12501, 2}, {50000, 3}, {50001, 4}})
        EXPECT_EQ(rangeClassFromDistanceSq(distance * distance), expected) << distance;
}
