#include "game/ai/order/lookup.h"
#include "game/frontend/debrief.h"
#include "game/hud/multidisplay.h"
#include "game/hud/spoken.h"
#include "game/hud/verbal/engine.h"
#include "game/resource/crew.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "tools/stage/stage.h"

#include <gmock/gmock.h>

namespace {

Stage::Source practice(std::string script, std::string cues) {
    return {R"(
        include "shared/verdict.script"
        export var outcome = 0
        createwindow("fullscreen", 0, 0, 640, 480)
        setTeamRelationship(1, 14, 2)
        launch "practice.int"
        )" + script,
            std::move(cues)};
}

TEST(Practice, ATargetThatIsShotScoresAndComesBack) {
    constexpr const char* script = R"(
        wait 1000
        var first = findobj("Winter's Light")
        damageShipSys(first, "Hull", 95)
        wait 16000
        expect(validShipHandle(findobj("Winter's Light")), "another freighter")
        expect(not validShipHandle(first), "the freighter to be shot")
        blowShipUp(findobj("Old Iron"))
        blowShipUp(findobj("Drone One"))
        wait 5000
        outcome = 3
        wait 1500
        finish()
    )";
    Stage stage(practice(script, "2 key F 3\n2 key Space 5\n"));
    stage.at(23.4, [] {
        ASSERT_EQ(debrief().blocks.size(), 1u);
        EXPECT_EQ(debrief().blocks[0].text, "Points: 550. Targets destroyed: 3.");
        EXPECT_EQ(debrief().names[0], "1") << "ships destroyed";
        EXPECT_NE(debrief().names[1], "0") << "damage dealt";
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Practice, WhoeverHasNoPowerForHisDriveIsTold) {
    Stage stage(practice(R"(
        wait 1000
        turnoff(findobj("Fair Interest"), "Impulse")
        turnoff(findobj("Fair Interest"), "Warp")
        wait 7000
        expect(getResState(findobj("Fair Interest"), "Impulse"), "the order to have helped")
        finish()
    )",
                         "6.1 key 2\n6.4 key 4\n6.7 key 4\n"));
    stage.at(6, [] {
        EXPECT_THAT(hudListVoiceQueue(),
                    testing::Contains(testing::HasSubstr("drive has no power. 2 4 4")));
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Practice, AScanThatAReportReplacesLeavesNothingInTheScore) {
    Stage stage(practice("wait 15000\nfinish()", "2 key N\n"));
    const auto labels = [] {
        std::string found;
        for (const int line : {1, 2, 3}) found += hudReadTimedTexts(line).first + '/';
        return found;
    };
    stage.at(3, [&] {
        EXPECT_EQ(labels(), "/Class/Crew/");
        const Ship* const target = shipTargetShip(shipGetPlayer());
        EXPECT_EQ(hudReadTimedTexts(3).second,
                  std::to_string(shipGetPeople(target, ShipPeople::crew, PeopleKind::healthy)));
        verbalRunOrder(47);  // security's report
    });
    stage.at(12.5, [&] {
        EXPECT_EQ(labels(), "Score/Targets destroyed/Steer/");
        const Ship* const target = shipListFindByName("Winter's Light");
        EXPECT_EQ(target->hull->efficiency, 1) << "the points are the player's own";
    });
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
