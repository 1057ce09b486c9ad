// The small world's ships in the real game: what they launch, and what is seen of them.
#include "engine3d/light.h"
#include "game/core/teams.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/probes.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/death.h"
#include "game/ship/ship.h"
#include "game/ship/show/effects.h"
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

Ship* other() {
    for (Ship& ship : ships())
        if (ship.name == "Other") return &ship;
    return nullptr;
}

// In the middle of the view, where no display lies over it.
int countPixels(const Picture32& picture, auto test) {
    int count = 0;
    for (int y = 120; y < 360; ++y)
        for (int x = 200; x < 440; ++x)
            count += test(picture.pixels[size_t(y * picture.width + x)]);
    return count;
}

bool isLit(uint32_t pixel) { return pixel != 0; }
bool isFiery(uint32_t pixel) { return (pixel >> 16) > 160 && (pixel >> 16) > (pixel & 255) + 40; }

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
    stage.at(1.4, [&] { EXPECT_TRUE(core); });
    stage.at(1.6, [&] {
        EXPECT_FALSE(core);
        EXPECT_GT(effectsCount(), 0u);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, ACloakedEnemyLeavesOnlyTheStars) {
    Stage stage(twoCruisers(7));
    int withShip = 0;
    stage.at(0.2, [] { lightSetAmbient(0.8f); });
    stage.shoot(0.4, [&](const Picture32& picture) { withShip = countPixels(picture, isLit); });
    stage.at(0.5, [] {
        other()->team = 2;
        teamSetRelationship(0, 2, teamEnemy);
        other()->CloakTime = 4;
        shipBeginCloaking(other());
    });
    stage.shoot(6, [&](const Picture32& picture) {
        EXPECT_GT(countPixels(picture, isLit), 5);
        EXPECT_LT(countPixels(picture, isLit), withShip / 2);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(InSpace, ThePlayerSeesHisOwnShipBlowUpFromOutside) {
    Stage stage(twoCruisers(4));
    stage.at(0.5, [] { shipStartExplosion(shipGetPlayer()); });
    stage.shoot(2.3, [](const Picture32& picture) {
        EXPECT_EQ(shipGetPlayer(), shipGetCameraShip());
        EXPECT_GT(countPixels(picture, isFiery), 500);
    });
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
