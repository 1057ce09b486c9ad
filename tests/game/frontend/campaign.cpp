// The campaign and the quick battle. The scene "campaign" plays the former through, and the scenes
// "astray-..." play it wrong.
#include "base/text.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/order/lookup.h"
#include "game/core/clock.h"
#include "game/frontend/debrief.h"
#include "game/frontend/menu/reports.h"
#include "game/hud/multidisplay.h"
#include "game/hud/spoken.h"
#include "game/hud/verbal/engine.h"
#include "game/resource/marines.h"
#include "game/script/exports.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/navobjectives.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/resource.h"
#include "game/sound/music.h"
#include "platform/process.h"
#include "tools/formats/files.h"
#include "tools/script/assembler.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <regex>
#include <set>

namespace {

using testing::HasSubstr;
using testing::StartsWith;

std::filesystem::path sources() {
    return std::filesystem::path(programFile()).parent_path() / "sources";
}

// All that its missions say.
std::string readMissions() {
    std::string scripts;
    for (const char* const name :
         {"watch", "light", "ledger", "shared/story", "shared/mission", "shared/reports"})
        scripts += make::readText(sources() / "scripts" / (std::string(name) + ".script"));
    return scripts;
}

TEST(Campaign, SpeaksTheWordsThatItShows) {
    const std::string scripts = readMissions();
    const std::string spoken = make::readText(sources() / "voices/story.txt");
    int lines = 0;
    for (const std::string_view line : textSplit(spoken, '\n')) {
        const auto fields = textSplit(line, ':');
        if (fields.size() < 3) continue;
        const std::string name = '"' + std::string(fields[0]) + '"';
        const std::string_view words = line.substr(size_t(fields[2].data() - line.data()) + 1);
        for (size_t voice = scripts.find(name); voice != scripts.npos;
             voice = scripts.find(name, voice + 1)) {
            const size_t start = scripts.rfind('\n', voice);
            EXPECT_NE(scripts.substr(start, scripts.find('\n', voice) - start).find(words),
                      scripts.npos)
                << line;
            ++lines;
        }
    }
    EXPECT_GT(lines, 40);
}

// What the officers' menus call the order. Its digits have blanks between them.
std::string captionOf(std::string_view digits) {
    std::string caption;
    VerbalMenu menu = verbalRootMenu();
    for (const std::string_view digit : textSplit(digits, ' ')) {
        const auto line = size_t(digit[0] - '1');
        if (line >= menu.size()) return "nothing";
        caption = menu[line].text;
        menu = menu[line].builder ? menu[line].builder(*shipGetPlayer()) : VerbalMenu();
    }
    return caption;
}

// A part of what the player reads beside an order's digits, and what these have to do.
constexpr std::pair<std::string_view, std::string_view> namedOrders[] = {
    {"Weapons station", "Goto Weapons"},
    {"Engineering", "Goto Engineering"},
    {"or at the helm", "Goto Helm"},
    {"or at the station: 9 6", "Goto Science"},
    {"or at the station: 9 4", "Goto Security"},
    {"or at the station: 9 3", "Goto Communications"},
    {"Library", "Goto Library"},
    {"Raise shields", "Raise Shields"},
    {"Warp to target", "Warp To Target"},
    {"ursue", "Pursue Target"},
    {"Launch a probe", "Launch Probe at Target"},
    {"Tractor power", "to Minimum"},
    {"Sick bay", "Medical Emergency"},
    {"attack my target", "Attack my target"},
    {"Escorts: form up", "Form up"},
    {"Escorts: attack", "Break and attack"},
    {"Escorts: capture him", "Capture my target"},
    {"or escorts", "Capture my target"},
    {"Stay on this target", "Lock Target"},
    {"Damage control", "to 10% Total Ship Power"},
    {"Send all marines", "Capture Ship"},
    {"Sensors on", "Deactivate Sensor Array"},  // a switch: the menu offers the opposite
    {"Unlock your target", "Lock Target"},
    {"Transporter power", "to Minimum"},
    {"Transporters", "Activate Transporters"},
    {"throw them out", "to 10% Total Ship Power"},
    {"shares out the power", "Standard"},
    {"quarter speed", "1/4 Impulse"},
};

TEST(Campaign, NamesTheOrdersThatItMeans) {
    const std::regex quoted("\"([^\"]*)\""), order("\\d( \\d)+"), onlyKeys("(\\{\\w+\\} )?[\\d ]+");
    const std::string scripts = readMissions();
    Stage stage("commands");
    stage.at(2, [&] {
        std::string words;
        int orders = 0;
        for (std::sregex_iterator text(scripts.begin(), scripts.end(), quoted), end; text != end;
             ++text) {
            const std::string shown = (*text)[1];
            if (!std::regex_match(shown, onlyKeys)) words = shown;
            std::smatch digits;
            if (!std::regex_search(shown, digits, order)) continue;
            // Where these lead depends on the place. The test pilot follows them.
            if (digits[0].str().starts_with("2 1") || digits[0].str().starts_with("2 2")) continue;
            const auto named = std::ranges::find_if(
                namedOrders, [&](const auto& one) { return words.find(one.first) != words.npos; });
            ASSERT_NE(named, std::end(namedOrders)) << words;
            EXPECT_EQ(captionOf(digits[0].str()), named->second) << words;
            ++orders;
        }
        EXPECT_GT(orders, 25);
    });
    stage.endAt(2.1);
    EXPECT_EQ(stage.run().failure, "");
}

// A mission. After six seconds the script goes on, and has the player's ship as "player".
Stage::Source mission(const std::string& name, const std::string& script, const std::string& cues,
                      int outcome = 0) {
    return {R"(
        include "shared/verdict.script"
        export var outcome = 0
        export var duelIsNext = 1
        export var nolvariIsFriend = 1
        export var captinScore = 50
        export var engineerScore = 50
        export var weaponsOfficerScore = 50
        export var helmsmanScore = 50
        export var scienceofficerScore = 50
        export var commofficerScore = 50
        createwindow("fullscreen", 0, 0, 640, 480)
        critical {
            setNeutralTeam(15)
            for team = 0 to 13 { setTeamRelationship(team, 14, 2); setTeamRelationship(14, team, 2) }
        }
        launch ")" +
                name + R"(.int"
        wait 6000
        var player = shipFindByIndex("player")
        )" + script +
                textFormat("\nexpect(outcome == %d, \"outcome %d, not \" + outcome)\nfinish()",
                           outcome, outcome),
            "limit 200\n" + cues};
}

struct Hint {
    double second;
    const char *what, *more;  // the second as far as it matters
};

void expectHints(Stage& stage, std::initializer_list<Hint> hints) {
    for (const Hint& hint : hints)
        stage.at(hint.second, [hint] {
            EXPECT_EQ(hudReadTimedTexts(2).first, hint.what) << hint.second;
            EXPECT_THAT(hudReadTimedTexts(3).first, StartsWith(hint.more)) << hint.second;
        });
    EXPECT_EQ(stage.run().failure, "");
}

// He looks at the sun, locks it, and then finds an enemy of his own.
TEST(Campaign, AGlanceEndsButALockAndAnEnemyStay) {
    Stage stage(mission("watch", R"(
        shipSetInvulnerable(player, 1)
        wait 24000
        critical {
            var other = loadship("Crysand Freighter")
            shipSetJamTeam(other, 14)
            moveto(other, "Orrowen", -1)
            moveToOffset(other, player, 0, 3000, 9000)
            shipsettarget(player, other)
        }
        wait 8000
        expect(shipgettarget(player) == other, "an enemy to stay his target"))",
                        "8 key 8\n8.3 key 6\n8.6 key 4\n9 key Tab\n"
                        "18 key Tab\n19 key 8\n19.3 key 3\n26 key 8\n26.3 key 3\n"));
    const auto target = [] { return shipTargetShip(shipGetPlayer())->name; };
    stage.at(12, [&] { EXPECT_NE(target(), "Kept Anyway"); });
    stage.at(15, [&] { EXPECT_EQ(target(), "Kept Anyway"); });
    stage.at(25, [&] { EXPECT_NE(target(), "Kept Anyway"); });
    stage.at(28, [&] { EXPECT_EQ(target(), "Kept Anyway"); });
    expectHints(stage, {{17, "Half his hull will do", ""}, {25, "Unlock your target", ""}});
}

TEST(Campaign, TheDuelsHintsKnowWhoAims) {
    Stage stage(mission("watch", "shipSetInvulnerable(player, 1)\nwait 44000",
                        "20 key G\n24 key 2\n24.3 key 6\n24.6 key 2\n"));
    expectHints(stage, {{18, "Half his hull will do", "keep him ahead"},
                        {23, "Pursue him", "you fire"},
                        {48, "Half his hull will do", "you fire, the helm flies"}});
}

// The first mission from its begin.
Stage::Source lessons(const std::string& script, const std::string& cues) {
    Stage::Source source = mission("watch", script, cues);
    const std::string_view returns = "duelIsNext = 1";
    source.text.replace(source.text.find(returns), returns.size(), "duelIsNext = 0");
    return source;
}

// Were it one before he presses the key, that would do nothing that he sees. And while the Dask is
// still far away, his picture doesn't flash.
TEST(Campaign, TheFirstTargetIsThePlayersOwn) {
    Stage stage(lessons(R"(
        wait 8000
        deleteobject(findobj("Spare Parts"))
        wait 26000)",
                        "2 key Esc\n4 key W 2\n12 key T\n"));
    std::vector<std::string> targets;
    bool wasWithout = true;
    stage.everyFrame([&] {
        const Ship* const target = shipTargetShip(shipGetPlayer());
        if (target && (wasWithout || targets.back() != target->name))
            targets.push_back(target->name);
        wasWithout = !target;
    });
    stage.at(11.9, [&] {
        EXPECT_EQ(hudReadTimedTexts(2).first, "Target the wreck");
        EXPECT_THAT(targets, testing::IsEmpty());
        EXPECT_TRUE(shipGetPlayer()->flags.has(ShipState::invulnerable)) << "in a lesson";
    });
    stage.at(39, [] { EXPECT_FALSE(shipGetPlayer()->flags.has(ShipState::invulnerable)); });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_THAT(targets, testing::ElementsAre("Spare Parts", "Kept Anyway"));
}

// The Dask leaves while he looks at a planet, and the order for a target would lead there.
TEST(Campaign, WhoeverLooksElsewhereFindsTheDask) {
    Stage stage(lessons(R"(
        wait 2000
        deleteobject(findobj("Spare Parts"))
        wait 15000
        var dask = findobj("Kept Anyway")
        while getShipDistance(player, dask) < 100000 { wait 250 }
        shipsettarget(player, findobj("Varkesh Prime"))
        wait 12000)",
                        "2 key Esc\n18 key U\n"));
    std::set<std::string> hints;
    stage.everyFrame([&] {
        const std::string hint = hudReadTimedTexts(2).first;
        const Ship* const target = shipTargetShip(shipGetPlayer());
        if (hint.starts_with("Warp")) hints.insert(hint + (target ? ": " + target->name : ""));
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_THAT(hints, testing::Contains("Warp after him: Varkesh Prime"));
    EXPECT_THAT(hints, testing::Not(testing::Contains("Warp to target: Varkesh Prime")));
    EXPECT_THAT(hints, testing::Contains("Warp to target: Kept Anyway"));
}

// And with nothing else.
TEST(Campaign, EachLessonEndsWithWhatItTeaches) {
    Stage stage(lessons("wait 24000", "2 key Esc\n6 key W 2\n12 key T\n18 key Left 0.5\n"));
    const auto hitAt = [&](double second, DamageKind kind) {
        stage.at(second, [kind] {
            shipCallDamageCallbacks(shipListFindByName("Spare Parts"), kind, 5, shipGetPlayer());
        });
    };
    hitAt(22, DamageKind::internal);
    hitAt(26, DamageKind::impact);
    expectHints(stage, {{5.9, "Faster", ""},
                        {11.9, "Target the wreck", ""},
                        {17.9, "Steer", ""},
                        {21.9, "Beams", ""},
                        {25.9, "Torpedo", ""},
                        {29, "", ""}});
}

// He sails under the player's colours then, and half his hull would mean to shoot at one's own.
TEST(Campaign, ADaskWhoseBridgeIsTakenHasLost) {
    Stage stage(mission("watch", R"(
        shipSetJamTeam(findobj("Kept Anyway"), 1)
        wait 1000
        expect(shipGetJamTeam(findobj("Kept Anyway")) == 1, "the prize to stay the player's"))",
                        "", 1));
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_THAT(debrief().blocks.at(0).text, HasSubstr("you bring the ship as well"));
}

// The Nolvari are gone, and she is in reach of the beam.
const std::string closeToFreighter = R"(
    var freighter = findobj("Winter's Light")
    critical {
        moveto(player, "Drumhal", -1)
        moveToOffset(player, freighter, -1000, 0, -12000)
    }
    wait 22000
    deleteobject(findobj("Finder's Right"))
    moveToOffset(player, freighter, 1000, 0, 4000)
    )";

TEST(Campaign, TheWayOutOfTheSunIsTold) {
    Stage stage(mission("light", closeToFreighter + R"(
        wait 11000
        shipsetrelv(player, 0, 3.6, 0, 0)
        wait 3000)",
                        "2 key Esc\n8 key N\n12 key 6\n12.2 key 7\n34 key B\n"
                        "39 key 6\n39.3 key 1\n"));
    expectHints(stage, {{12.9, "The probe is on its way", ""},
                        {33, "Tractor beam", ""},
                        {38, "Away from the sun", "turn left"},
                        {41, "Away from the sun", "at half speed"}});  // without sensors
}

// Whoever has his guns on the Nolvari keeps them there, but his probe would go there too.
TEST(Campaign, TheNextLessonLeavesALockedTarget) {
    Stage stage(mission("light", R"(
        critical {
            moveto(player, "Drumhal", -1)
            moveToOffset(player, findobj("Winter's Light"), -1000, 0, -12000)
        }
        wait 3000
        shipsettarget(player, findobj("Finder's Right"))
        wait 9000
        expect(shipgettarget(player) == findobj("Finder's Right"), "the lock to hold"))",
                        "2 key Esc\n8 key N\n9.4 key 8\n9.7 key 3\n"));
    stage.at(17.2, [] {
        Ship* const freighter = shipListFindByName("Winter's Light");
        shipCallDamageCallbacks(freighter, DamageKind::internal, 5, shipGetPlayer());
    });
    stage.at(17.5, [] {
        EXPECT_THAT(hudListVoiceQueue(), testing::Contains(testing::HasSubstr("that is ours")))
            << "when the player shoots at a friend";
    });
    expectHints(stage, {{9.2, "Scan the freighter", ""}, {17, "Unlock your target", ""}});
}

TEST(Campaign, ThePlanetsAreThereAfterALongEvening) {
    Stage::Source source = mission("watch", R"(
        var way = getShipDistance(player, findobj("Varkesh Prime"))
        expectBetween(way, 100000, 150000, "the way to the planet"))",
                                   "");
    source.text = "getStarDate(288000)\n" + source.text;  // the game has been open for four hours
    Stage stage(std::move(source));
    EXPECT_EQ(stage.run().failure, "");
}

// The AI flies the ship in the first scene, and leaves it without orders for repairs.
TEST(Campaign, DamageControlWorksFromTheBegin) {
    Stage stage(mission("light", R"(
        critical {
            damageShipSys(player, "Impulse", 50)
            throttleResource(player, "DamageControl", 100, 0, 0)
        }
        wait 20000
        expect(getshipstat(player, "Impulse") > 52, "the drive to be repaired"))",
                        "2 key Esc\n"));
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Campaign, NoWarpDriveDrinksThePowerFromTheBegin) {
    Stage stage(mission("light", R"(
        wait 2000
        expect(not getResState(player, "Warp"), "the warp drive to be off"))",
                        "2 key Esc\n"));
    stage.put("macros/vcru00.pmc", "The player's own\nImpulse:1:100:6:0\nWarp:2:100:2\n");
    EXPECT_EQ(stage.run().failure, "");
}

// Those of one ship may go while others are still there.
TEST(Campaign, TheMissionIsLostWithTheBridge) {
    Stage stage(mission("watch", "wait 20000", "2 key Esc\n"));
    const auto saysThat = [](const std::string& words) {
        return testing::Matches(testing::Contains(testing::HasSubstr(words)))(hudListVoiceQueue());
    };
    stage.at(9, [&] {
        Ship* const player = shipGetPlayer();
        Ship* const raider = loadShipSystems("ncru", false, 0, 0, 5e5f);
        BoardingParty* const party = AddBoardingParty(raider, player);
        party->people.count[0] = 40;
        party->targets = {"Bridge"};
        shipCallBoardedCallbacks(player, raider, int(boardingArrived | boardingFirstOrLast));
        shipCallBoardedCallbacks(player, nullptr, int(boardingLeft | boardingFirstOrLast));
        EXPECT_FALSE(saysThat("ours again"));
        player->bridge->charge = 0;
        MarinesOnArrival(player, party);
    });
    stage.at(10, [] { EXPECT_EQ(exportLookupVariable("outcome").number, 2); });
    stage.at(16, [&] {
        EXPECT_TRUE(saysThat("throw them out: 4 2 4") && saysThat("taken the bridge"));
        EXPECT_EQ(exportLookupVariable("duelIsNext").number, 1) << "it goes on there";
    });
    stage.endAt(16.1);
    EXPECT_EQ(stage.run().failure, "");
}

// The tractor beam comes last when power is short, and the key for it only switches it off.
TEST(Campaign, AHurtShipIsToldHowToTow) {
    Stage stage(mission("light", "damageShipSys(player, \"Warp\", 60)" + closeToFreighter + R"(
        wait 11000
        shipDestroyResource(player, "Tractor Beam", 0)
        wait 25000)",
                        "2 key Esc\n8 key N\n12 key 6\n12.2 key 7\n"
                        "34 key 7\n34.3 key 7\n34.6 key 2\n40 key Y\n",
                        2));
    const auto hasWarned = [] {
        return testing::Matches(testing::Contains(testing::HasSubstr("One minute")))(
            hudListVoiceQueue());
    };
    stage.at(29, [] { clockAdvanceMissionTime(100); });
    stage.at(33, [] { EXPECT_EQ(hudReadTimedTexts(2).second, "7 7 2"); });
    stage.at(36, [&] {
        EXPECT_FALSE(hasWarned()) << "of four";
        clockAdvanceMissionTime(80);
    });
    stage.at(38.9, [&] { EXPECT_TRUE(hasWarned()); });
    expectHints(stage, {{33, "Tractor power", ""},
                        {37, "Tractor beam", ""},
                        {41, "The beam is wrecked", "we can't save her"}});
}

// A mission of somebody's own, in a ship that lacks what ours have.
TEST(Campaign, AStoryNeedsNoSensors) {
    Stage stage(mission("watch", "wait 1000", ""));
    const auto scripts = std::filesystem::path(programFile()).parent_path() / "sources/scripts";
    const Bytes story = make::assembleScript(R"(
        include "shared/story.script"
        critical {
            openStory("Adrift")
            takeCommand(loadship("Warp Core"), "Last Ember", "Orrowen")
        }
        playStory()
        critical proc storyStep { hint("Look around", "", "") })",
                                             (scripts / "watch.script").string())
                            .code;
    stage.put("scripts/watch.int", {reinterpret_cast<const char*>(story.data()), story.size()});
    expectHints(stage, {{6, "Look around", ""}});
}

// He wins, restarts it in its last scene, breaks off and goes on.
TEST(Campaign, AVictoryOutlastsARestart) {
    Stage stage(Stage::Source{"include \"../scripts/main.script\"",
                              "1.5 click 520 111\n5 click 520 227\n7 click 520 227\n"});
    const Bytes mission = make::assembleScript(R"(
        import var outcome
        import var duelIsNext           // the only one that a second flight finds changed
        if duelIsNext { outcome = 3; exit }
        outcome = 1
        wait 500
        duelIsNext = 1
        outcome = 4
        exit)",
                                               "watch.script")
                              .code;
    stage.put("scripts/watch.int", {reinterpret_cast<const char*>(mission.data()), mission.size()});
    stage.at(4.5, [] { EXPECT_EQ(exportLookupVariable("outcome").number, 3u); });
    stage.at(9, [] { EXPECT_EQ(exportLookupVariable("missionsWon").number, 1u); });
    stage.endAt(9.1);
    EXPECT_EQ(stage.run().failure, "");
}

// He wins, flies it again, breaks off and goes on.
TEST(Campaign, AWonMissionStaysWon) {
    Stage stage(
        Stage::Source{"include \"../scripts/main.script\"",
                      "1.5 click 520 111\n4 click 520 285\n7 click 520 227\n10 click 520 227\n"});
    const Bytes mission = make::assembleScript(R"(
        import var outcome
        import var duelIsNext           // the only one that a second flight finds changed
        outcome = 1 + 2 * duelIsNext
        duelIsNext = 1
        exit)",
                                               "watch.script")
                              .code;
    stage.put("scripts/watch.int", {reinterpret_cast<const char*>(mission.data()), mission.size()});
    const auto outcome = [] { return exportLookupVariable("outcome").number; };
    stage.at(3.5, [=] { EXPECT_EQ(outcome(), 1u); });
    stage.at(6.5, [=] { EXPECT_EQ(outcome(), 3u); });
    stage.at(13, [] { EXPECT_EQ(exportLookupVariable("missionsWon").number, 1u); });
    stage.endAt(13.1);
    EXPECT_EQ(stage.run().failure, "");
}

const std::string besideTheRaiders = R"(
    critical {
        moveto(player, "Issuvane", -1)
        moveobject(player, 150000, 50000, 440000)
        shipSetInvulnerable(player, 1)
    }
    )";
// They are gone, and the thief has come.
const std::string atIssuvane = besideTheRaiders + R"(
    wait 14000
    critical { for i = 0 to 2 { deleteobject(shipFindByIndex("raider" + i)) } }
    wait 30000
    var thief = findobj("Night Ledger")
    )";

// No spares bring back what is destroyed.
TEST(Campaign, WithoutATransporterTheOthersTakeTheThief) {
    Stage stage(mission("ledger", atIssuvane + R"(
        critical {
            shipDestroyResource(player, "Transporter", 0)
            shipRepairResource(thief, "Hull", 60)
        }
        wait 4000
        for i = 0 to 1 { blowShipUp(shipFindByIndex("wing" + i)) }
        wait 46000)",
                        "2 key Esc\n4 key Esc\n97 key Esc\n", 1));
    std::optional<bool> comesCloaked;
    stage.everyFrame([&] {
        const Ship* const thief = shipListFindByName("Night Ledger");
        if (thief && !comesCloaked) comesCloaked = thief->flags.hasAny(shipCloakStates);
    });
    expectHints(stage, {{53, "Escorts: capture him", "our transporter is wrecked"},
                        {58, "Our transporter is wrecked", "the others are coming"}});
    EXPECT_EQ(comesCloaked, true);
    ASSERT_EQ(objectivesLines().size(), 3u);
    EXPECT_EQ(objectivesLines()[1].text, "Bring the escorts home (FAILED)");
}

TEST(Campaign, WithoutMarinesTheOthersTakeTheThief) {
    Stage stage(mission("ledger", atIssuvane + R"(
        critical {
            shipSetMaxMarines(player, 0)
            shipRepairResource(thief, "Hull", 60)
        }
        wait 8000
        moveToOffset(thief, player, 0, 0, 3000)
        wait 6000
        for i = 0 to 1 { blowShipUp(shipFindByIndex("wing" + i)) }
        wait 6000)",
                        "2 key Esc\n4 key Esc\n53 key 4\n53.3 key 3\n"));
    expectHints(stage, {{63, "Escorts: capture him", "our marines are gone"},
                        {69, "Our marines are gone", "the others are coming"}});
}

// He has looked at the sun, and his targeting list has no ships.
TEST(Campaign, WhoeverHasLostTheFreighterCanTowHerAllTheSame) {
    Stage stage(mission("light", closeToFreighter + R"(
        wait 23000
        expect(isTractoring(player) == freighter, "the freighter to be held"))",
                        "2 key Esc\n8 key N\n12 key 6\n12.2 key 7\n"
                        "34 key 8\n34.3 key 6\n34.6 key 4\n35 key Tab\n36 key 8\n36.3 key 3\n"
                        "39 key 8\n39.3 key 3\n48 key B\n"));
    expectHints(stage, {{33.5, "Tractor beam", ""}, {38, "Unlock your target", ""}});
}

// No marines go to a thief who isn't the player's target.
TEST(Campaign, WhoeverHasLostTheThiefIsToldHowToFindHim) {
    Stage stage(mission("ledger", atIssuvane + R"(
        shipRepairResource(thief, "Hull", 60)
        wait 18000
        shipsettarget(player, shipFindByIndex("wing0"))
        wait 6000)",
                        "2 key Esc\n4 key Esc\n53 key 4\n53.3 key 3\n"
                        "62 key 6\n62.3 key 1\n65 key 6\n65.3 key 1\n"
                        "69 key 8\n69.3 key 3\n"));
    expectHints(stage, {{64, "Sensors on", ""}, {72, "Unlock your target", ""}});
}

// He has done all that the panel asks for in this battle, and switches them off.
TEST(Campaign, WhoeverHasNoSensorsAmongTheRaidersIsTold) {
    Stage stage(mission("ledger", besideTheRaiders + "wait 30000",
                        "2 key Esc\n4 key Esc\n26 key 3\n26.3 key 3\n26.6 key 1\n"
                        "28 key G\n29 key 2\n29.3 key 6\n29.6 key 2\n"
                        "34 key 6\n34.3 key 1\n"));
    expectHints(stage, {{33, "", ""}, {36, "Sensors on", ""}});
}

// The player leaves his burning friends alone with the thief.
TEST(Campaign, TheLastBattleWaitsForThePlayer) {
    Stage stage(mission("ledger", besideTheRaiders + R"(
        wait 54000
        critical { for i = 0 to 2 { deleteobject(shipFindByIndex("raider" + i)) } }
        wait 2000
        var thief = findobj("Night Ledger")
        shipSetInvulnerable(thief, 1)
        wait 26000
        shipRepairResource(player, "Hull", 50)
        wait 2000
        critical {
            moveobject(player, 150000, 50000, 0)
            shipRepairResource(thief, "Hull", 70)
            shipSetInvulnerable(thief, 0)
        }
        wait 30000
        expect(validShipHandle(thief), "the thief not to burn")
        expect(shipGetJamTeam(thief) == 15, "nobody to shoot at him"))",
                        "2 key Esc\n4 key Esc\n4.6 key 3\n4.8 key 3\n5 key 4\n"
                        "9 key 3\n9.3 key 3\n9.6 key 1\n13 key G\n"
                        "54 key 2\n54.3 key 6\n54.6 key 2\n"));
    stage.at(115, [] {
        EXPECT_EQ(hudReadTimedTexts(2).second, "2 2 2");
        const NavObjective* const second = navGetInSystemObjective(shipGetPlayer(), 1);
        ASSERT_TRUE(second);
        EXPECT_EQ(second->displayName, "The Thief");
    });
    expectHints(stage, {{8, "Escorts: attack", ""},
                        {12, "Gunnery chair", ""},
                        {53, "Pursue him", ""},
                        {58, "", ""},
                        {115, "Warp back", ""}});
}

void putBattle(Stage& stage, const std::string& ships, const std::string& places) {
    const auto scripts = std::filesystem::path(programFile()).parent_path() / "sources/scripts";
    const Bytes battle = make::assembleScript("include \"shared/battle.script\"\n" + ships +
                                                  "\nfightBattle(\"Quick Battle\", \"Orrowen\", " +
                                                  places + ")\nexit",
                                              (scripts / "quick.script").string())
                             .code;
    stage.put("scripts/quick.int", {reinterpret_cast<const char*>(battle.data()), battle.size()});
}

void putDuelWithAnAlly(Stage& stage) {
    putBattle(stage, R"(arrayadd(ours, "Varkesh Cruiser"); arrayadd(ours, "Crysand Cruiser")
                        arrayadd(theirs, "Dask Cruiser"))",
              "0, 20000, -20000, 0, 0, 9000");
}

// The player hails the Nolvari and gives one of two answers.
constexpr char atDrumhal[] = R"(
    var freighter = findobj("Winter's Light")
    var nolvari = findobj("Finder's Right")
    critical {
        moveto(player, "Drumhal", -1)
        moveToOffset(player, freighter, -1000, 0, -12000)
    }
    wait 3000
    shipsettarget(player, nolvari)
    wait 20000
    )";
constexpr char share[] = "2 key Esc\n9.5 key H\n16 click 470 308\n25 click 470 308\n35 key Esc\n";
constexpr char threaten[] =
    "2 key Esc\n9.5 key H\n16 click 470 335\n25 click 470 308\n35 key Esc\n";

// What the player did, and what the debriefing makes of it.
struct Ending {
    const char *mission, *deed, *cues;
    int outcome;
    const char* objectives;  // a + for each that was passed, and a - for each that failed
    const char* words;
};
class Endings : public testing::TestWithParam<Ending> {};

TEST_P(Endings, AreToldAsTheyWere) {
    const Ending& ending = GetParam();
    const std::string name = ending.mission;
    const std::string place = name == "light" ? atDrumhal : name == "ledger" ? atIssuvane : "";
    Stage stage(mission(name, place + ending.deed + "\nwait 15000", ending.cues, ending.outcome));
    if (name == "quick") putDuelWithAnAlly(stage);
    stage.at(1, [] { EXPECT_EQ(musicCurrentSong(), 1) << "the calm one"; });
    EXPECT_EQ(stage.run().failure, "");
    std::string objectives;
    for (const ObjectiveBlock& block : debrief().objectives)
        objectives += block.state == 1 ? '+' : '-';
    EXPECT_EQ(objectives, ending.objectives);
    ASSERT_FALSE(debrief().blocks.empty());
    EXPECT_THAT(debrief().blocks[0].text, HasSubstr(ending.words));
}

const Ending endings[] = {
    {"watch", R"(shipRepairResource(findobj("Kept Anyway"), "Hull", 40))", "", 1, "++",
     "The Dask has gone home"},
    {"watch", R"(blowShipUp(findobj("Kept Anyway")))", "", 1, "++", "a dead Dask"},
    {"light", R"(
        expect(shipGetAIPlanName(nolvari), "the Nolvari to leave")
        moveToOffset(freighter, freighter, 0, 0, -40000))",
     share, 1, "++", "nine tenths"},
    {"light", R"(SetMissionDeadline(1))", share, 2, "-+", "has burnt"},
    {"light", R"(
        expect(shipgettarget(nolvari) == player, "the Nolvari to fight")
        shipRepairResource(nolvari, "Hull", 40)
        wait 2000
        moveToOffset(freighter, freighter, 0, 0, -40000))",
     threaten, 1, "+-", "keep the premium"},
    {"ledger", R"(blowShipUp(thief))", "2 key Esc\n4 key Esc\n", 2, "+--", "thief has burnt"},
    {"ledger", R"(
        critical {
            shipDestroyResource(player, "Transporter", 0)
            shipRepairResource(thief, "Hull", 60)
        }
        wait 50000)",
     "2 key Esc\n4 key Esc\n100 key Esc\n", 1, "+++", "back in its vault"},
    {"quick", R"(
        blowShipUp(shipFindByIndex("line11"))
        wait 5000
        blowShipUp(shipFindByIndex("line140")))",
     "", 1, "+-", "The field is ours"},
};
INSTANTIATE_TEST_SUITE_P(, Endings, testing::ValuesIn(endings));

// Whoever flies into a planet is gone at once, and no enemy has fled from him.
TEST(QuickBattle, ALostOneCountsNoEnemyAsBeaten) {
    Stage stage(mission("quick", R"(blowShipUp(shipFindByIndex("line141"))
                                    wait 15000)",
                        "", 2));
    putBattle(stage, R"(arrayadd(ours, "Varkesh Cruiser"); arrayadd(ours, "Crysand Cruiser")
                        arrayadd(theirs, "Dask Cruiser"); arrayadd(theirs, "Crysand Freighter"))",
              "0, 20000, -20000, 0, 0, 9000");
    stage.at(5.9, [] { EXPECT_EQ(hudReadTimedTexts(0).first, "Enemy ships: 2"); });
    stage.at(8, [] {
        EXPECT_EQ(hudReadTimedTexts(0).first, "Enemy ships: 1");
        EXPECT_EQ(shipGetPlayer()->wingmen.size(), 3u) << "the ally and two fighters";
        for (const auto& ship : shipGetPlayer()->wingmen)
            EXPECT_EQ(GetShipCurrentPlanName(ship.get()), "FightPlan") << ship->name;
        shipDie(shipGetPlayer(), 1);
    });
    EXPECT_EQ(stage.run().failure, "");
    ASSERT_EQ(debrief().blocks.size(), 3u);
    EXPECT_EQ(debrief().blocks[1].text, "Enemy ships beaten: 1 of 2.");
    EXPECT_EQ(debrief().blocks[2].text, "Allies lost: 0 of 1.");
}

TEST(QuickBattle, NobodyHasFledFromABaseWhileHeFightsItsEscort) {
    Stage stage(mission("quick", R"(
        critical {
            moveToOffset(shipFindByIndex("line11"), player, 0, 0, 50000)
            moveToOffset(shipFindByIndex("line140"), player, 0, 0, 55000)
        }
        wait 5000)",
                        ""));
    putBattle(stage, R"(arrayadd(ours, "Varkesh Base"); arrayadd(ours, "Varkesh Cruiser")
                        arrayadd(theirs, "Dask Cruiser"))",
              "30000, -10000, 0, 1500, 800, 17000");
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
