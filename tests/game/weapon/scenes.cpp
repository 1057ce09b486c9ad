// The arms of the small world's ships, in the real game.
#include "base/random.h"
#include "engine3d/light.h"
#include "game/ai/gunnery/trigger.h"
#include "game/hud/spoken.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/objects.h"
#include "tests/support/pixels.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace {

// The player only looks on.
Stage::Source onlooker(int seconds) {
    return {
        "include \"shared/space.script\"\nopenSpace()\n"
        "board(loadshipat(\"Varkesh Cruiser\", 0, 1500, -6000))\nwait " +
        std::to_string(seconds * 1000) + "\nfinish()"};
}

int countInMiddle(const Picture32& picture, auto test) {
    return countPixels(picture, {200, 120, 240, 200}, test);
}

TEST(FiringRange, EachSpendsItsChargeAndDrainsOnlyTheFacingThatItMeets) {
    struct Row {
        const char* ship;
        int group;
        float damage;
        int roundsLeft;
        Ship *gun = nullptr, *target = nullptr;
        float deflected = 0;
    };
    Row rows[] = {{"vcru", 0, 64, unlimitedAmmunition},  {"vcru", 1, 250, 59},
                  {"acru", 0, 120, unlimitedAmmunition}, {"acru", 1, 200, 59},
                  {"ncru", 0, 64, unlimitedAmmunition},  {"dcru", 1, 250, 59},
                  {"vfig", 0, 15, unlimitedAmmunition}};
    Stage stage(onlooker(2));
    stage.at(0.1, [&] {
        for (float x = 0; Row & row : rows) {
            row.gun = loadShipSystems(row.ship, false, x += 3000, 0, 0);
            row.target = loadShipSystems("dcru", false, x, 0, 3000);
            shipSetTargetObject(row.gun, row.target);
        }
    });
    stage.at(0.4, [&] {
        for (Row& row : rows) {
            row.deflected = resourceGetChargedOutput(row.target->ShieldAft);
            shipFireWeaponsAtTarget(row.gun, shootGroup(row.group) | Shoot::fore);
        }
    });
    stage.at(1.5, [&] {
        for (const Row& row : rows) {
            SCOPED_TRACE(std::string(row.ship) + ", group " + std::to_string(row.group));
            const WeaponGroup& group = row.gun->weaponGroups[static_cast<size_t>(row.group)];
            EXPECT_EQ(group.ammunition, row.roundsLeft);
            for (const WeaponMount& mount : group.mounts)
                EXPECT_EQ(resourceIsCharged(mount.system), mount.direction.z < 0.9f);
            for (const Resource* facing : shipShieldFacings(row.target)) {
                const bool met = facing == row.target->ShieldAft;
                // It has been recharging for a second since.
                EXPECT_NEAR(resourceGetMaxCharge(facing) - facing->charge,
                            met ? row.damage * (1 - row.deflected) : 0, 3)
                    << facing->name;
            }
            EXPECT_EQ(row.target->hull->efficiency, 1);
        }
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FiringRange, HitsAreSeen) {
    Stage stage("range");
    int grey = 0, glow = 0, whiteCore = 0;
    stage.shoot(1.2, [&](const Picture32& picture) {
        glow = countInMiddle(picture, [](Tint seen) { return seen.red > seen.green + 40; });
        grey = countInMiddle(picture, [](Tint seen) {
            const auto [r, g, b] = seen;
            return r > 150 && r < 230 && std::abs(r - g) < 5 && std::abs(r - b) < 5;
        });
    });
    // The bolt to port meets a bare hull.
    size_t sparksBefore = 0, mostSparks = 0;
    int soundsBefore = 0;
    bool watching = false, hullLit = false, hitHeard = false;
    stage.at(2.9, [&] { watching = true; });
    stage.at(3.4, [&] { watching = false; });
    stage.everyFrame([&] {
        const int sounds = sfxPlayingCount(), earlier = std::exchange(soundsBefore, sounds);
        if (!watching) return;
        const size_t sparks = pointmgrCount(), before = std::exchange(sparksBefore, sparks);
        hitHeard |= sparks > before + 20 && sounds > earlier;
        if (before > 0 || hullLit)
            mostSparks = std::max(mostSparks, sparks - std::min(sparks, before));
        const Vector hull = shipTargetShip(shipGetPlayer())->object->position;
        for (const Light* light : lightActive())
            hullLit |= light->range < 5000 && vectorDistance(light->position, hull) < light->range;
    });
    const auto isWhite = [](Tint seen) { return seen.red + seen.green + seen.blue > 700; };
    stage.shoot(4.25,
                [&](const Picture32& before) { whiteCore -= countInMiddle(before, isWhite); });
    stage.shoot(4.45,
                [&](const Picture32& during) { whiteCore += countInMiddle(during, isWhite); });
    stage.endAt(4.6);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_LT(grey, 1000) << "the shield hides its ship";
    EXPECT_GT(glow, 1500) << "of the shield that was hit";
    EXPECT_TRUE(hullLit);
    EXPECT_GE(mostSparks, 20u);
    EXPECT_TRUE(hitHeard);
    EXPECT_GT(whiteCore, 80) << "of the beam";
}

TEST(FiringRange, WhoHoldsTheKeyBeyondTheBeamsReachIsToldOnce) {
    Stage::Source source = onlooker(2);
    source.cues = "1 key V 0.7\n";
    Stage stage(source);
    stage.at(0.5, [] {
        Ship* const far = loadShipSystems("dcru", false, 0, 1500, 6000);
        shipSetTargetObject(shipGetPlayer(), far);
        shipLockTarget(shipGetPlayer());
    });
    std::vector<std::string> said;
    stage.at(1.9, [&said] { said = hudListVoiceQueue(); });
    EXPECT_EQ(stage.run().failure, "");
    const auto isIt = [](const std::string& line) {
        return line.find("too far away") != line.npos;
    };
    EXPECT_EQ(std::ranges::count_if(said, isIt), 1);
}

TEST(FiringRange, ABlastHidesTheShipThatBurstsInIt) {
    Stage stage(onlooker(3));
    Ref<Ship> victim;
    stage.at(0.1, [&] {
        victim = loadShipSystems("dcru", false, 0, 1500, -3500);
        shipStartExplosion(victim.get());
    });
    stage.at(2, [] { shipDie(loadShipSystems("dcru", false, 0, 1500, -3500), 1); });
    stage.at(2.1, [] { EXPECT_TRUE(objmgrFindNextOfType(nullptr, ObjectType::debris)); });
    int hull = -1;
    stage.shoot(1.7, [&](const Picture32& picture) {
        EXPECT_TRUE(victim);
        hull = countPixels(picture, {290, 256, 50, 14}, [](Tint seen) { return seen.green < 150; });
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(hull, 0);
}

TEST(FiringRange, TheFieldPaysForTheTorpedoAndTheCageStopsBothShips) {
    Stage stage("devices");
    SfxTarget beam;
    const auto hums = [&beam] {
        return sfxIsPlayingAt(beam, shipGetPlayer()->tractorWeaponSounds[1]);
    };
    stage.at(5.5, [] {
        const GddsField* field = shipGetGdds(shipGetPlayer());
        ASSERT_TRUE(field);
        EXPECT_NEAR(field->strength, 600 - 250, 1);
    });
    stage.at(9, [&] {
        Ship* player = shipGetPlayer();
        EXPECT_TRUE(shipTargetShip(player)->flags2.has(ShipState2::caged));
        beam = mountSoundTarget(shipGetTractorLink(player)->mount, true);
        EXPECT_TRUE(hums());
        shipFireWeaponsAtTarget(player, {Shoot::secondary, Shoot::fore});
        EXPECT_EQ(player->weaponGroups[1].ammunition, player->weaponGroups[1].maxAmmunition);
    });
    int web = 0;
    stage.shoot(10.8, [&web](const Picture32& picture) {
        web = countPixels(picture, {40, 10, 90, 90}, [](Tint seen) {
            return seen.green > 120 && seen.green > seen.blue + 30;
        });
    });
    stage.at(10.85, [&hums] { EXPECT_FALSE(hums()); });
    stage.endAt(10.9);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_GT(web, 600) << "round the ship that is caged";
}

// Each fires all that it has at the next, and is replaced when its turn comes.
TEST(FiringRange, ShipsMayBeDeletedWithAllTheirArmsUnderWay) {
    constexpr const char* classes[] = {"vcru", "acru", "ncru", "dcru", "ccru", "mcru", "test"};
    std::array<Ref<Ship>, std::size(classes)> line;
    DecorRandom random;
    int shots = 0, beams = 0, links = 0;
    Stage stage(onlooker(8));
    for (double second = 0.1; second < 7; second += 0.05 + random.below(0.3f))
        stage.at(second, [&] {
            if (Ship* ship = line[random.next() % line.size()].get()) {
                shotForEach([&](const Shot& shot) { shots += shot.owner == ship; });
                phaserForEach([&](const PhaserBeam& beam) { beams += beam.owner == ship; });
                links += shipGetTractorLink(ship) || shipGetTractorHolder(ship);
                shipDelete(ship);
            }
            for (size_t i = 0; i < line.size(); ++i) {
                const float x = 2000 * static_cast<float>(i) - 6000;
                if (!line[i]) line[i] = loadShipSystems(classes[i], false, x / 3, x / 3, x * 1.5f);
            }
            for (size_t i = 0; i < line.size(); ++i) {
                shipSetTargetObject(line[i].get(), line[(i + 1) % line.size()].get());
                shipFireWeaponsAtTarget(line[i].get(),
                                        shootAllGroups.without(Shoot::heavy2) | shootAllArcs);
            }
        });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_GT(shots, 0);
    EXPECT_GT(beams, 0);
    EXPECT_GT(links, 0);
}

}  // namespace
