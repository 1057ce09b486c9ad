// The small world's own ships, in the real game.
#include "engine3d/scene.h"
#include "game/core/gamestate.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/sound/sfx.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

void inMission(const std::function<void()>& action) {
    Stage stage(Stage::Source{"include \"shared/verdict.script\"\nwait 300\nfinish()"});
    stage.at(0.1, [&] {
        mainBeginMission();
        action();
    });
    EXPECT_EQ(stage.run().failure, "");
}

std::vector<int> decalTextures(const Ship* ship) {
    std::vector<int> textures;
    for (const Object3D* const object : ship->scenes[0].scene->objects)
        for (const Surface& surface : object->surfaces)
            if (surface.name.starts_with("decal_"))
                textures.push_back(object->polygons[surface.polygonList[0]].textureId);
    return textures;
}

}  // namespace

TEST(Fleet, EveryClassLoadsWithoutAComplaint) {
    inMission([] {
        EXPECT_GE(shipClassGetCount(), 12);
        for (const ShipClass& one : shipClasses()) {
            SCOPED_TRACE(one.fileName);
            const Ship* const ship = loadShipSystems(one.fileName, true, 0, 0,
                                                     1e5f * (float)shipClassFindIndex(one.name));
            ASSERT_NE(ship, nullptr);
            EXPECT_GT(ship->radius, 0);
            if (!ship->shields) continue;
            EXPECT_TRUE(ship->shield);
            EXPECT_TRUE(ship->radar && ship->radar->base);
            EXPECT_FALSE(ship->damageAreas.empty());
        }
    });
}

TEST(Fleet, ANameIsPaintedOnItsOwnShipOnly) {
    inMission([] {
        Ship* const named = loadShipSystems("vcru", false, 0, 0, 0);
        const Ship* const other = loadShipSystems("vcru", false, 0, 0, 9000);
        const auto blank = decalTextures(other);
        ASSERT_FALSE(blank.empty());
        shipSetName(named, "ABC Due Notice");
        EXPECT_NE(decalTextures(named), blank);
        EXPECT_EQ(decalTextures(other), blank);
    });
}

TEST(Fleet, AShipGivesBackExactlyItsSounds) {
    inMission([] {
        Ship* const first = loadShipSystems("vcru", false, 0, 0, 0);
        Ship* const second = loadShipSystems("vcru", false, 0, 0, 9000);
        const int sound = sfxResolveId(first->weaponGroups[0].sound);
        shipDelete(first);
        sfxSetSetting(sfxSoundEnabled, 0);
        sfxSetSetting(sfxSoundEnabled, 1);
        EXPECT_FALSE(sfxInstances(sound).empty());
        shipSetName(second, "UNO, silent from now on");
        shipDelete(second);
        EXPECT_TRUE(sfxInstances(sound).empty());
    });
}
