#include "engine3d/camera.h"
#include "game/bridge/fullscreen.h"
#include "game/core/events.h"
#include "game/core/gamestate.h"
#include "game/screen/dialog/conversation.h"
#include "game/screen/dialog/media.h"
#include "game/screen/history.h"
#include "game/shell/tick.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "tests/support/pixels.h"
#include "tools/stage/stage.h"
#include "Wbx/windows.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// The script goes on at second 0.5, on the bridge. In the usual windows, the options' lines lie at
// y 340 and 359.
Stage onTheBridge(const std::string& script, const std::string& cues = {}) {
    return Stage({R"(include "shared/home.script"
openSpace()
var me = place("Varkesh Cruiser", "Fair Interest", friends, 0, 0, 0)
board(me)
setfont(100)
var calls = 0
critical proc count { calls += 1 }
wait 500
)" + script + "\nfinish()\n",
                  "limit 20\n" + cues});
}

int windowsAboveTheBridge() { return winsysWindowCount() - 2; }

struct Case {
    const char *name, *script, *cues, *failure = "";
};
const Case cases[] = {
    {"RepliesThatLeadBackToEachOtherAreShown", R"(
sayStart(); sayReply("a", "One"); sayOption("on", "b"); sayReply("b", "Two"); sayOption("on", "a")
sayGoto("b"); sayQuit()
sayStart(); sayReply("a", "One"); sayOption("on", "b"); sayReply("b", "Two"); sayOption("on", "c")
sayReply("c", "Three"); sayEnd()
expect(sayGetChoice() == 2 * 65536, "the last reply, at position 0"))",
     "1 key Space\n1.2 key Esc\n1.4 click 320 70"},
    {"ItOpensAtTheFirstReplyWhenAllHaveNames", R"(
sayStartAt(-1); sayEnd()
sayStartAt(65536.0 * 7); sayReply("a", "One"); sayOption("on", count); sayEnd()
sayStartAt(-1); sayReply("a", "One"); sayOption("on", count); sayReply("b", "Two"); sayEnd()
expect(calls == 1, "only the last one to be held"))",
     "1 key Space"},
    {"AnyClickGoesOnFromASingleAnswer", R"(
sayStart(); sayReply("a", "One"); sayOption("on", "b"); sayReply("b", "Two"); sayOption("on", "c")
sayReply("c", "Three"); sayEnd()
expect(sayGetChoice() == 2 * 65536, "the last reply"))",
     "1 click 20 400\n1.4 click 600 300\n1.8 click 20 20"},
    {"ADoubleClickOnAnAnswerSkipsNothing", R"(
sayStart(); sayReply(0, "One"); sayOption("no", ""); sayOption("yes", "b")
sayReply("b", "Two"); sayOption("on", "c")
sayReply("c", "Three"); sayOption("yes", count); sayOption("no", ""); sayEnd()
expect(calls == 1, "the second reply to wait for a click of its own"))",
     "1 click 320 359\n1.15 click 320 359\n1.6 click 320 359\n2 click 320 340"},
    {"ADoubleClickOnAnAnswerLeavesTheNextListAlone", R"(
sayStart(); sayReply(0, "One"); sayOption("no", ""); sayOption("yes", "b")
mmsayReply("b", 0, "haild"); sayOption("yes", count); sayOption("no", ""); sayEnd()
expect(calls == 1, "the second list to wait for a click of its own"))",
     "1 click 320 359\n1.15 click 320 359\n1.6 click 320 340"},
    {"ADoubleClickOnAnAnswerLeavesItsMessageOpen", R"(
critical proc tell { sayMsg("A", "One"); sayMsg("B", "Two"); sayGoto("b") }
sayStart(); sayReply("a", "One"); sayOption("no", ""); sayOption("yes", tell)
sayReply("b", "Two"); sayOption("yes", count); sayOption("no", ""); sayEnd()
expect(calls == 1, "each message to wait for a click of its own"))",
     "1 click 320 359\n1.15 click 320 359\n1.6 click 320 340\n2 click 320 359\n2.4 click 320 340"},
    {"AProcedureGoesOnElsewhereOrEndsIt", R"(
critical proc onward { sayGoto("b") }
sayStart(); sayReply("a", "One"); sayOption("no", count); sayOption("yes", onward)
sayReply("b", "Two"); sayOption("first", count); sayOption("second", "nowhere"); sayEnd()
expect(calls == 1 and sayGetChoice() == 65536, "the second reply's first option"))",
     "1 key Space\n1.2 click 320 359\n1.6 click 320 340"},
    {"QuittingInAProcedureSparesTheNextOne", R"(
critical proc leave { sayQuit() }
sayStart(); sayReply(0, "One"); sayOption("go", leave); sayEnd()
sayStart(); sayReply(0, "Two"); sayOption("no", leave); sayOption("yes", count); sayEnd()
expect(calls == 1, "the second conversation to be held"))",
     "1 key Space\n1.4 click 320 359"},
    {"ABlockThatAProcedureLeavesOpenIsClosed", R"(
critical proc forget { sayGoto("b"); sayStart(); sayReply(0, "Never shown") }
sayStart(); sayReply("a", "One"); sayOption("go", forget)
sayReply("b", "Two"); sayOption("go", count); sayEnd()
expect(calls == 1, "the first block to go on")
for i = 1 to 4 { sayStart() })",
     "1 key Space\n1.4 key Space"},
    {"ALongListScrollsByItsArrows", R"(
sayoptionwindow(0, 0, 0, 62, "dlg3x3.gfx")
sayStart(); sayReply(0, "Which?")
for i = 1 to 4 { sayOptScored("Number " + i, count, i) }
sayEnd()
expect(getscore() == 4 and sayGetChoice() == 2, "the last option, two steps down"))",
     "1 click 456 362\n1.3 click 456 362\n1.6 click 456 362\n1.9 click 456 339\n"
     "2.2 click 456 362\n2.5 click 320 359"},
    {"AMessageGoesAfterItsTime", R"(
sayMsgTimeout(1.5); sayMsg("Title", "Text")
op_history(0); mmSayMessage("Speaker", "Text", "empty"))",
     ""},
    {"AClickCutsAVoiceShort", R"(
sayStart(); mmsayReply(0, "Mine.", "talk01"); sayOption("on", "b"); sayReply("b", "Two")
sayOption("on", count); sayEnd()
expect(calls == 1, "the second reply to have followed at once"))",
     "1 click 320 240\n1.5 click 320 240\nlimit 4"},
    {"AVoiceThatIsSwitchedOffLeavesItsText", R"(
sayStart(); mmsayReply(0, "Mine.", "talk01"); sayOption("no", "x"); sayOption("yes", count); sayEnd()
expect(calls == 1, "the options without a key"))",
     "option speech = 0\noption subtitle = 0\n1 click 320 359"},
    {"TheCrewDoesNotTalkOverIt", R"(
critical proc lineEnded(how) { calls += 1 }
critical proc listen { expect(calls == 1, "who speaks to break off, and the script told") }
scriptAddHudDialog("Helm", "It is a long story.", "", 15, 16, 0, lineEnded)
scriptAddHudDialog("Science", "And there is more.", "", 1, 64, 0, lineEnded)
wait 200
sayStart(); sayReply(0, "One"); sayOption("go", listen); sayEnd()
wait 500
expect(calls == 1, "the other one to speak only now")
wait 1000
expect(calls == 2, "each line to end once"))",
     "1.5 key Space"},
    {"SwitchedOffEverythingIsOverAtOnce", R"(
critical proc over(name) { calls += name == "talk01" }
setDiaMediaCallback(over); op_history(-1)
mmSayMessage("A", "B", "talk01"); mmqmessage("talk01", "A", "B")
sayStart(); sayReply(0, "Unseen"); sayEnd()
expect(calls == 2, "both to be reported"))",
     ""},
    {"AnAnswerWithoutAReplyIsTheEnd", R"(
sayStart(); sayReply(0, "Two?"); sayOption("yes", "two"); sayOption("no", ""); sayEnd())",
     "1 key Space\n1.4 click 320 359"},
    {"AMisspeltReplyIsTold", R"(
sayStart(); sayReply(0, "Two?"); sayOption("yes", "tow"); sayOption("no", ""); sayReply("two", "Two")
sayEnd())",
     "1 key Space\n1.4 click 320 340",
     R"(scripts\main.int: option "yes": there is no reply "tow")"},
    {"AReplyThatIsNeverShownIsTold", R"(
sayStart(); sayReply(0, "One"); sayOption("on", "two"); sayEnd())",
     "", R"(scripts\main.int: option "on": there is no reply "two")"},
};

class Conversation : public testing::TestWithParam<Case> {};

TEST_P(Conversation, Runs) {
    Stage stage = onTheBridge(GetParam().script, GetParam().cues);
    EXPECT_EQ(stage.run().failure, GetParam().failure);
}
INSTANTIATE_TEST_SUITE_P(, Conversation, testing::ValuesIn(cases),
                         [](const auto& row) { return row.param.name; });

TEST(Conversations, OnlyTheOutermostResumesTheGameAndGivesTheScreenBack) {
    Stage stage = onTheBridge(R"(
critical proc inner { sayStart(); sayReply(0, "Inside"); sayEnd(); mmSayMessage("A", "B", "empty"); sayGoto("b") }
sayStart(); mmsayReply("a", 0, "haild"); sayOption("go", inner); sayReply("b", "After"); sayEnd()
wait 500)",
                              "1 key Space\n2 key Space");
    stage.shoot(0.9, [](const Picture32& shown) {
        const auto isRed = [](Tint seen) { return seen.red > 60 && seen.red > 2 * seen.blue; };
        EXPECT_GT(countPixels(shown, {16, 32, 288, 430}, isRed), 50000) << "the Dask";
    });
    stage.at(1.5, [] {
        EXPECT_TRUE(mainIsPaused());
        EXPECT_EQ(cameraGetCurrent(), nullptr);
        EXPECT_EQ(dialogDepth(), 0);
    });
    stage.at(2.3, [] {
        EXPECT_FALSE(mainIsPaused());
        EXPECT_NE(cameraGetCurrent(), nullptr);
        EXPECT_EQ(windowsAboveTheBridge(), 0);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Conversations, TheViewIsAsLightAsBeforeWhereAMessageOrThePointerWas) {
    Stage stage = onTheBridge(R"(
critical proc tell { sayMsg("A", "Over the planet"); sayGoto("b") }
sayMsg("A", "Before they talk")
sayStart(); sayReply("a", "One"); sayOption("go", tell); sayReply("b", "Two"); sayEnd())",
                              "0.6 key Space\n0.8 point 350 200\n1 key Space\n1.2 point 600 200\n"
                              "1.4 key Space\n2 key Space");
    stage.fillAlways();
    const auto lightOnThePlanet = [](const Picture32& shown) {
        return countPixels(shown, {250, 170, 140, 135},
                           [](Tint seen) { return seen.brightest() > 100; });
    };
    int before = 0;
    stage.shoot(0.4, [&](const Picture32& shown) { before = lightOnThePlanet(shown); });
    stage.shoot(1.2, [&](const Picture32& shown) {
        EXPECT_LT(lightOnThePlanet(shown), before * 0.9) << "the message";
    });
    stage.shoot(1.8, [&](const Picture32& shown) {
        EXPECT_EQ(dialogDepth(), 0);
        EXPECT_NEAR(lightOnThePlanet(shown), before, before * 0.01);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Conversations, WithoutSubtitlesAVoiceHasNoWindowAndTheOptionsFollowIt) {
    Stage stage = onTheBridge(R"(
sayStart(); mmsayReply(0, "A share?", "talk02"); sayOption("no", "x"); sayOption("yes", count); sayEnd()
expect(calls == 1, "the choice"))",
                              "option subtitle = 0\n8 click 320 359");
    stage.at(1, [] { EXPECT_EQ(windowsAboveTheBridge(), 0); });
    stage.at(7.5, [] { EXPECT_EQ(windowsAboveTheBridge(), 1); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Conversations, WhatIsTooLongForTheScreenIsCut) {
    Stage stage = onTheBridge(R"(
var text = ""
critical { for i = 1 to 400 { text += "and so on " } }
critical { sayStart(); sayReply(0, text); for i = 1 to 60 { sayOption("Option", count) } }
sayEnd()
expect(calls == 1, "a choice"))",
                              "2 click 320 20");
    stage.at(1.5, [] { EXPECT_EQ(windowsAboveTheBridge(), 2); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Conversations, AProcedureThatFailsEndsItsConversation) {
    Stage stage = onTheBridge(R"(
critical proc broken { sayStart(); sayGoto("nowhere") }
sayStart(); sayReply(0, "One"); sayOption("go", broken); sayEnd())",
                              "1 key Space");
    int deepest = -1, last = 0;
    stage.everyFrame([&] { deepest = std::max(deepest, last = dialogDepth()); });
    EXPECT_THAT(stage.run().failure, HasSubstr("couldn't find reply target nowhere"));
    EXPECT_EQ(deepest, 0);
    EXPECT_EQ(dialogDepth(), -1);
    EXPECT_FALSE(mainIsPaused());
}

// As scripts may in a network game, where nothing pauses.
TEST(Conversations, AnAnswerBelongsToTheShownReplyWhateverHappensMeanwhile) {
    Stage stage = onTheBridge(R"(
sayStart(); sayReply("a", "One"); sayOptScored("no", "b", 1); sayOptScored("yes", "b", 2)
sayReply("b", "The end"); sayEnd()
expect(getscore() == 2, "the second answer, and no other"))",
                              "1.2 click 320 359\n2 key Space");
    stage.at(1, [] { EXPECT_TRUE(dialogGoto("b")); });
    stage.at(1.7, [] { EXPECT_TRUE(dialogBegin(nullptr)); });
    EXPECT_EQ(stage.run().failure, "");
}

// A network game isn't paused meanwhile.
TEST(Conversations, OneThatAStationHasPutOffLeavesTheWorldFree) {
    Stage stage = onTheBridge("wait 500; sayStart(); sayReply(0, \"One\"); sayEnd()",
                              "0.6 key 9\n0.8 key 7\n9 key Space");
    stage.at(1, [] { EXPECT_TRUE(stationIsActive()); });
    stage.at(8, [] {
        EXPECT_TRUE(dialogIsRunning());
        EXPECT_FALSE(tickIsInWorld());
    });
    EXPECT_EQ(stage.run().failure, "");
}

class ClosingTheGame : public testing::TestWithParam<const char*> {};

TEST_P(ClosingTheGame, EndsTheWait) {
    Stage stage = onTheBridge(GetParam());
    stage.endAt(1.5);
    EXPECT_NEAR(stage.run().gameSeconds, 1.6, 0.2);
}
INSTANTIATE_TEST_SUITE_P(
    , ClosingTheGame,
    testing::Values(
        R"(sayStart(); sayReply("a", "One"); sayOption("on", "a"); sayEnd())",
        R"(sayStart(); sayReply("a", "One"); sayOption("x", "a"); sayOption("y", "a"); sayEnd())",
        R"(sayMsg("Title", "Text"))", R"(op_history(0); mmSayMessage("A", "B", "empty"))",
        R"(docaptainslog(me, "Log", "Text", "empty", 60, 0, 0))"));

class ScreenOfAMovie : public testing::TestWithParam<const char*> {};

// Its pixels that differ from those of the first picture, as a share.
double changed(const Picture32& first, const Picture32& now) {
    int differing = 0;
    for (size_t i = 0; i < first.pixels.size(); ++i) differing += first.pixels[i] != now.pixels[i];
    return double(differing) / double(first.pixels.size());
}

TEST_P(ScreenOfAMovie, IsGivenBackAsItWas) {
    Stage stage = onTheBridge(R"(wait 1000; mmSayMessage("A", "B", "VID00300"); wait 1500)",
                              std::string(GetParam()) + "4 key Space");
    Picture32 before;
    stage.shoot(1.4, [&](const Picture32& picture) { before = picture; });
    stage.shoot(3, [&](const Picture32& picture) { EXPECT_GT(changed(before, picture), 0.3); });
    stage.shoot(5, [&](const Picture32& picture) { EXPECT_LT(changed(before, picture), 0.1); });
    EXPECT_EQ(stage.run().failure, "");
}
INSTANTIATE_TEST_SUITE_P(, ScreenOfAMovie, testing::Values("", "0.2 key 9\n0.5 key 6\n"));

TEST(Messages, QueuedOnesPlayInTurnAndGoIntoTheHistory) {
    Stage stage = onTheBridge(R"(
critical { mmqmessage("talk02", "Dask", "First"); mmqmessage("empty", "Helm", "Second") }
wait 8000)");
    stage.at(1.5, [] { EXPECT_THAT(historyGetLines(), ElementsAre("Dask:  First")); });
    stage.at(8, [] {
        EXPECT_THAT(historyGetLines(), ElementsAre("Dask:  First", "Helm:  Second"));
        EXPECT_EQ(historyLinesShown(), 1);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(History, KeepsOneLineLessThanItsLimit) {
    historyInit(3, 100, -1);
    for (int line = 1; line <= 150; ++line) historyAddLine(std::to_string(line));
    const std::vector<std::string> lines = historyGetLines();
    EXPECT_EQ(lines.size(), 99u);
    EXPECT_EQ(lines.front(), "52");
    for (const auto& [asked, kept] : {std::pair{10.0f, 10.0f}, {0.4f, 5.0f}, {10.01f, 5.0f}}) {
        historySetLimits(-1, -1, asked);
        EXPECT_EQ(historyGetInfoSpeed(), kept);
    }
}

TEST(History, ThePageIsClosedByDoneAndEmptiedByClear) {
    Stage stage = onTheBridge("wait 3000", "1.5 click 100 396\n2.5 click 240 396");
    stage.at(0.6, [] {
        for (int line = 0; line < 40; ++line) historyAddText("A line");
    });
    for (const double opening : {1.0, 2.0}) {
        stage.at(opening, [] { eventAdd(historyScreen, 0); });
        stage.at(opening + 0.3, [] { EXPECT_TRUE(stationIsActive() && mainIsPaused()); });
        stage.at(opening + 0.9, [=] {
            EXPECT_EQ(historyGetLines().size(), opening == 1 ? 40u : 0u);
            EXPECT_NE(cameraGetCurrent(), nullptr);
        });
        stage.shoot(opening + 0.4, [=](const Picture32& page) {
            const auto isWhite = [](Tint seen) {
                return std::min({seen.red, seen.green, seen.blue}) > 200;
            };
            EXPECT_GT(countPixels(page, {58, 150, 515, 200}, isWhite), 500) << "its lines";
        });
    }
    EXPECT_EQ(stage.run().failure, "");
}

TEST(History, ClosingTheGameEndsThePage) {
    Stage stage = onTheBridge("wait 9000");
    stage.at(1, [] { eventAdd(historyScreen, 0); });
    stage.at(1.4, [] { EXPECT_TRUE(stationIsActive()); });
    stage.endAt(1.5);
    EXPECT_NEAR(stage.run().gameSeconds, 1.6, 0.2);
}

class CaptainsLog : public testing::TestWithParam<bool> {};

TEST_P(CaptainsLog, TheShipComesBackOrTheCameraStaysWhenItIsGone) {
    const bool lost = GetParam();
    Stage stage = onTheBridge(R"(docaptainslog(me, "Log", "Text", "log01", 5, 0, 0); wait 300)");
    Ship *ship = nullptr, *last = nullptr, *camera = nullptr;
    stage.at(0.3, [&] { ship = shipGetPlayer(); });
    stage.at(1, [&] { EXPECT_EQ(shipGetPlayer(), camera = shipGetCameraShip()); });
    if (lost) stage.at(1.5, [&] { shipRetire(ship); });
    stage.everyFrame([&] {
        if (!mainQuitRequested()) last = shipGetPlayer();
    });
    const auto verdict = stage.run();
    EXPECT_EQ(verdict.failure, "");
    EXPECT_EQ(verdict.gameSeconds > 5, !lost);
    EXPECT_EQ(last, lost ? camera : ship);
}
INSTANTIATE_TEST_SUITE_P(, CaptainsLog, testing::Bool());

}  // namespace
