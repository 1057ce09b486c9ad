// The controls in the running game.
#include "base/text.h"
#include "engine3d/camera.h"
#include "game/core/clock.h"
#include "game/core/forcefeedback.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/debugmenus.h"
#include "game/hud/keys/scriptmenu.h"
#include "game/hud/keys/steering.h"
#include "game/hud/letterbox.h"
#include "game/hud/verbal/engine.h"
#include "game/shell/design/painttool.h"
#include "game/shell/mainview.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/load/damageareas.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/station/station.h"
#include "game/zrnet/chat.h"
#include "platform/fakes.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <gmock/gmock.h>

namespace {

using testing::Contains;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

Stage::Source range(std::string script, std::string cues = {}) {
    return {
        "include \"shared/gunnery.script\"\nopenRange()\ntakeOver(\"Varkesh Cruiser\")\n"
        "ahead = target(\"Dask Cruiser\", 0, 0, 2000)\n" +
            script + "\nwait 60000",
        std::move(cues)};
}

TEST(FlightKeys, ActInTheNextFrameRestInAPauseAndActAgainAfterIt) {
    Stage stage(range("", "1 key Right 0.2\n2.2 key Left 1\n3.5 key Right 0.2"));
    const auto rate = [] { return shipGetPlayer()->angularVelocity[1]; };
    double missionTime = 0;
    stage.at(1.02, [&] { EXPECT_GT(rate(), 0); });
    stage.at(2, [&] {
        EXPECT_EQ(rate(), 0);
        missionTime = clockGetMissionTime();
        mainSetPaused(1);
    });
    stage.at(3.4, [&] {
        EXPECT_EQ(rate(), 0);
        mainSetPaused(0);
        EXPECT_NEAR(clockGetMissionTime(), missionTime, 0.1);
    });
    stage.at(3.6, [&] { EXPECT_GT(rate(), 0); });
    stage.at(4.2, [&] { EXPECT_EQ(rate(), 0); });
    stage.endAt(4.3);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, TheKeyOfAWeaponThatTheShipLacksTellsSoAndLeavesTheMenusOpen) {
    Stage stage(range("", "1 key Space\n2 key R 2\n3 key 7\n4.1 key R"));
    stage.at(1.3, [] { EXPECT_FALSE(verbalShowsNotice()); });
    stage.at(2.3, [] { EXPECT_TRUE(verbalShowsNotice()); });
    stage.at(3.3, [] { EXPECT_TRUE(verbalMenuIsOpen()); });
    stage.at(4.3, [] { EXPECT_TRUE(verbalMenuIsOpen()); });
    stage.endAt(4.4);
    EXPECT_EQ(stage.run().failure, "");
}

void wreck(const char* name, float loss = 1) {
    Resource* const system = shipFindResource(shipGetPlayer(), name);
    resourceTakeDamage(system, loss / system->damageModifier);
}

TEST(FlightKeys, TellWhyTheyFail) {
    struct Case {
        void (*happens)();
        const char *key, *words;
    };
    constexpr Case cases[] = {
        {[] { shipGetPlayer()->weaponGroups[1].ammunition = 0; }, "F",
         "That weapon has no ammunition left."},
        {[] {
             shipGetPlayer()->flags2.set(ShipState2::gunnery);
             shipPlaceAt(shipTargetShip(shipGetPlayer()), {3000, 0, 0});
         },
         "V", "That weapon doesn't point there."},
        {[] {
             shipGetPlayer()->flags2.clear(ShipState2::gunnery);
             wreck("Fwd Phasers");
         },
         "Space", "That weapon is wrecked."},
        {[] { resourceTurnOff(shipGetPlayer()->impulse); }, "W",
         "The impulse drive has no power: 1 3 1 shares it out."},
        {[] { wreck("Impulse", 0.95f); }, "S", "The impulse drive needs repairs."},
        {[] { wreck("Warp"); }, "V",
         "Our generators are too damaged for that: 1 4 3 mends them first."},
        {[] { wreck("Impulse"); }, "W", "We have no impulse drive."},
        {[] { wreck("Tractor Beam"); }, "Y", "We have no tractor beam."},
    };
    std::string keys;
    for (int second = 0; const Case& each : cases)
        keys += textFormat("%d.3 key %s\n", ++second, each.key);
    Stage stage(range("shipsettarget(gun, ahead)", keys));
    for (int second = 0; const Case& each : cases) {
        stage.at(++second, each.happens);
        stage.at(second + 0.5, [each] { EXPECT_EQ(verbalBreadcrumb(), each.words); });
    }
    stage.endAt(std::size(cases) + 0.6);
    EXPECT_EQ(stage.run().failure, "");
}

// Whoever follows it can use the key. Only too badly hurt generators leave no order that helps.
TEST(FlightKeys, TheAdviceForWhatHasNoPowerHelps) {
    struct Case {
        float generators;  // how much is left of them; the drive itself stays usable
        int before;        // an order
        const char *key, *words;
        int advised;
        bool helps = true;
    };
    constexpr const char *moreForGuns = "That weapon has no power: 1 3 2 gives the guns more.",
                         *chooseOne =
                             "There isn't power for every weapon: 7 4 charges the one "
                             "that you choose.",
                         *tooDamaged =
                             "Our generators are too damaged for that: 1 4 3 mends them first.";
    constexpr Case cases[] = {
        {1, 135, "V", moreForGuns, 132},
        {0.5f, 132, "V", chooseOne, 74522},
        {0.2f, 132, "Space", chooseOne, 74222},
        {0.02f, 132, "Space", tooDamaged, 74222, false},
        {0.15f, 137, "W", "The impulse drive has no power: 1 3 1 shares it out.", 131},
        {0.02f, 131, "W", tooDamaged, 131, false},
    };
    constexpr int seconds = 4;
    const auto give = [](int code) {
        verbalMenuSelect(10);
        verbalMenuTimeout();
        for (const char digit : std::to_string(code)) verbalMenuSelect(digit - '0');
    };
    std::string keys;
    for (int start = 1; const Case& each : cases) {
        keys += textFormat("%d.5 key %s\n%d.7 key %s\n", start + 1, each.key, start + 3, each.key);
        start += seconds;
    }
    Stage stage(range("shipsettarget(gun, ahead)\nshipSetInvulnerable(ahead, 1)", keys));
    for (double start = 1; const Case& each : cases) {
        stage.at(start, [&] {
            Ship& own = *shipGetPlayer();
            own.repairSpeedFactor = 0;
            own.warp->efficiency = own.auxiliary->efficiency = each.generators;
            own.impulse->efficiency = std::max(each.generators, 0.2f);
            give(each.before);
            if (each.key == std::string_view("W")) resourceTurnOff(own.impulse);
        });
        stage.at(start + 1.7, [&] {
            EXPECT_EQ(verbalBreadcrumb(), each.words) << each.generators << each.key;
            give(each.advised);
        });
        stage.at(start + 3.9, [&] {
            EXPECT_EQ(verbalShowsNotice(), !each.helps) << each.generators << each.key;
        });
        start += seconds;
    }
    stage.endAt(1 + seconds * std::size(cases));
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, ASignIsNamedAndActsAsItStandsOnThePlayersKeyboard) {
    constexpr uint8_t exclamation = 0x35;  // where others have the slash
    Stage stage(range(""));
    int before = 0;
    stage.at(0.5, [&] {
        EXPECT_EQ(keyfuncButtonName(keyfuncFindButton("?")), "?");
        stage.input().signs = {{0x0C, ')'}, {0x28, 249}, {exclamation, '!'}};
        EXPECT_EQ(keyfuncButtonName(keyfuncFindButton("?")), "!");
        keyfuncAssignButton(keyfuncFindButton("?"), keyfuncFindFunction("CycleSensorRange"));
        EXPECT_EQ(keyfuncNameKeys("Range: {CycleSensorRange}"), "Range: !");
        before = shipGetPlayer()->scanMode;
        stage.input().type(exclamation);
    });
    stage.at(0.7, [&] { EXPECT_NE(shipGetPlayer()->scanMode, before); });
    stage.endAt(0.8);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, ASignThatThePlayerHasSetDoesNothingElse) {
    constexpr uint8_t minus = 0x0C, slash = 0x35, keypadMinus = 0x4A;
    Stage stage(range(""));
    const auto set = [](const char* button) {
        keyfuncAssignButton(keyfuncFindButton(button), keyfuncFindFunction("CycleSensorRange"));
    };
    int before = 0;
    const auto expectRange = [&before](bool changes) {
        EXPECT_EQ(shipGetPlayer()->scanMode != before, changes);
        before = shipGetPlayer()->scanMode;
    };
    stage.at(0.5, [&] {
        before = shipGetPlayer()->scanMode;
        shipDismissTarget(shipGetPlayer());
        set("?");
        stage.input().type(slash);
    });
    stage.at(0.7, [&] {
        expectRange(true);
        EXPECT_FALSE(shipTargetShip(shipGetPlayer())) << "which the slash chooses otherwise";
        set("_");
        stage.input().type(minus);
    });
    stage.at(0.9, [&] {
        expectRange(true);
        stage.input().press(keypadMinus);
    });
    stage.at(1.1, [&] {
        expectRange(false);
        stage.input().release(keypadMinus);
        set("Z");
        stage.input().type(slash);
    });
    stage.at(1.3, [&] {
        EXPECT_TRUE(shipTargetShip(shipGetPlayer()));
        shipDismissTarget(shipGetPlayer());
        keyfuncAssignButton(keyfuncFindButton("?"), keyfuncFindFunction("RollLeft"));
        stage.input().press(slash);
    });
    stage.at(1.5, [&] {
        EXPECT_NE(shipGetPlayer()->angularVelocity[2], 0);
        EXPECT_FALSE(shipTargetShip(shipGetPlayer()));
        stage.input().release(slash);
        stage.input().type(slash);  // within a frame
    });
    stage.at(1.6, [] { EXPECT_FALSE(shipTargetShip(shipGetPlayer())); });
    stage.endAt(1.7);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, AHeldKeyGivesItsOrderOnce) {
    Stage stage(range("",
                      "gamepad\noption joystick = 0 0 0 0 65535 65535 65535 32767 32767 32767\n"
                      "1 key 1 0.57\n3 key U 0.57\n4.5 button 8 0.7"));
    const auto isOn = [](Resource* system) { return system->has(ResourceFlag::switchedOn); };
    Resource* shield = nullptr;
    stage.at(0.9, [&] { shield = shipShieldFacings(shipGetPlayer())[0]; });
    stage.at(1.8, [] { EXPECT_EQ(verbalBreadcrumb(), "Engineer - ") << "1 1 is an order"; });
    bool before = false;
    for (const double second : {3.0, 4.5}) {
        stage.at(second - 0.05, [&] { before = isOn(shield); });
        stage.at(second + 0.2, [&] { EXPECT_NE(isOn(shield), before) << "at once"; });
        stage.at(second + 0.9, [&] { EXPECT_NE(isOn(shield), before) << "and only once"; });
    }
    stage.endAt(5.5);
    EXPECT_EQ(stage.run().failure, "");
}

// Its last repetition may still wait when the key comes up.
TEST(FlightKeys, SoDoesOneThatIsHeldBesideAnotherOnASlowMachine) {
    Stage stage(range("", "0.9 key D 1.5\n1 key 1 0.8"));
    stage.setFrameRate(10);
    stage.at(2.3, [] { EXPECT_EQ(verbalBreadcrumb(), "Engineer - "); });
    stage.endAt(2.6);
    EXPECT_EQ(stage.run().failure, "");
}

// Shift with F8 chooses who hears the line that is being typed, and with F9 a macro is typed in its
// place. That counts also for a Shift key with a use of its own in flight.
TEST(FlightKeys, TheChatsKeysActOnceForEachPressAlsoWhileALineIsTyped) {
    Stage stage(range("",
                      "1 key F9 0.5\n2 key Enter\n3 key Shift 2\n3.2 key F8 0.5\n4 key F9\n"
                      "5.5 key X\n6 key Enter"));
    stage.at(0.5, [] {
        netState().gameActive = true;
        chatSetMacro(0, "AHello");
        keyfuncAssignButton(keyfuncFindButton("LSHIFT"), keyfuncFindFunction("FireAll"));
    });
    stage.at(1.8, [] { EXPECT_THAT(chatLogLines(), testing::ElementsAre(EndsWith("Hello"))); });
    stage.at(6.5, [] { netState().gameActive = false; });
    stage.endAt(6.6);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_THAT(stage.written("options.cfg"), HasSubstr("chat0 = Tx\n"));
}

// Their repetitions come first, and the tapped key is up by then.
TEST(FlightKeys, TheChatHearsATapBesideHeldKeys) {
    Stage stage(range("",
                      "1 key W 3\n1 key D 3\n1 key A 3\n1 key Space 3\n2 key F9 0.02\n"
                      "2.23 key F9 0.02\n2.46 key F9 0.02\n2.69 key F9 0.02\n"));
    stage.at(0.5, [] {
        netState().gameActive = true;
        chatSetMacro(0, "AHello");
    });
    stage.at(3.5, [] {
        EXPECT_EQ(chatLogLines().size(), 4u);
        netState().gameActive = false;
    });
    stage.endAt(3.6);
    EXPECT_EQ(stage.run().failure, "");
}

// One repetition of the D is due in the very frame of the Enter.
TEST(FlightKeys, KeysThatAreHeldAsTheChatOpensOrClosesAreNotTypedAgain) {
    Stage stage(range("", "1 key D 1.5\n2.01 key Enter\n3 key X\n4 key Enter 0.55"));
    stage.at(0.5, [] { netState().gameActive = true; });
    stage.at(4.7, [] {
        EXPECT_THAT(chatLogLines(), testing::ElementsAre(EndsWith(": x")));
        EXPECT_FALSE(chatIsEntryMode());
        netState().gameActive = false;
    });
    stage.endAt(4.8);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, EscLeadsToTheMenuWhileTheShipTumbles) {
    Stage stage(range(R"(
        SetExitMissionCallback(finish)
        op_AICommandWith1Arg("breakdown", gun))",
                      "limit 5\n2 key Esc"));
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, EscClosesTheReasonOfAGreyedOrderFirst) {
    Stage stage(range("SetExitMissionCallback(finish)",
                      "limit 6\n2 key 2\n2.2 key 1\n3 key Esc 0.8\n5 key Esc"));
    stage.at(2.9, [] { EXPECT_TRUE(verbalShowsNotice()); });
    stage.at(4, [] { EXPECT_FALSE(verbalShowsNotice()); });
    bool goesOn = false;
    stage.at(4.9, [&] { goesOn = true; });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_TRUE(goesOn) << "though the key was held";
}

TEST(FlightKeys, ModifiersAndEnterServeLikeOtherKeys) {
    constexpr uint8_t leftCtrl = 0x1D, enter = 0x1C, seven = 0x08;
    Stage stage(range(""));
    const auto set = [](const char* button, const char* function) {
        keyfuncAssignButton(keyfuncFindButton(button), keyfuncFindFunction(function));
    };
    int before = 0;
    stage.at(0.5, [&] {
        before = shipGetPlayer()->scanMode;
        set("LCTRL", "RollLeft");
        set("ENTER", "CycleSensorRange");
        stage.input().type(enter);
    });
    stage.at(0.7, [&] {
        EXPECT_NE(shipGetPlayer()->scanMode, before);
        stage.input().press(leftCtrl);
        stage.input().type(seven);
    });
    stage.at(0.9, [&] {
        EXPECT_NE(shipGetPlayer()->angularVelocity[2], 0);
        EXPECT_EQ(verbalBreadcrumb(), "Weapons - ");
        stage.input().release(leftCtrl);
    });
    stage.endAt(1);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, AHeldStickLetsGoWhenASceneBegins) {
    Stage stage(range("",
                      "gamepad\noption joystick = 0 0 0 0 65535 65535 65535 32767 32767 32767\n"
                      "0.5 stick 1 0 0"));
    const auto rate = [] { return shipGetPlayer()->angularVelocity[1]; };
    stage.at(1, [&] {
        EXPECT_GT(rate(), 0);
        hudMessagesStart();
    });
    stage.at(2, [&] {
        EXPECT_EQ(rate(), 0);
        hudClearTimedMessages();
    });
    stage.at(2.1, [&] { EXPECT_GT(rate(), 0); });
    stage.endAt(2.2);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(FlightKeys, ATurnDiesDownAtAStation) {
    Stage stage(range("", "0.5 key Right 0.8\n1 key 9\n1.2 key 1\n3 key Esc"));
    const auto rate = [] { return shipGetPlayer()->angularVelocity[1]; };
    stage.at(0.9, [] { mainSetInterfaceSlowdown(0); });
    stage.at(1.15, [&] { EXPECT_GT(rate(), 0); });
    stage.at(2.5, [&] {
        EXPECT_TRUE(stationIsActive());
        EXPECT_EQ(rate(), 0);
    });
    stage.endAt(3.3);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(ScriptKeyMenu, TakesTenKeysRunsTheChosenOneAndCloses) {
    Stage stage(range(R"(var fitted = 0
var chosen = 0
critical {
    scriptkeystart("Flares")
    for i = 1 to 11 { fitted += scriptkeyadd(64 + i, "Flare", light, i, 0, 0, 0) }
}
proc light(number) { chosen = chosen * 10 + number }
wait 1000
expect(fitted == 10, "ten to fit")
expect(chosen == 3, "only the third to be lit")
scriptkeystart("Nothing"))",
                      "0.6 key C\n0.8 key C\n1.8 key Esc"));
    for (const auto& [second, open] :
         {std::pair{0.5, true}, {0.7, false}, {1.7, true}, {1.9, false}})
        stage.at(second, [second = second, open = open] {
            EXPECT_EQ(keyScriptMenuIsOpen(), open) << second;
        });
    stage.endAt(2);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(ForceFeedback, ShotsTheTractorBeamAndBlastsReachTheDevice) {
    Stage stage(
        range("setTeamRelationship(1, 2, neutrals)\nshipsettarget(gun, ahead)\nwait "
              "1000\nmanualtractoron(gun, ahead)\n"
              "wait 1000\nmanualtractoroff(gun)\nwait 500\nblowShipUp(ahead)",
              "0.5 key Space"));
    std::vector<std::string> log;
    stage.at(0.3, [&] {
        stage.input().forceLog = &log;
        EXPECT_EQ(FFInit(), 0);
        EXPECT_EQ(log.size(), 9u);  // seven of the file, the pull, and the resistance's start
    });
    stage.at(0.9, [&] { EXPECT_THAT(log, Contains("start 0 times 1")); });
    stage.at(1.9, [&] { EXPECT_THAT(log, Contains(StartsWith("update 7"))); });
    stage.at(2.4, [&] { EXPECT_EQ(log.back(), "stop 7"); });
    stage.endAt(9);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_THAT(log, Contains("start 2 times 1"));
    EXPECT_EQ(log.back(), "close");
}

void choose(std::initializer_list<int> slots) {
    keyDebugMenuReset();
    for (const int slot : slots) keyDebugMenuRun(slot);
}

TEST(DebugMenus, AreReachedByABindingFileAndLeftStepByStep) {
    Stage stage(range("", "0.3 key J\n0.4 key K\n0.6 key Esc\n0.8 key Esc\n1 key Esc"));
    stage.put("custom.kbf", "1 106 10\n1 107 1\n1 27 40\n");
    for (const auto& [second, title] :
         {std::pair{0.5, "Navigation"}, {0.7, "Main menu"}, {0.9, "Cheat menu"}})
        stage.at(second, [title = title] { EXPECT_EQ(keyDebugMenuTitle(), title); });
    stage.shoot(0.55, [](const Picture32& picture) {
        const auto isCyan = [](uint32_t pixel) { return (pixel & 0xE08080) == 0x008080; };
        EXPECT_GT(std::ranges::count_if(picture.pixels, isCyan), 300);
    });
    const SceneVerdict verdict = stage.run();  // the third Esc leaves the mission
    EXPECT_EQ(verdict.failure, "");
    EXPECT_LT(verdict.gameSeconds, 2);
}

TEST(DebugMenus, ActOnThePlayerHisTargetAndTheView) {
    Stage stage(range("",
                      "1.2 key 9\n1.3 key 9\n1.4 key Enter\n"
                      "2.2 key W\n2.3 key A\n2.4 key R\n2.5 key P\n2.6 key Enter"));
    stage.at(0.3, [] {
        Ship* const player = shipGetPlayer();
        Ship* const other = shipTargetShip(player) ? shipTargetShip(player) : shipGetNext(player);
        shipClearTarget(player);
        for (const int needsTarget : {5, 12, 14}) choose({needsTarget});
        choose({10, 3, 11});
        EXPECT_EQ(keyDebugMenuTitle(), "Weapons");

        shipSetTargetObject(player, other);
        keyDebugMenuRun(11);
        const std::string first = keyDebugMenuText(0);
        keyDebugMenuRun(0);
        ASSERT_TRUE(shipGetSubtargetResource(player));
        EXPECT_EQ(shipGetSubtargetResource(player)->name, first);
        EXPECT_EQ(keyDebugMenuText(10), "Nothing");

        cameraSetCurrent(mainViewCamera());
        cameraSetFov(mainViewCamera(), 0.4f);
        choose({9});
        EXPECT_FLOAT_EQ(mainViewCamera()->fov, 0.3926991f);
        choose({4});
        EXPECT_TRUE(mainIsPaused());
        choose({4});
        EXPECT_FALSE(mainIsPaused());
    });
    stage.at(1, [] {
        choose({6, 4});
        EXPECT_EQ(shipGetTeam(shipGetPlayer()), 1);  // there is no team 99
    });
    stage.at(2, [] {
        choose({14});
        EXPECT_EQ(shipTargetShip(shipGetPlayer())->warp->efficiency, 0);
    });
    stage.endAt(3);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(DebugMenus, PaintIsSavedWithOneAreaForEachSetOfSystems) {
    Stage stage(range(""));
    size_t areas = 0;
    stage.at(0.3, [&] {
        areas = shipGetPlayer()->damageAreas.size();
        mainSetEditShip(shipGetPlayer());
        choose({11, 0});
    });
    stage.at(0.5, [&] {
        const size_t polygons = shipGetPlayer()->damageAreas.size();
        ASSERT_GT(polygons, areas);
        keyDebugMenuRun(1);
        EXPECT_EQ(shipGetPlayer()->damageAreas.size(), polygons);
        keyDebugMenuRun(0);
        setupDamageAreas(shipGetPlayer());
        EXPECT_GT(shipGetPlayer()->damageAreas.size(), 0u);
        EXPECT_LE(shipGetPlayer()->damageAreas.size(), areas);
    });
    stage.endAt(0.7);
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
