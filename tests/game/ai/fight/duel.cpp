#include "tools/stage/stage.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

TEST(DuelScene, APlayerWhoDoesNothingDies) {
    Stage stage("duel");
    stage.setFrameRate(20);
    EXPECT_THAT(stage.run().notes, ElementsAre("the player has lost"));
}

// They win nearly all of these duels, but any change to the game shuffles which.
TEST(Duel, TheHelmsmanAndTheGunnerCanWin) {
    Stage stage(Stage::Source{R"(
        include "shared/home.script"
        openSpace()
        setTeamRelationship(1, 2, enemies)
        setTeamRelationship(2, 1, enemies)
        var round = 0
        while round < 3 {
            var player = place("Varkesh Cruiser", "Player", 1, 0, round * 100000, 0)
            var enemy = place("Allumbrine Cruiser", "Enemy", 2, 2500, round * 100000, 18000)
            board(player)
            setExperience(player, 0, 1.5)       // as in a mission
            shipsettarget(player, enemy)
            op_AICommandWith2Arg("Attack", enemy, player)
            op_AICommandWith1Arg("GunnerFireAtMyTargetOnly", player)
            op_AICommandWith1Arg("HelmsmanFollowTarget", player)
            while validShipHandle(player) and validShipHandle(enemy) { wait 100 }
            if validShipHandle(player) {
                note("won")
                finish()
            }
            deleteobject(enemy)
            round += 1
        }
        finish()
    )",
                              "limit 2000\n"});
    stage.setFrameRate(20);
    EXPECT_THAT(stage.run().notes, ElementsAre("won"));
}

}  // namespace
