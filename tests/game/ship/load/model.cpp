#include "game/ship/load/model.h"

#include "engine3d/scene.h"
#include "game/core/frametime.h"
#include "game/ship/load/damageareas.h"
#include "game/ship/load/debris.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/power.h"
#include "game/world/objects.h"
#include "tests/game/ship/load/yard.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ShipModels : public Yard {
protected:
    static Object3D* hullOf(const Ship* ship, size_t level = 0) {
        return ship->scenes[level].scene->objects[0];
    }
    static Bytes shieldTables(int points) {
        ByteWriter file;
        file.u16be(static_cast<uint16_t>(points));
        file.zeros(static_cast<size_t>(points) * 8);
        return file.data;
    }
    Ship* buildShielded(const std::string& more = "") {
        folder.put(
            "ships/bird/shield.lwb",
            make::packModel(modelOf({{"ShieldFore", {0, 0, 200}}, {"ShieldAft", {0, 0, -200}}})));
        folder.put("ships/bird/shield.sld", shieldTables(6));
        return build(node("Shields", "on") + node("ShieldFore(Shields)") +
                     node("ShieldAft(Shields)") + more);
    }
};

}  // namespace

TEST_F(ShipModels, EveryShipHasItsOwnScale) {
    const std::string weapons = node("Fwd Guns") + node("Gun(Fwd Guns)");
    Ship* const first = build("Scale: 2\n" + weapons, {{"PrimaryStart Gun", {0, 0, 100}},
                                                       {"PrimaryDir gun", {0, 10, 100}}});
    Ship* const second = load();
    EXPECT_NEAR(first->radius, 201, 0.5);
    EXPECT_EQ(second->radius, first->radius);
    EXPECT_TRUE(hullOf(second)->points.sharedWith(hullOf(first)->points));

    shipSetScale(second, 6);
    EXPECT_NEAR(second->radius, 3 * first->radius, 0.01);
    EXPECT_EQ(second->weaponGroups[0].mounts[0].position.z, 600);
    EXPECT_EQ(hullOf(first)->points[0].z, 200);
    EXPECT_EQ(load()->radius, first->radius);
}

TEST_F(ShipModels, AShipToLookAtDoesNotSpoilTheRealOne) {
    putClass("bird", "Range: high: 0\nScale: 2\nAnimation: red: bird_def.lws\n");
    putModel("bird", {{"hull", {0, 0, 100}}}, "high/");
    EXPECT_NEAR(shipCreateFromModel("bird", 0, 0, 0)->radius, 100, 0.1);
    const Ship* const real = load();
    EXPECT_NEAR(real->radius, 200, 0.1);
    EXPECT_EQ(real->scene->animations.size(), 2u);
    EXPECT_EQ(shipCreateFromModel("dodo", 0, 0, 0), nullptr);
}

TEST_F(ShipModels, SequencesOfOneFileGoOnFromEachOther) {
    Ship* const ship = build("Animation: idle: bird_def\nAnimation: back: -bird_def.lws\n");
    ship->scene->current()->currentFrame = 4;
    shipSetAnimation(ship, "IDLE");
    EXPECT_EQ(ship->scene->currentAnimation, 0);
    EXPECT_EQ(ship->scene->current()->currentFrame, 4);
    shipSetAnimation(ship, "back");
    shipSetAnimation(ship, "unknown");
    EXPECT_EQ(ship->sequences[1].file, "bird_def.scs");
    EXPECT_EQ(ship->scene->current()->currentFrame, ship->scene->current()->frameCount - 1);

    Ship* const ring = shipCreate();
    ring->sequences = {{"a", "-b"}, {"b", "a"}, {"c", "+file"}};
    EXPECT_EQ(shipResolveSequenceFile(ring, "low/", "c"), "low/file");
    EXPECT_THAT(shipResolveSequenceFile(ring, "", "a"), testing::AnyOf("a", "b"));
}

TEST_F(ShipModels, MarksMakeMountsBaysAndEmitters) {
    const Ship* const ship = build(node("Port Guns") + node("Gun(Port Guns)") + node("Wing"),
                                   {{"Heavy2Start Lost"},
                                    {"Heavy2Start Gun", {1, 2, 3}},
                                    {"Heavy2Dir Gun", {-4, 2, 3}},
                                    {"FighterStart_2", {5, 0, 0}},
                                    {"FighterStart_0"},
                                    {"TractorStart", {0, 7, 0}},
                                    {"camera", {0, 0, 9}},
                                    {"000_Wing_BROKEN!DebrisStart_24_90_4L_3s_0", {1, 0, 0}},
                                    {"000_Wing_BROKEN!DebrisDir", {3, 0, 0}},
                                    {"DebrisDir", {9, 9, 9}}});
    const WeaponGroup& group = ship->weaponGroups[3];
    ASSERT_EQ(group.mounts.size(), 2u);
    EXPECT_EQ(group.mounts[0].system, nullptr);
    EXPECT_EQ(group.mounts[1].direction, (Vector{-1, 0, 0}));
    EXPECT_EQ(group.mounts[1].system->mount, &group.mounts[1]);
    EXPECT_THAT(group.arcSystems, ElementsAre(nullptr, nullptr, ship->resources[0].get(), nullptr));
    EXPECT_TRUE(group.mounts[1].system->has(ResourceFlag2::difficultyScaled));
    ASSERT_EQ(ship->fighterBays.size(), 2u);
    EXPECT_EQ(ship->fighterBays[1].start.x, 5);
    EXPECT_EQ(ship->tractorStart.y, 7);
    EXPECT_EQ(ship->eyePoint.z, 9);
    EXPECT_EQ(faults.size(), 2u);

    const auto emitter = shipFindResource(ship, "Wing")->debrisEmitter;
    ASSERT_TRUE(emitter);
    EXPECT_EQ(emitter->direction, (Vector{2, 0, 0}));
    EXPECT_EQ(emitter->speed, 12);
    EXPECT_THAT(emitter->counts,
                ElementsAre(ElementsAre(4, 4, 5), ElementsAre(0, 0, 3), ElementsAre(0, 0, 0)));
}

TEST_F(ShipModels, ACoarseLevelShowsTheWoundsOfTheFinest) {
    putModel(
        "bird",
        {{"000_Tail_FIXED"}, {"000_Wing_FIXED!w"}, {"000_Wing_BROKEN!w"}, {"000_Tail_BROKEN!w"}},
        "high/");
    putModel("bird", {{"000_Wing_FIXED!w", {4, 0, 0}}}, "low/");
    build("Range: low: 500\nRange: high: 0\n");
    Object3D* const coarse = hullOf(load(), 1);
    ASSERT_EQ(coarse->polygons.size(), 2);
    EXPECT_EQ(coarse->point(coarse->polygons[1], 0).x, 4);
    EXPECT_TRUE(objectIsPolygonHidden(coarse, 1));
    objectUpdateLights(coarse, "Wing");
    EXPECT_TRUE(objectIsPolygonHidden(coarse, 0));
    EXPECT_FALSE(objectIsPolygonHidden(coarse, 1));
}

TEST_F(ShipModels, HitsReachTheSystemsOfTheirArea) {
    folder.put("ships/bird/bird.dmg",
               "2\r\nResources: Warp, Lost,  Cloak\r\nSystems:\r\nResources: \nSystems:\n"
               "2\n7 1\n1\n0 3\n1\n9\n0\n");
    Ship* const ship = build(node("Warp") + node("Cloak") +
                                 "ResourceHitPoints: Warp: 100\nResourceHitPoints: Cloak: 100\n"
                                 "ImmunePhaser: Cloak\n",
                             {{"a", {0, 0, 5}}, {"b"}, {"c"}});
    EXPECT_EQ(faults.size(), 3u);
    for (const int area : {-1, 0, 2, 3}) EXPECT_FALSE(shipHasDamageArea(ship, area));
    ASSERT_EQ(ship->warp->paintObjects.size(), 1u);
    EXPECT_EQ(ship->warp->paintObjects[0].centre.z, 5);
    EXPECT_NEAR(ship->warp->paintObjects[0].cone, 1, 1e-6);

    static int told;
    told = 0;
    shipAddDamageCallback([](Ship*, DamageKind, float, Ship*) { ++told; });
    const AreaHit beam{10, nullptr, DamageKind::internal, DamageKind::internal};
    shipDamageAtPolygon(ship, hullOf(ship), 1, beam, {});
    EXPECT_EQ(ship->warp->efficiency, 1);
    shipDamageAtPolygon(ship, hullOf(ship), 0, beam, {});
    EXPECT_LT(ship->warp->efficiency, 1);
    EXPECT_EQ(ship->cloak->efficiency, 1);
    shipDamageAtPolygon(ship, hullOf(ship), 0,
                        {10, nullptr, DamageKind::impact, DamageKind::impact}, {});
    EXPECT_LT(ship->cloak->efficiency, 1);
    EXPECT_EQ(told, 3);

    ship->flags2.set(ShipState2::hulk);
    shipDamageAreaHit(ship, 1, beam);
    EXPECT_EQ(ship->HitPoints, 550);
    EXPECT_EQ(told, 3);

    ASSERT_TRUE(shipSaveDamageAreas(ship, std::span(ship->damageAreas).first(1)));
    EXPECT_EQ(folder.written("ships/bird/bird.dmg"),
              "1\nResources: Warp, Cloak\nSystems: \n1\n0 3\n1\n0\n0\n");
}

TEST_F(ShipModels, AShieldGlowsWhereItIsHitAndFades) {
    Ship* const ship = buildShielded();
    ShieldMesh* const mesh = ship->shield.get();
    ASSERT_NE(mesh, nullptr);
    EXPECT_EQ(shipShieldFacingAt(ship, 1), ship->ShieldAft);
    for (const int polygon : {0, 0, -1, 2}) shieldShowHit(ship, mesh, polygon, -1, 1);
    EXPECT_EQ(mesh->hits.size(), 1u);

    mainRestoreFrame({.step = 100, .stepSeconds = 0.1f});
    shieldUpdateHits(mesh);
    EXPECT_NEAR(mesh->object->pointWeights[0], 0.0875, 1e-6);
    EXPECT_EQ(mesh->object->pointWeights[3], 0);
    for (int frame = 0; frame < 60; ++frame) shieldUpdateHits(mesh);
    EXPECT_THAT(mesh->hits, IsEmpty());

    folder.put("ships/bird/shield.sld", shieldTables(5));
    EXPECT_EQ(load()->shield, nullptr);
}

TEST_F(ShipModels, ShieldsSwitchTheirFacings) {
    Ship* const ship = buildShielded(
        "Generator: Core: 100\nActivateTime: ShieldAft: 2000\n"
        "ResourceOutputFunctionParams: Shields: CHILDRENONLY: 10: 1: 20: 1: 1: 1: 1: 1\n");
    const auto pass = [&](uint64_t ms) {
        clock.advance(ms);
        eventRunDue();
        shipAllocatePower(ship);
        shipAllocatePower(ship);
        return std::pair(resourceIsOnline(ship->ShieldFore), resourceIsOnline(ship->ShieldAft));
    };
    eventInit();
    EXPECT_EQ(pass(10), std::pair(true, false));
    EXPECT_EQ(pass(2100), std::pair(true, true));
    ship->generators[0]->ratedOutput = 0;
    EXPECT_EQ(pass(10), std::pair(false, false));
    ship->generators[0]->ratedOutput = 100;
    EXPECT_EQ(pass(10), std::pair(true, false));
    EXPECT_EQ(pass(2100), std::pair(true, true));
    resourceDeactivate(ship->shields);
    EXPECT_EQ(pass(2100), std::pair(false, false));
}

TEST_F(ShipModels, DebrisFliesAlongItsEmitter) {
    folder.put("junkbox/tin/rock/small/a.lwo", make::packModel(modelOf({{"rock"}})));
    objmgrInit();
    Ship* const ship = build("DebrisFolder: tin\n");
    ship->object->localVelocity = {0, 50, 0};
    debrisPickPolygons({0, 0, 30}, {2, 0, 0}, nullptr, ship->object);
    for (const auto& [debrisClass, amount] : {std::pair(5, 0.4f), {4, 9}, {9, 9}, {5, 2.6f}})
        debrisSpawn(debrisClass, amount, 0, 0, 10, ship);
    int count = 0;
    for (const WorldObject* piece = nullptr; (piece = objmgrNext(piece)); ++count) {
        EXPECT_NEAR(vectorDistance(piece->object->position, {0, 0, 30}), 0, 1e-3);
        EXPECT_NEAR(vectorDistance(piece->object->velocity, {20, 50, 0}), 0, 1e-3);
        EXPECT_TRUE(piece->lifetime >= 2000 && piece->lifetime < 11000);
    }
    EXPECT_EQ(count, 3);
    objmgrClear();
    debrisFreeAll();
}
