// The small world's ships in the real game: what they launch, and what is seen of them.
#include "game/core/teams.h"
#include "game/ship/flight/collide.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/probes.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/death.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/ship.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/messages.h"
#include "game/sound/sfx.h"
#include "game/sound/voiceclip.h"
#include "game/weapon/effects/pointmgr.h"
#include "tests/support/named.h"
#include "tests/support/pixels.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

// The player's cruiser, and another one ahead of it.
Stage::Source twoCruisers(int seconds) {
    return {
        "include \"shared/space.script\"\n"
        "openSpace()\n"
        "board(loadshipat(\"Varkesh Cruiser\", 0, 0, 0))\n"
        "shipname(loadshipat(\"Varkesh Cruiser\", 100, -300, 3000), \"Other\")\n"
        "wait " +
        std::to_string(seconds * 1000) + "\nfinish()"};
}

Ship* other() { return named("Other"); }

// In the middle of the view, where no display lies over it.
constexpr PictureArea middle{200, 120, 240, 240};

int countChanges(const Picture32& before, Picture32 now) {
    for (size_t i = 0; i < now.pixels.size(); ++i)
        now.pixels[i] = uint32_t(std::abs(int(now.pixels[i] & 255) - int(before.pixels[i] & 255)));
    return countPixels(now, middle, [](Tint change) { return change.blue > 16; });
}

int fieryPixels(const Picture32& picture) {
    return countPixels(picture, middle,
                       [](Tint seen) { return seen.red > 160 && seen.red > seen.blue + 40; });
}

TEST(InSpace, AShipLaunchesFiveProbesWhereItIs) {
    Stage stage(twoCruisers(1));
    stage.at(0.5, [] {
        Ship* const ship = other();
        ship->ProbeCount = 9;
        ship->location.system = {3, 2, 1};
        for (int i = 0; i < 6; ++i) shipLaunchProbe(ship, 300);
        EXPECT_EQ(ship->ProbeCount, 4);
        const Ship* const probe = shipGetNextProbe(ship, nullptr);
        ASSERT_TRUE(probe);
        EXPECT_EQ(probe->parentShip, ship);
        EXPECT_EQ(probe->location, ship->location);
        EXPECT_EQ(probe->team, teamGetNeutral());
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, AnEjectedCoreTakesTheBlastAwayAndGoesOff) {
    Stage stage(twoCruisers(2));
    Ref<Ship> core;
    stage.at(0.5, [&] {
        Ship* const ship = other();
        ship->explosionEnergy = 20;
        shipEjectWarpCore(ship, 1);
        core = shipGetPrev(nullptr);
        EXPECT_EQ(core->parentShip, ship);
        EXPECT_GT(core->explosionEnergy, 20);
        EXPECT_EQ(ship->explosionEnergy, 0);
        EXPECT_TRUE(ship->warp->has(ResourceFlag::destroyed));
    });
    stage.at(1.4, [&] {
        ASSERT_TRUE(core);
        EXPECT_NE(core->object->orientation.column(2), other()->object->orientation.column(2));
    });
    stage.at(1.6, [&] {
        EXPECT_FALSE(core);
        EXPECT_GT(effectsCount(), 0u);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, AProbeLeavesAlongTheShipsCourseWithoutHarmingIt) {
    Stage stage(twoCruisers(3));
    stage.at(0.5, [] { shipRequestProbeLaunch(other()); });
    stage.at(2.9, [] {
        EXPECT_EQ(other()->ProbeCount, 4);
        const Ship* const probe = shipGetNextProbe(other(), nullptr);
        ASSERT_TRUE(probe);
        EXPECT_GT(probe->object->position.z, 3500);
        EXPECT_NEAR(probe->object->position.x, 100, 50);
        EXPECT_EQ(other()->hull->efficiency, 1);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, ACloakedEnemyOnlyRipplesWhatLiesBehindIt) {
    Stage stage("cloak");
    Picture32 before;
    const auto keep = [&](const Picture32& picture) { before = picture; };
    const auto hullPixels = [](const Picture32& picture) {
        const auto isViolet = [](Tint seen) {
            return seen.blue > seen.green + 20 && seen.red > seen.green + 10;
        };
        return countPixels(picture, {240, 260, 200, 60}, isViolet);
    };
    stage.shoot(0.4, [&](const Picture32& now) { EXPECT_GT(hullPixels(now), 1000); });
    stage.shoot(5.3, [&](const Picture32& now) {
        EXPECT_LT(hullPixels(now), 100);
        keep(now);
    });
    stage.shoot(5.8, [&](const Picture32& now) { EXPECT_GT(countChanges(before, now), 500); });
    stage.shoot(9, keep);
    stage.shoot(9.4, [&](const Picture32& now) { EXPECT_LT(countChanges(before, now), 100); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, AHitThatBreaksThroughAShieldFlaresOnTheHull) {
    Stage stage(twoCruisers(1));
    stage.at(0.5, [] {
        ShieldHit hit;
        hit.amount = 800;
        hit.point = other()->object->position - Vector{0, 0, 1000};
        hit.direction = {0, 0, 1};
        shieldTakeHit(other()->ShieldAft, hit);
        EXPECT_LT(other()->hull->efficiency, 1);
    });
    stage.shoot(0.7, [](const Picture32& now) { EXPECT_GT(fieryPixels(now), 20); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, ThePlayerCollidesWithTheOtherShipsHullAndNotItsSphere) {
    Stage stage(twoCruisers(1));
    stage.at(0.5, [] {
        const CollisionBody large{other(), other()->object->position, 400, {}};
        const auto touchesAt = [&](const Vector& offset) {
            return shipsTouch({shipGetPlayer(), large.position + offset, 100, BodyFlag::player},
                              large);
        };
        EXPECT_FALSE(touchesAt({0, -400, 0}));
        EXPECT_TRUE(touchesAt({0, 0, 400}));
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, TheCollisionAlarmSoundsForFiveSecondsOfEachWarning) {
    Stage stage(twoCruisers(8));
    bool closing = true;
    stage.everyFrame([&] {
        if (!other()) return;
        shipPlaceAt(other(), 0, 0, 3000);
        other()->object->localVelocity = {0, 0, closing ? -1000.f : 0};
    });
    const auto sounds = [] {
        return soundIsPlaying(shipPlayerSound(PlayerSound::collisionAlarm).sound.get());
    };
    stage.at(4.8, [&] { EXPECT_TRUE(sounds()); });
    stage.at(6.5, [&] {
        EXPECT_FALSE(sounds());
        closing = false;
    });
    stage.at(7, [&] { closing = true; });
    stage.at(7.5, [&] { EXPECT_TRUE(sounds()); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, TheCrewReportsALostSystemAloudAndALostPartGivesOffSparks) {
    Stage stage(twoCruisers(1));
    stage.at(0.5, [] {
        shipSetMessage(shipGetPlayer(), "Probe", M_DEFAULT_DESTROYED, "Science", "", "crprobno");
        resourceDestroy(shipGetPlayer()->probe, true);
        resourceDestroy(other()->damageAreaNodes[0], false);
    });
    // Whoever has something less urgent to say has to wait.
    stage.at(0.8, [] { EXPECT_FALSE(voicePlay("", nullptr, 0, 0, 100000, [] {})); });
    stage.at(0.9, [] { EXPECT_GT(pointmgrCount(), 0u); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, ThePlayerSeesHisOwnShipBlowUpFromOutside) {
    Stage stage(twoCruisers(4));
    stage.at(0.5, [] { shipStartExplosion(shipGetPlayer()); });
    stage.shoot(2.3, [](const Picture32& picture) {
        EXPECT_EQ(shipGetPlayer(), shipGetCameraShip());
        EXPECT_GT(fieryPixels(picture), 500);
    });
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
