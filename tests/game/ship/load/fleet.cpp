// The small world's own ships, in the real game.
#include "engine3d/scene.h"
#include "game/core/gamestate.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/radarimage.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/repair.h"
#include "game/ship/systems/resource.h"
#include "game/sound/sfx.h"
#include "tests/support/pixels.h"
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

// The classes that fly or fight, each loaded far from the others.
void forEachClass(const std::function<void(Ship*)>& check) {
    inMission([&] {
        float z = 0;
        for (const char* const name :
             {"vcru", "acru", "ncru", "dcru", "ccru", "mcru", "test", "vfig", "cfre", "vbas"}) {
            SCOPED_TRACE(name);
            Ship* const ship = loadShipSystems(name, false, 0, 0, z += 1e5f);
            ASSERT_NE(ship, nullptr);
            check(ship);
        }
    });
}

void expectPowered(const ResourceList& systems) {
    for (const auto& system : systems) {
        EXPECT_EQ(system->has(ResourceFlag::online), system->has(ResourceFlag::switchedOn))
            << system->name;
        EXPECT_NEAR(system->receivedPower, resourceGetWantedPower(system.get()), 0.01)
            << system->name;
        expectPowered(system->children);
    }
}

std::vector<const Ship*> cruisers() {
    std::vector<const Ship*> found;
    for (const Ship& ship : ships())
        if (ship.fileName.ends_with("cru")) found.push_back(&ship);
    EXPECT_EQ(found.size(), 6u);
    return found;
}

// Pixels of which one colour stands out from the dust of the sky.
int visiblePixels(const Picture32& picture, const ScreenBox& box) {
    constexpr int dust = 48;
    return countPixels(picture, {box.left, box.top, box.right - box.left, box.bottom - box.top},
                       [](Tint seen) { return seen.brightest() > dust; });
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
            EXPECT_TRUE(ship->crew || ship->flags2.has(ShipState2::unboardable));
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

TEST(Fleet, EachBankHasAMountThatPointsItsWay) {
    forEachClass([](Ship* ship) {
        constexpr Vector arcs[] = {{0, 0, 1}, {0, 0, -1}, {-1, 0, 0}, {1, 0, 0}};
        for (const WeaponGroup& group : ship->weaponGroups) {
            const Resource* const system = shipFindResource(ship, group.name);
            EXPECT_EQ(group.mounts.size(), system ? system->children.size() : 0) << group.name;
            for (const WeaponMount& mount : group.mounts) {
                ASSERT_NE(mount.system, nullptr) << mount.name;
                const auto arc = std::ranges::find(group.arcSystems, mount.system->parent);
                ASSERT_NE(arc, group.arcSystems.end()) << mount.name;
                EXPECT_NEAR(vectorDot(mount.direction, arcs[arc - group.arcSystems.begin()]), 1,
                            1e-4)
                    << mount.name;
            }
        }
    });
}

TEST(Fleet, EachPartCanBeHitAndThrowsDebris) {
    forEachClass([](Ship* ship) {
        EXPECT_EQ(ship->damageAreaNodes.size(), ship->shields ? 6u : 0u);
        for (const Resource* const part : ship->damageAreaNodes) {
            EXPECT_FALSE(part->paintObjects.empty()) << part->name;
            EXPECT_TRUE(part->debrisEmitter) << part->name;
        }
        for (const char* const name : {"Hull", "Phasers", "Photons", "Impulse", "Warp",
                                       "Tractor Beam", "Sensors", "Cloak"}) {
            const Resource* const subtarget = shipFindResource(ship, name);
            EXPECT_TRUE(!subtarget || !subtarget->paintObjects.empty()) << name;
        }
    });
}

// The displays show the first, but the ship sees by the second.
TEST(Fleet, SensorsAndScannersAreAlwaysInTheSameState) {
    forEachClass([](Ship* ship) {
        if (!ship->sensors) return;
        float before = 1;
        const auto expectSame = [&](bool worse) {
            EXPECT_NEAR(ship->scanners->efficiency, ship->sensors->efficiency, 1e-5);
            EXPECT_EQ(ship->sensors->efficiency < before, worse);
            before = ship->sensors->efficiency;
        };
        for (Resource* const hit : {ship->sensors, ship->scanners}) {
            resourceDamage(hit, DamageKind::ordinary, 150);
            expectSame(true);
        }
        ship->sensors->repairPriority = 1;
        resourceRepairSubtree(ship->sensors, 2, 10, 1);
        expectSame(false);
    });
}

TEST(Fleet, TheGeneratorsCanFeedEveryPowerMacro) {
    forEachClass([](Ship* ship) {
        for (int macro = 0; macro < 8; macro++) {
            SCOPED_TRACE(loadPowerMacroName(ship, macro));
            applyPowerMacro(ship, macro);
            // A bank switches its mount on when it comes on itself.
            shipAllocatePower(ship);
            shipAllocatePower(ship);
            expectPowered(ship->resources);
        }
    });
}

// Also after an order that puts the drive before everything.
TEST(Fleet, WithLittlePowerAWarshipKeepsItsBowShieldAndAllThatItsCrewNeeds) {
    constexpr int peace = 7;
    forEachClass([](Ship* ship) {
        if (!ship->warp || !ship->weaponSystems[0]) return;
        for (Resource* const generator : {ship->warp, ship->impulse, ship->auxiliary})
            generator->efficiency = 0.3f;
        for (int macro = 0; macro < peace; macro++) {
            applyPowerMacro(ship, macro);
            for (Resource* const first : {static_cast<Resource*>(nullptr), ship->impulse}) {
                shipSetPriorityResource(ship, first);
                shipAllocatePower(ship);
                shipAllocatePower(ship);
                for (const Resource* const system :
                     {ship->ShieldFore, ship->impulse, ship->scanners, ship->lifeSupport,
                      ship->damageControl, ship->medical, ship->security})
                    EXPECT_TRUE(resourceIsOnline(system))
                        << system->name << " with " << loadPowerMacroName(ship, macro);
            }
        }
    });
}

TEST(Fleet, CruisersAreSeenFromTheirShadowSideAndGrowCoarserWithDistance) {
    struct View {
        double second;
        size_t detailLevel;
        int leastPixels;
    };
    Stage stage("fleet");
    stage.endAt(24.5);
    for (const View view : {View{20.3, 0, 1300}, View{22.3, 1, 150}, View{24.3, 2, 20}}) {
        stage.shoot(view.second, [view](const Picture32& picture) {
            for (const Ship* const ship : cruisers()) {
                SCOPED_TRACE(ship->fileName + " at " + std::to_string(view.second));
                EXPECT_EQ(ship->scene, ship->scenes.at(view.detailLevel).scene);
                EXPECT_GE(visiblePixels(picture, ship->screenBox), view.leastPixels);
            }
        });
    }
    EXPECT_EQ(stage.run().failure, "");
}
