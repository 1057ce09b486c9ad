#include "engine3d/camera.h"
#include "engine3d/object.h"
#include "game/core/clock.h"
#include "game/ship/life/player.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/shipsounds.h"
#include "game/ship/show/effects.h"
#include "game/ship/statusrules.h"
#include "game/weapon/fire.h"
#include "tests/support/soundtest.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

constexpr int shot = 72, engine = 94;

// The player's ship with the camera in it, in the middle of space, and what it hears.
class ShipSounds : public SoundTest {
protected:
    ShipSounds() {
        folder.put("sounds.dat",
                   "WEAPONS_DISRUPTOR_NORMAL:2:2:2:DETAIL_LOW:NO_ALTERNATE:NOMEMSTREAM:"
                   "100:10000:1:1:1:shot:100\n"
                   "WEAPONS_ENGINE_RUMBLE_VARKESH:1:1:1:DETAIL_LOW:NO_ALTERNATE:NOMEMSTREAM:"
                   "100:10000:1:1:1:shot:100\n"
                   "WEAPONS_ENGINE_RUMBLE_NOLVARI:1:1:1:DETAIL_HIGH:WEAPONS_ENGINE_RUMBLE_VARKESH:"
                   "NOMEMSTREAM:100:10000:1:1:1:shot:100\n"
                   "PLANETARY_RING_AMBIENT:1:1:1:DETAIL_LOW:NO_ALTERNATE:NOMEMSTREAM:"
                   "100:10000:1:1:1:ring:100\n");
        folder.put("sounds/shot.raw", tone(10000, 22050));
        std::vector<uint8_t> ring(4 * 22050);
        for (size_t i = 0; i < ring.size() / 4; ++i) {
            const auto value = static_cast<int16_t>(i % 100 < 50 ? 5000 : -5000);
            std::memcpy(&ring[4 * i], &value, 2);
            std::memcpy(&ring[4 * i + 2], &value, 2);
        }
        folder.put("sounds/stereo/ring.srw", ring);
        EXPECT_EQ(sfxLoadTables(), sfxDone);
        sfxSetSetting(sfxSoundVolume, soundFullVolume);
        sfxSetSetting(sfxVoiceVolume, soundFullVolume);
        constexpr unsigned placed = sound16Bit | soundPanControl;
        sfxPreloadId(shot, soundLoadedWhole | soundLoopForever, placed);
        sfxPreloadId(engine, soundLoadedWhole | soundLoopForever, placed);

        player = addShip(0, 0, 0);
        shipSwitchPlayer(player);
        camera = cameraAlloc();
        cameraAttach(camera.get(), player->object);
        cameraSetCurrent(camera.get());
    }
    ~ShipSounds() override {
        sfxUnloadTables();
        cameraSetCurrent(nullptr);
        shipsFreeAll();
    }

    static Ship* addShip(float x, float y, float z) {
        Ship* ship = loadShipSystems("nullobj", 0, x, y, z);
        ship->MaxVelocity = 100;
        shipSetName(ship, "Heard");
        ship->flags2.clear(ShipState2::silent);
        return ship;
    }
    struct Level {
        int left, right;
    };
    Level level() {
        sfxUpdate3D();
        frame();
        const auto heard = frame();
        return {heard[heard.size() - 2], heard.back()};
    }

    // How often in a second the wave that the update keeps going changes its sign.
    int crossings(const std::function<void()>& update, int framesBefore) {
        for (int i = 0; i < framesBefore; ++i) update(), frame();
        const auto heard = frames(30);
        int count = 0;
        for (size_t i = 2; i < heard.size(); i += 2) count += (heard[i] > 0) != (heard[i - 2] > 0);
        return count;
    }

    Ship* player;
    std::unique_ptr<Camera> camera;
};

int loudness(double volume, double hundredthDecibels) {
    const double level = 1000 * std::log2(volume / 32768) + std::min(hundredthDecibels, 0.0);
    return static_cast<int>(10000 * std::pow(10, level / 2000));
}

}  // namespace

TEST_F(ShipSounds, PlacesSoundsByTheCamera) {
    Ship* other = addShip(0, 0, 0);
    const struct {
        float x, z;
        double volume, pan;  // pan in hundredths of a decibel, to the right
    } cases[] = {{0, 5000, 0.75 * 32767, 0},
                 {5000, 0, 0.75 * 32767, 999},
                 {-5000, 0, 0.75 * 32767, -1000},
                 {3000, 4000, 0.75 * 32767, 600}};
    ASSERT_NE(sfxPlayAt(shipSoundTarget(other, true), shot, true), nullptr);
    for (const auto& row : cases) {
        objectSetPosition(other->object, row.x, 0, row.z);
        const Level heard = level();
        EXPECT_NEAR(heard.left, loudness(row.volume, -row.pan), 20) << row.x;
        EXPECT_NEAR(heard.right, loudness(row.volume, row.pan), 20) << row.x;
    }
    EXPECT_TRUE(sfxIsPlayingAt(shipSoundTarget(other, true), shot));
    // Out of hearing it ends, and so it does in another star system.
    objectSetPosition(other->object, 10000, 0, 0);
    EXPECT_EQ(level().left, 0);
    EXPECT_FALSE(sfxIsPlayingAt(shipSoundTarget(other, true), shot));
    objectSetPosition(other->object, 0, 0, 100);
    sfxPlayAt(shipSoundTarget(other, true), shot, true);
    other->location.system[0] = 1;
    EXPECT_EQ(level().left, 0);
    EXPECT_EQ(sfxPlayAt(shipSoundTarget(other, true), shot, true), nullptr);
}

TEST_F(ShipSounds, WhatHasNoPlaceIsHeardUntilItsOwnerStopsIt) {
    ASSERT_NE(sfxPlayAt(shipSoundTarget(player, true), shot, false), nullptr);
    objectSetPosition(player->object, 0, 0, 90000);
    EXPECT_EQ(level().left, 10000);
    EXPECT_EQ(sfxStopAt(shipSoundTarget(player, true), shot, 0), 1);
    EXPECT_EQ(level().left, 0);
}

TEST_F(ShipSounds, FollowsMountsAndPoints) {
    Ship* other = addShip(0, 0, 5000);
    const auto part =
        std::unique_ptr<Object3D, void (*)(Object3D*)>(objectCreate(), objectFreeTree);
    objectSetPosition(part.get(), 4000, 0, 0);
    WeaponMount mount;
    mount.group = &other->weaponGroups[0];
    mount.object = part.get();
    mount.position = {1000, 0, -5000};
    ASSERT_NE(sfxPlayAt(mountSoundTarget(&mount, true), shot, true), nullptr);
    const Level right = level();
    EXPECT_NEAR(right.right, loudness(0.75 * 32767, 0), 20);
    EXPECT_NEAR(right.left, loudness(0.75 * 32767, -999), 20);
    sfxStopObjectSounds(other);
    EXPECT_EQ(level().right, 0);

    // A point stays where it is while the player goes on, but not in another system.
    sfxPlayAt(pointSoundTarget({0, 0, 5000}, true), shot, true);
    EXPECT_NEAR(level().left, loudness(0.75 * 32767, 0), 20);
    objectSetPosition(player->object, 0, 0, 5000);
    EXPECT_NEAR(level().left, 10000, 20);
    player->location.quadrant[0] = 7;
    EXPECT_EQ(level().left, 0);
}

TEST_F(ShipSounds, WhatThePlayerSwitchesOffIsSilent) {
    WeaponMount mount;
    mount.group = &player->weaponGroups[0];
    mount.group->ship = player;
    mount.group->sound = shot;
    const auto says = [](unsigned type) {
        VoiceLine line;
        line.type = type;
        return sfxQueueVoice(line) == 0;
    };
    const std::pair<int, std::function<bool()>> sounds[] = {
        {sfxExplosionSounds,
         [&] {
             return doExplosion({0, 0, 100}, player->location, shot);
         }},
        {sfxWeaponSounds,
         [&] {
             const int others = sfxPlayingCount();
             weaponPlayFireSoundAt(&mount, {0, 0, 100});
             return sfxPlayingCount() > others;
         }},
        {sfxCrewReports, [&] { return says(voiceReport); }},
        {sfxVerbals, [&] { return says(voiceAcknowledge); }},
    };
    for (const auto& [setting, isHeard] : sounds) {
        sfxSetSetting(setting, 0);
        EXPECT_FALSE(isHeard()) << setting;
        sfxSetSetting(setting, 1);
        EXPECT_TRUE(isHeard()) << setting;
    }
}

TEST_F(ShipSounds, TheNearestEnginesAreHeard) {
    Ship* near = addShip(0, 0, 2000);
    Ship* far = addShip(0, 0, 6000);
    Ship* elsewhere = addShip(0, 0, 10);
    elsewhere->location.quadrant[0] = 3;
    for (Ship* ship : {near, far, elsewhere}) ship->raceSound = engine;
    near->raceSound = engine + 1;  // sounds like the others at this quality
    const auto isHeard = [](Ship* ship) {
        return sfxIsPlayingAt(shipSoundTarget(ship, true), engine);
    };
    const auto update = [this] {
        sfxProximitySounds();
        frame();
    };
    update();
    EXPECT_TRUE(isHeard(near));
    EXPECT_FALSE(isHeard(far) || isHeard(elsewhere));
    objectSetPosition(near->object, 0, 0, 8000);
    update();
    EXPECT_TRUE(isHeard(far));
    EXPECT_FALSE(isHeard(near));
    far->parentShip = player;
    sfxStopObjectSounds(far);
    update();
    EXPECT_TRUE(isHeard(near));
    // A wreck's is off, and leaves room for another.
    far->parentShip = nullptr;
    near->flags2.set(ShipState2::hulk);
    update();
    EXPECT_TRUE(isHeard(far));
    EXPECT_FALSE(isHeard(near));
    // A paused engine isn't forgotten.
    soundPauseAll();
    sfxUpdate3D();
    update();
    EXPECT_EQ(level().left, 0);
    soundResumeAll();
    EXPECT_GT(level().left, 1000);
}

TEST_F(ShipSounds, ARingSoundsHigherWithTheShipsSpeed) {
    for (int entry = 0; entry < 2; ++entry) {  // the second time with the speed of the first
        sfxSetTerrain(0, 0x200);
        if (entry == 0) {
            EXPECT_NEAR(crossings(sfxUpdateAmbient, 10), 441, 2);
        }
        player->speed = 100;
        EXPECT_NEAR(crossings(sfxUpdateAmbient, 10), 581, 2) << entry;  // 29050 Hz
        sfxSetTerrain(0, 0);
        sfxUpdateAmbient();
        frames(10);
        EXPECT_EQ(frame().back(), 0);
    }
}

TEST_F(ShipSounds, TheEngineHumsHigherWithTheShipsSpeed) {
    folder.put("sounds.dat",
               "BRIDGE_ENGINE_RUMBLE:1:1:1:DETAIL_LOW:NO_ALTERNATE:NOMEMSTREAM:"
               "100:10000:1:1:1:ring:100\n");
    sfxUnloadTables();
    EXPECT_EQ(sfxLoadTables(), sfxDone);
    shipLoadPlayerSounds(player);
    const auto update = [this] { shipUpdateEngineSounds(player); };
    EXPECT_NEAR(crossings(update, 50), 441, 2);
    player->speed = 100;
    EXPECT_NEAR(crossings(update, 50), 581, 2);
    shipSwitchPlayer(loadShipSystems("nullobj", 0, 0, 0, 0));
    frames(10);
    EXPECT_EQ(frame().back(), 0) << "from a camera outside";
}

TEST_F(ShipSounds, TheCrewTellsWhenWeaponsAreReadyAgain) {
    folder.put("voice/cweap00.raw", tone(3000, 5000));
    Resource arc;
    Resource& weapon = *arc.children.emplace_back(std::make_unique<Resource>());
    weapon.maxCharge = weapon.charge = 10;
    Resource& hull = *arc.children.emplace_back(std::make_unique<Resource>());
    hull.flags.set(ResourceFlag::damageArea), hull.maxCharge = 10;  // never charged
    player->weaponGroups[0].arcSystems[0] = &arc;
    player->weaponGroups[0].category = 50;
    const auto hears = [this] {
        sfxWeaponVoiceUpdate();
        frame();
        return frame().back() != 0;
    };
    EXPECT_FALSE(hears());  // they were ready from the beginning
    weapon.charge = 9;
    EXPECT_FALSE(hears());
    weapon.charge = 10;
    EXPECT_TRUE(hears());
    frames(10);
    EXPECT_FALSE(hears());
    player->name = "UNO probe";  // has no crew
    weapon.charge = 9;
    hears();
    weapon.charge = 10;
    EXPECT_FALSE(hears());
    player->weaponGroups[0].arcSystems[0] = nullptr;
}

TEST_F(ShipSounds, TheCrewTellsHowSystemsAre) {
    folder.put("rsrcstat.dat", R"(# comment
ResourceBegin:warp
Efficiency:50:ENGINEER:weak:20:6:70
Destroyed:ENGINEER:gone:-1:6:80:CAPTAIN:damn:5:90:3
Repaired:ENGINEER
BackOnline:ENGINEER:back:0:6:60
ResourceEnd
ResourceBegin:PrimaryAft
Destroyed:WEAPONS:aft:1:2:3
# ends the block
Destroyed:WEAPONS:never:1:2:3
)");
    EXPECT_EQ(sfxLoadResourceRules(), 0);
    Resource& warp = *player->resources.emplace_back(std::make_unique<Resource>());
    Resource& aft = *player->resources.emplace_back(std::make_unique<Resource>());
    warp.name = "Warp", warp.ship = aft.ship = player;
    player->weaponGroups[0].arcSystems[1] = &aft;
    sfxBindShipResourceRules(player);
    ASSERT_TRUE(warp.statusRules && aft.statusRules);
    EXPECT_EQ(warp.statusRules->rules.size(), 3u);  // the short line is none
    EXPECT_EQ(aft.statusRules->rules.size(), 1u);

    const auto rule = [&warp](float before, float now) {
        warp.statusRuleLast = nullptr;
        sfxResourceStatus(&warp, before, now);
        return warp.statusRuleLast ? warp.statusRuleLast->report.fileName : "";
    };
    EXPECT_EQ(rule(0.6f, 0.4f), "weak");
    EXPECT_EQ(rule(0.5f, 0.4f), "");
    EXPECT_EQ(rule(0.4f, 0), "gone");
    EXPECT_EQ(rule(0.1f, 0.3f), "back");
    EXPECT_EQ(rule(0.4f, 0), "gone");
    // Another answers three seconds later.
    folder.put("voice/cdamn.raw", tone(3000, 22050));
    sfxSetSetting(sfxVoiceVolume, soundFullVolume / 2);
    frames(80);
    EXPECT_EQ(frame().back(), 0);
    frames(15);
    EXPECT_NEAR(frame().back(), 0.3 * loudness(soundFullVolume / 2, 0), 5);
    // Once told is enough.
    const double time = warp.statusRuleTime;
    clock.advance(60'000);
    sfxResourceStatus(&warp, 0.4f, 0);
    EXPECT_EQ(warp.statusRuleTime, time);
    // Nothing is left of the rules when their table goes.
    sfxFreeResourceRules();
    sfxResourceStatus(&warp, 0.4f, 0);
    EXPECT_EQ(aft.statusRules, nullptr);
}
