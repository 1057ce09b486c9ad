#include <gmock/gmock.h>

#include "game/ai/core/difficulty.h"
#include "game/ai/order/creworders.h"
#include "game/ship/ship.h"
#include "tools/stage/stage.h"

namespace {

using testing::ElementsAre;

TEST(DuelScene, APlayerWhoDoesNothingDies) {
    Stage stage("duel");
    stage.setFrameRate(20);
    EXPECT_THAT(stage.run().notes, ElementsAre("the player has lost"));
}

TEST(DuelScene, HisHelmsmanAndGunnerCanWin) {
    Stage stage("duel");
    stage.setFrameRate(20);
    stage.at(0.5, [] {
        shipOrderGunnerFireOnTargetOnly(shipGetPlayer());
        shipOrderHelmsmanFollowTarget(shipGetPlayer());
    });
    EXPECT_THAT(stage.run().notes, ElementsAre("the player has won"));
}

}  // namespace
