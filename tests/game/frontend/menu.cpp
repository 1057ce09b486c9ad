#include "game/frontend/menu.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/core/teams.h"
#include "game/frontend/debrief.h"
#include "game/frontend/menu/battlesetup.h"
#include "game/frontend/menu/reports.h"
#include "game/frontend/menu/savegames.h"
#include "game/frontend/movie.h"
#include "game/hud/multidisplay.h"
#include "game/resource/people.h"
#include "game/screen/namedbuttons.h"
#include "game/script/arrays.h"
#include "game/script/exports.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"
#include "game/sound/music.h"
#include "game/sound/soundlib.h"
#include "game/world/galaxy/starsystem.h"
#include "platform/fakes.h"
#include "tests/support/fulldisk.h"
#include "tests/support/pixels.h"
#include "tools/script/assembler.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

using enum FeScreen;

// The real first script, until the test ends it.
Stage::Source realGame(std::string cues) { return {R"(include "shared/game.script")", cues}; }

// One menu, whose procedures note what they hear.
Stage::Source oneMenu(int layout, FeScreen screen, std::string cues, std::string before = "") {
    return {R"(
        include "shared/verdict.script"
        critical proc play(slot) { note("play " + slot) }
        critical proc simulate(file) { note("simulate " + file) }
        critical proc save(slot) { note("save " + slot); saveexports(slot + 1) }
        critical proc leave(how) { note("leave " + how) }
        createwindow("fullscreen", 0, 0, 640, 480)
        )" + before +
                textFormat(
                    "\nmainmenubutton(play, simulate, save, leave, 0, %d, %d)\nwait 50\nfinish()",
                    layout, int(screen)),
            "limit 6\n" + cues};
}

std::vector<std::string> heard(Stage& stage) {
    const SceneVerdict verdict = stage.run();
    EXPECT_EQ(verdict.failure, "");
    return verdict.notes;
}

const std::vector<std::string>& errorBoxes() {
    return static_cast<FakeProcess&>(Process::get()).errors;
}
int exported(const char* name) { return int(exportLookupVariable(name).number); }

TEST(Menu, TheWalkThroughItTakesItsWay) {
    Stage stage("menus");
    std::vector<FeScreen> way;
    stage.everyFrame([&] {
        if (way.empty() || way.back() != feShownScreen()) way.push_back(feShownScreen());
    });
    stage.at(13.5, [] {
        EXPECT_EQ(quickBattleGetShip(2, 1), "Allumbrine Cruiser");
        EXPECT_EQ(quickBattleGetShip(1, 2), "Crysand Cruiser");
        EXPECT_EQ(quickBattleGetShip(2, 2), "Nolvari Cruiser");
        for (const auto& [slot, side] : {std::pair{3, 2}, {0, 1}, {9, 1}, {1, 3}})
            EXPECT_EQ(quickBattleGetShip(slot, side), "");
        EXPECT_EQ(quickBattleGetSystem(), "Kelmarr");
        EXPECT_EQ(quickBattleGetCoord(5), 17000);
        EXPECT_EQ(quickBattleGetCoord(6), 0);
        EXPECT_EQ(spaceGetSystemName(shipGetPlayer()->location), "Kelmarr");
    });
    stage.at(14.3, [] { EXPECT_TRUE(mainIsPaused()); });
    stage.at(15, [] { EXPECT_FALSE(mainIsPaused()); });
    stage.at(26.8, [] {
        EXPECT_EQ(shipGetPlayer()->displayName, "Crysand Cruiser");
        EXPECT_EQ(shipTargetShip(shipGetPlayer())->displayName, "Varkesh Cruiser");
    });
    EXPECT_EQ(stage.run().failure, "");
    std::erase(way, none);
    const std::vector expected{title,           load,       quit,           intro,
                               title,           credits,    title,          options,
                               audio,           back,       title,          simulator,
                               quickBattle,     simulator,  quickBattle,    title,
                               resume,          title,      FeScreen::exit, FeScreen::debrief,
                               statistics,      objectives, quickBattle,    simulator,
                               missionCreation, title,      FeScreen::exit, FeScreen::debrief,
                               title,           quit};
    EXPECT_EQ(way, expected);
}

TEST(Menu, ComesBackWhenAMissionIsNotThere) {
    Stage stage(realGame("1.5 click 520 169\n2 click 150 112\n2.5 click 190 380"));
    stage.put("scripts/missions.txt", "gone.int:Gone\nmine.int My Mission\n");
    stage.put("scripts/gone.int", "no script");
    stage.endAt(6.5);
    std::string told;  // which would end a scene
    stage.at(1, [&told] {
        logSetListener([&told](Complaint, std::string_view text) { told.append(text) += '\n'; });
    });
    stage.at(6, [] { EXPECT_EQ(feShownScreen(), title); });
    EXPECT_NE(stage.run().told.find("missions.txt:2: "), told.npos);
    EXPECT_NE(told.find("gone.int"), told.npos) << told;
}

struct Choice {
    int layout;
    FeScreen first;
    const char *cues, *heard;
};
class MenuChoice : public testing::TestWithParam<Choice> {};

TEST_P(MenuChoice, ReachesTheScript) {
    const auto [layout, first, cues, expected] = GetParam();
    Stage stage(oneMenu(layout, first, cues, R"(setmissionavalible("QUICK.INT", 0))"));
    // A line is lost, and the later slots keep their numbers.
    stage.put("savegame/savegame.sav", "0:<empty>\nrubbish\n2:Third\n47:Last\n99:None\n");
    EXPECT_EQ(heard(stage), std::vector<std::string>{expected});
}

constexpr Choice choices[] = {
    // Esc waits until the buttons have unfolded.
    {0, title, "0.1 key Esc\n0.6 key C\n1.5 click 520 111", "play -1"},
    // It leads back from HUD OPTIONS too.
    {0, title, "1 click 520 227\n1.4 click 520 227\n1.8 key Esc\n2.2 click 520 111", "play -1"},
    {0, load, "1 click 150 155\n1.5 key Enter", "play 3"},
    {0, load, "1 click 150 112\n1.12 click 150 112", "play 0"},
    {0, load, "1 key Down\n1.2 key Down\n1.4 key Down\n1.6 key Down\n1.8 key Enter", "play 3"},
    {0, load, "1 key End\n1.3 click 150 343\n1.6 key Enter", "play 48"},
    {0, load, "1 click 150 127\n1.3 key Enter\n1.6 key Esc\n2 key C", "leave 1"},  // an empty slot
    {0, simulator, "1 click 190 380\n1.3 click 150 112\n1.6 click 190 380",
     "simulate practice.int"},
    {4, statistics, "1 key Esc", "leave 0"},
    {4, FeScreen::debrief, "1 key Esc\n1.5 click 520 285", "leave 2"},
    {6, FeScreen::debrief, "1 click 520 227\n1.3 click 520 285\n1.6 click 520 256\n2 key C",
     "leave 1"},
    {2, FeScreen::debrief, "1 click 520 227", "leave 0"},  // the first of its two CONTINUEs
    {1, restart, "1 key C", "leave 2"},
    // Double clicks: on the NO to a savegame's end, which leaves the choice below as it was, and on
    // the REMOVE of a team's last ship, which adds none.
    {0, load,
     "1 click 150 155\n1.3 click 260 380\n1.6 click 240 193\n1.75 click 240 193\n"
     "2.2 click 120 380",
     "play 3"},
    {0, missionCreation,
     "0.6 click 175 336\n0.9 click 175 216\n1.2 click 100 245\n1.5 click 175 336\n"
     "1.65 click 175 336\n2 click 345 377\n2.3 click 345 377\n2.6 click 520 111",
     "play -1"},
};
INSTANTIATE_TEST_SUITE_P(, MenuChoice, testing::ValuesIn(choices));

TEST(Menu, HasButtonsWithoutItsAnimation) {
    Stage stage(oneMenu(0, title, "0.6 click 520 111"));
    stage.put("anims/banim.flc", "damaged");
    EXPECT_EQ(stage.run().notes, std::vector<std::string>{"play -1"});
}

TEST(Menu, TheTestMovieLeadsBackToTheOptionsWhichAreKeptWhenTheMenuEndsThere) {
    Stage stage(oneMenu(1, options, "1 click 90 438\n2.5 key Esc"));
    stage.at(2, [] { EXPECT_TRUE(movieIsPlaying()); });
    stage.at(3.5, [] {
        EXPECT_FALSE(movieIsPlaying());
        EXPECT_EQ(feShownScreen(), audio);
        feEndMenu(FeExit::resume);
    });
    EXPECT_EQ(heard(stage), std::vector<std::string>{"leave 0"});
    EXPECT_TRUE(stage.written("options.kmf").starts_with("None = 0\n"));
}

TEST(Menu, ABattleNeedsBothSidesAndHoldsEightOnEach) {
    std::string cues = "0.8 click 290 216\n";  // nothing to take out
    for (int i = 0; i < 9; ++i) cues += textFormat("%g click 290 190\n", 1 + i * 0.25);
    Stage stage(
        oneMenu(0, quickBattle, cues + "3.4 click 270 452\n4 click 290 336\n4.5 click 270 452"));
    const std::string longName(40, 'x');
    stage.put("scripts/qbships.txt", "\nShown  =  " + longName + "\r\n");
    stage.put("scripts/qbsys.txt", "Home = Orrowen\n");
    int silence = 0;
    stage.at(0.78, [&] { silence = soundCountPlaying(); });
    stage.at(0.95, [&] { EXPECT_GT(soundCountPlaying(), silence) << "the button's click"; });
    stage.at(3.9, [] { EXPECT_EQ(feShownScreen(), quickBattle); });
    stage.everyFrame([&] {
        if (quickBattleGetSystem().empty()) return;
        EXPECT_EQ(quickBattleGetShip(8, 1), longName);
        EXPECT_EQ(quickBattleGetShip(9, 1), "");
        EXPECT_EQ(quickBattleGetSystem(), "Orrowen");
    });
    EXPECT_EQ(heard(stage), std::vector<std::string>{"simulate quick.int"});
}

TEST(Menu, ReportsShowWhatScriptsHaveSaid) {
    Stage stage(oneMenu(4, crew, "1.5 click 520 140\n2 click 520 169\n2.5 click 520 227", R"(
        export var captain = "Ames"
        export var captinScore = 70000
        export var scienceofficer = 5
        export var scienceofficerScore = "high"
        addObjectiveBlock("a", 0); addObjectiveBlock("b", 3); addObjectiveBlock("c", 7)
        addObjectiveBlock("d", 4)
        for i = 0 to 6 { setStatString(i, "") }
        setStatString(7, "beside"); setStatString(-1, "beside"); setStatString(6, "last")
        setStatString(2, "hurt")
    )"));
    stage.at(1.2, [] {
        const auto officers = crewLines();
        EXPECT_EQ(officers[0].officer + officers[0].score, "Captain Ames4464%");
        EXPECT_EQ(officers[1].officer + officers[1].score, "No Science OfficerNot Found!");
        std::string lines;
        for (const ReportLine& line : objectivesLines()) lines += line.text + ';';
        EXPECT_EQ(lines, "a;b (PASSED);d (FAILED);");
        EXPECT_EQ(::debrief().names[6], "last");
    });
    stage.shoot(1.8, [](const Picture32& shown) {
        const auto isYellow = [](Tint seen) {
            return seen.red > 150 && seen.green > 150 && seen.blue < 120;
        };
        const auto figureAt = [&](int top) {
            return countPixels(shown, {72, top, 300, 20}, isYellow) > 0;
        };
        EXPECT_TRUE(figureAt(184) && figureAt(280));
        EXPECT_FALSE(figureAt(152) || figureAt(216)) << "nobody has counted these";
    });
    stage.shoot(2.3, [](const Picture32& shown) {
        const auto isGreen = [](Tint seen) {
            return seen.green > 140 && seen.red < 120 && seen.blue < 130;
        };
        EXPECT_GT(countPixels(shown, {30, 80, 380, 100}, isGreen), 20) << "what is passed";
    });
    heard(stage);
}

TEST(Menu, TheDebriefingsVoicesFollowEachOtherAndEndWithIt) {
    Stage stage(oneMenu(4, FeScreen::debrief, "2.5 click 520 140\n3.5 key Esc", R"(
        addDebriefBlock("silent", ""); addDebriefBlock("spoken", "long")
    )"));
    const Bytes voice(400'000, 1);
    stage.put("voice/long.raw", std::string(voice.begin(), voice.end()));
    int withVoice = 0;
    stage.at(2.3, [&] { withVoice = soundCountPlaying(); });
    stage.at(3.3, [&] { EXPECT_EQ(soundCountPlaying(), withVoice - 1); });
    heard(stage);
}

TEST(Menu, TeamsOfThePlayersMakingHoldEightShips) {
    std::string cues = "0.6 click 345 377\n0.9 click 175 216\n";  // NEXT waits for both teams
    for (int i = 0; i < 8; ++i) cues += textFormat("%g click 175 336\n", 1.2 + i * 0.25);
    cues += "1.32 click 300 172\n1.57 click 300 124\n";  // the second one is of another class
    // That one is taken out, and then no other, since none is selected.
    cues += "3.3 click 100 259\n3.6 click 175 336\n3.9 click 175 336\n";
    Stage stage(oneMenu(0, missionCreation,
                        cues + "4.2 click 345 377\n4.35 click 345 377\n"  // a double click
                               "4.5 click 100 259\n4.8 click 345 377"));
    std::string teams;
    stage.everyFrame([&] {
        if (feTeamHandleSecond() == -1) return;
        teams = textFormat(
            "%s %s %d %s %s %s", queryElement(feTeamHandleFirst(), 0),
            queryElement(feTeamHandleFirst(), 1), arrayGetNumElements(feTeamHandleSecond()),
            queryElement(feTeamHandleSecond(), 0), queryElement(feTeamHandleSecond(), 1),
            queryElement(feTeamHandleSecond(), 6));
    });
    EXPECT_EQ(heard(stage), std::vector<std::string>{"simulate m30x.int"});
    EXPECT_EQ(teams, "Varkesh Cruiser -1 7 Varkesh Cruiser Varkesh Cruiser 1");
}

// --- Savegames

TEST(Saving, AGameIsWonSavedAndLoaded) {
    Stage stage("saving");
    stage.at(9, [&] {
        EXPECT_TRUE(mainIsMissionLoaded());
        EXPECT_NE(stage.written("savegame/saveg00.sav"), "") << "the last scene may be broken off";
    });
    stage.at(16.5, [] { EXPECT_EQ(feReadSaveIndex().at(1), "The Raider (Completed)"); });
    stage.at(20.8, [] { exportStoreVariableByTag("missionsWon", {tagInt, 0, ""}); });
    stage.at(23.3, [] {
        EXPECT_TRUE(mainIsMissionLoaded());
        EXPECT_EQ(exported("missionsWon"), 1);
    });
    EXPECT_EQ(stage.run().failure, "");
    const std::string index = stage.written("savegame/savegame.sav");
    EXPECT_TRUE(index.starts_with("0:<Empty>\n1:The Raider (Completed)x\n2:")) << index;
    EXPECT_TRUE(index.ends_with("\n47:<Empty>\n"));
    EXPECT_NE(stage.written("savegame/saveg00.sav"), "");
    EXPECT_EQ(stage.written("savegame/won.sav"), "sample.int\nwon\n");
}

TEST(Saving, TheSimulatorRemembersWhatWasWonInEarlierGames) {
    Stage stage(realGame("1.5 click 520 169\n2 click 150 182\n2.5 click 190 380"));
    stage.put("savegame/won.sav", "ledger.int\nwon\n");
    stage.at(4, [] { EXPECT_EQ(::debrief().title, "The Ledger"); });
    stage.endAt(4.1);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Saving, AVictoryInTheSimulatorIsNoneOfTheCampaigns) {
    Stage stage(realGame("1.5 click 520 169\n2 click 150 129\n2.5 click 190 380"));
    const Bytes victory = make::assembleScript("import var outcome\noutcome = 1\nexit", "").code;
    stage.put("scripts/practice.int", std::string(victory.begin(), victory.end()));
    stage.at(4, [&] {
        EXPECT_EQ(feShownScreen(), FeScreen::debrief);
        EXPECT_EQ(exported("missionsWon"), 0);
        EXPECT_EQ(stage.written("savegame/saveg00.sav"), "");
    });
    stage.endAt(4.1);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Saving, ADoubleClickEndsTheEditOfTheName) {
    Stage stage(oneMenu(4, save,
                        "1 click 150 112\n1.4 click 120 380\n1.8 click 120 380\n"
                        "1.95 click 120 380\n2.4 key Esc"));
    EXPECT_EQ(heard(stage), (std::vector<std::string>{"save 0", "leave 0"}));
}

TEST(Saving, AFailureKeepsTheOldNameAndIsTold) {
    Stage stage(oneMenu(4, save,
                        "1 click 150 112\n1.3 key Enter\n1.5 key X\n1.7 key Enter\n"
                        "2 click 140 193\n2.5 key Enter\n2.8 key Esc\n3.5 key Esc"));
    stage.put("savegame/savegame.sav", "0:Old\n");
    stage.put("savegame/saveg01.sav/in the way", "");
    stage.at(3.3, [] {
        EXPECT_EQ(errorBoxes().size(), 1u);
        EXPECT_EQ(feShownScreen(), save) << "the first Esc only ends the edit";
    });
    EXPECT_EQ(heard(stage), (std::vector<std::string>{"save 0", "leave 0"}));
    EXPECT_EQ(stage.written("savegame/savegame.sav"), "0:Old\n");
}

TEST(Saving, ASlotIsDeletedButNotTheAutosave) {
    Stage stage(oneMenu(0, load,
                        "1 click 150 112\n1.3 click 260 380\n1.6 click 150 127\n1.9 click 260 380\n"
                        "2.2 key Esc\n2.5 click 260 380\n2.7 click 240 193\n3 click 260 380\n"
                        "3.3 click 120 380\n3.6 click 140 193\n4.1 click 520 111"));
    stage.put("savegame/savegame.sav", "0:First\n1:Second: kept\n");
    stage.at(2.1, [] { EXPECT_TRUE(nwinGetButton("Confirm1")); });
    stage.at(2.4, [] { EXPECT_FALSE(nwinGetButton("Confirm1")) << "Esc means no"; });
    stage.at(2.9, [] { EXPECT_EQ(feReadSaveIndex().at(0), "First") << "and so does NO"; });
    EXPECT_EQ(heard(stage), std::vector<std::string>{"play -1"});
    const std::string index = stage.written("savegame/savegame.sav");
    EXPECT_TRUE(index.starts_with("0:<Empty>\n1:Second: kept\n2:<Empty>\n")) << index;
    EXPECT_EQ(std::ranges::count(index, '\n'), 48);
}

std::string savegameWith(std::initializer_list<std::string_view> names, uint32_t value) {
    ByteWriter file;
    file.u32le(uint32_t(names.size()));
    for (const std::string_view name : names) {
        file.u32le(0);
        file.u16le(tagInt);
        file.u32le(value);
        for (const std::string_view text : {name, std::string_view("main")}) {
            file.u32le(uint32_t(text.size() + 1));
            file.text(text);
            file.u8(0);
        }
    }
    return {file.data.begin(), file.data.end()};
}

TEST(Saving, AFullDiskLeavesTheOlderGameWholeAndARestartDoesNotLoadIt) {
    Stage stage(Stage::Source{R"(include "shared/shortgame.script")",
                              "1.5 click 520 111\n2.7 key Esc\n3 click 520 169\n3.3 key C"});
    const std::string older = savegameWith({"helmsmanScore", "missionsWon"}, 77);
    stage.put("savegame/saveg99.sav", older);
    std::optional<FullDisk> full;
    Ref<Ship> first;
    stage.at(1.3, [&] { full.emplace(100); });
    stage.at(2.6, [&] { first = shipGetPlayer(); });
    stage.at(4.6, [&] {
        full.reset();
        EXPECT_TRUE(!first && shipGetPlayer());
        EXPECT_EQ(errorBoxes().size(), 2u);
        EXPECT_EQ(exported("helmsmanScore"), 50);
        EXPECT_EQ(exported("missionsWon"), 0);
    });
    stage.endAt(4.7);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(stage.written("savegame/saveg99.sav"), older);
}

class NewStart : public testing::TestWithParam<bool> {};

TEST_P(NewStart, LoadsASavegameUnlessItIsDamaged) {
    const bool damaged = GetParam();
    const std::string file = savegameWith({"helmsmanScore", "missionsWon", "outcome"}, 77);
    Stage stage(realGame("1.5 click 520 140\n2 click 150 112\n2.3 key Enter"));
    stage.put("savegame/saveg00.sav", file.substr(0, file.size() - 9 * damaged));
    stage.at(4, [damaged] {
        EXPECT_EQ(exported("helmsmanScore"), damaged ? 50 : 77);
        EXPECT_EQ(mainIsMissionLoaded(), !damaged);
        EXPECT_EQ(::debrief().title == "The Ledger", !damaged) << "the last, since all are won";
        EXPECT_EQ(feMainMenuActive(), damaged);
        EXPECT_EQ(errorBoxes().size(), size_t(damaged));
    });
    stage.endAt(4.1);
    EXPECT_EQ(stage.run().failure, "");
}
INSTANTIATE_TEST_SUITE_P(, NewStart, testing::Bool());

TEST(Saving, AGameWhoseProgressIsNonsenseBeginsWithTheFirstMission) {
    std::string file = savegameWith({"missionsWon", "outcome"}, 2);
    constexpr size_t tagsHighByte = 9;
    file[tagsHighByte] = '\xA0';  // a fraction, and next to nothing
    Stage stage(realGame("1.5 click 520 140\n2 click 150 112\n2.3 key Enter"));
    stage.put("savegame/saveg00.sav", file);
    stage.at(4, [] { EXPECT_EQ(::debrief().title, "First Watch"); });
    stage.endAt(4.1);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Menu, TheLastVictoryLeadsToTheCredits) {
    Stage stage(
        realGame("1.5 click 520 140\n2 click 150 112\n2.3 key Enter\n"
                 "3.3 click 520 227\n4.3 click 520 227"));
    const Bytes victory =
        make::assembleScript("import var outcome\noutcome = 1\nexit", "ledger.script").code;
    stage.put("savegame/saveg00.sav", savegameWith({"missionsWon", "outcome"}, 2));
    stage.put("scripts/ledger.int", std::string(victory.begin(), victory.end()));
    stage.put("gfx/credits/main.txt", "1 2 20 40 The column follows at once\n");
    stage.shoot(8.5, [](const Picture32& shown) {
        const auto isWhite = [](Tint seen) {
            return std::min({seen.red, seen.green, seen.blue}) > 200;
        };
        EXPECT_TRUE(movieIsPlaying());
        EXPECT_GT(countPixels(shown, {20, 200, 250, 150}, isWhite), 100) << "the column";
    });
    stage.endAt(8.6);
    EXPECT_EQ(stage.run().failure, "");
}

// --- The frame of a mission

TEST(MissionFrame, RestartsAndEndsWithThePlayersDeath) {
    Stage stage(
        Stage::Source{R"(
        critical proc die { blowShipUp(shipFindByIndex("player")) }
        after 3 do die
        include "shared/shortgame.script")",
                      "1.5 click 520 111\n2.4 key O\n2.7 key Esc\n3 click 520 169\n3.3 key C\n"
                      "17 click 520 285"});
    Ref<Ship> first;
    stage.at(2.6, [&] {
        EXPECT_TRUE(first = shipGetPlayer());
        EXPECT_EQ(hudReadTimedTexts(0).first, "Mission Objectives");
        EXPECT_EQ(teamGetRelationship(1, teamGetNeutral()), teamNeutral);
        EXPECT_EQ(teamGetRelationship(1, teamGetEnemy()), teamEnemy);
    });
    stage.at(4.6, [&] {
        EXPECT_TRUE(!first && shipGetPlayer());
        EXPECT_EQ(hudReadTimedTexts(0).first, "The Raider");
        shipGetPlayer()->crew->count[int(PeopleKind::dead)] = 3;
        damageStatsReplay(
            {.source = shipGetPlayer(), .target = shipTargetShip(shipGetPlayer()), .amount = 5000});
    });
    stage.at(16.8, [] {
        EXPECT_EQ(feShownScreen(), FeScreen::debrief);
        EXPECT_FALSE(feScreenEnabled(save));
        EXPECT_EQ(musicCurrentSong(), 26) << "the title's";
        ASSERT_EQ(objectivesLines().size(), 1u);
        EXPECT_EQ(objectivesLines()[0].text, "Stop the raider (FAILED)");
        EXPECT_GE(textLeadingInt(::debrief().names[1]), 5000) << "done by the player";
        EXPECT_LT(textLeadingInt(::debrief().names[2]), 5000) << "done to him";
        EXPECT_EQ(::debrief().names[3], "0%");
        EXPECT_EQ(::debrief().names[4].substr(0, 3), "0:0");
        EXPECT_EQ(::debrief().names[5], "3") << "of the crew, before the end";
        EXPECT_EQ(::debrief().names[6], "0") << "of the marines";
        EXPECT_EQ(exported("missionsWon"), 0);
    });
    stage.at(18.5, [] { EXPECT_TRUE(shipGetPlayer() && !feMainMenuActive()); });
    stage.endAt(18.6);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(MissionFrame, WhoeverLeavesALostMissionNeedNotHearItsEnd) {
    Stage stage(Stage::Source{R"(
        critical proc die { blowShipUp(shipFindByIndex("player")) }
        after 3 do die
        include "shared/shortgame.script")",
                              "1.5 click 520 111\n5 key Esc\n5.5 click 520 198\n5.9 click 200 410\n"
                              "8 click 520 256\n8.3 click 200 410"});
    stage.at(4.9, [] { EXPECT_TRUE(mainIsMissionLoaded() && !feMainMenuActive()); });
    stage.at(7.5, [] {
        EXPECT_EQ(feShownScreen(), FeScreen::debrief);
        EXPECT_EQ(exported("outcome"), 2);
    });
    stage.at(9.9, [] {
        EXPECT_EQ(feShownScreen(), title);
        EXPECT_EQ(musicCurrentSong(), 26) << "the title's, after QUIT";
    });
    stage.endAt(10);
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
