#include "base/random.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/renderer.h"
#include "game/ai/motion/emergency.h"
#include "game/core/gamestate.h"
#include "game/hud/colors.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/keys.h"
#include "game/hud/layout.h"
#include "game/hud/multidisplay.h"
#include "game/hud/sensing.h"
#include "game/hud/verbal/engine.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/shell/mainview.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "game/world/spaceview.h"
#include "tests/support/named.h"
#include "tests/support/reading.h"
#include "tests/support/windowsystem.h"
#include "tools/formats/picture.h"
#include "tools/stage/stage.h"
#include "Wbx/color.h"

#include <gtest/gtest.h>

namespace {

struct Size {
    int width, height;
};

int brightPixels(const Picture32& picture, PictureArea area) {
    return countPixels(picture, area, [](Tint seen) { return seen.brightest() > 110; });
}

class HudSizes : public testing::TestWithParam<Size> {};

TEST_P(HudSizes, EachPartStaysAtItsEdgeAndShowsOnlyWhatIsKnown) {
    const auto [width, height] = GetParam();
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        critical proc ended(how) {}
        openSpace()
        var player = loadshipat("Varkesh Cruiser", 0, 0, 0)
        var other = loadshipat("Dask Cruiser", 3000, 0, -3000)
        board(player)
        shipsettarget(player, other)
        scriptAddHudDialog("Helm", "He is astern of us, and closing. I will " +
                           "turn about and meet him, if you agree, Captain.", "", 1.5, 16, 0, ended)
        setMFDLine(12, "The last line of the display", 7, 1, 1.5)
        wait 1500
        moveobject(other, 400000, 0, -400000)
        wait 1000
        finish())",
                              textFormat("display %d %d", width, height)});
    const PictureArea ownReadouts{3, height - 96, 72, 80},
        targetReadouts{width - 77, height - 96, 72, 80};
    const PictureArea spoken{width / 2 - 104, height - 98, 200, 10},
        itsSecondLine{width / 2 - 104, height - 87, 200, 10};
    const PictureArea lastLine{6, (height - 480) / 2 + 292, 150, 10};
    const PictureArea arrowToTheRight{width / 2 + 16, height / 2 - 6, 7, 12};
    constexpr int text = 60;  // more than the stars that shine through
    const auto targetsPicture = [](const Picture32& picture) {
        return countPixels(picture, {30, 10, 110, 80}, [](Tint at) { return at.brightest() > 25; });
    };
    stage.shoot(1, [&](const Picture32& picture) {
        for (const PictureArea area :
             {ownReadouts, targetReadouts, spoken, itsSecondLine, lastLine})
            EXPECT_GT(brightPixels(picture, area), text) << area.left << ',' << area.top;
        EXPECT_GT(brightPixels(picture, arrowToTheRight), 5);
        EXPECT_GT(targetsPicture(picture), 300);
    });
    stage.at(2, [] {  // an open menu that isn't shown takes no panel's place
        hudSetOption(HudOption::verbalOrders, false);
        verbalMenuSelect(7);
    });
    stage.at(2.4, [] { hudSetOption(HudOption::verbalOrders, true); });
    stage.shoot(2.3, [&](const Picture32& picture) {
        EXPECT_GT(brightPixels(picture, ownReadouts), text);
        EXPECT_LT(targetsPicture(picture), text);
        for (const PictureArea area : {targetReadouts, spoken, itsSecondLine, lastLine})
            EXPECT_LT(brightPixels(picture, area), text) << area.left << ',' << area.top;
    });
    EXPECT_EQ(stage.run().failure, "");
}
INSTANTIATE_TEST_SUITE_P(, HudSizes,
                         testing::Values(Size{640, 480}, Size{1024, 768}, Size{1600, 1200}));

TEST(HudLayout, MovesCornersToTheirEdgeAndSkipsWhatDoesNotFit) {
    OpenDataFolder folder;
    mainShared().displayWidth = 1024;
    mainShared().displayHeight = 768;
    std::string text =
        "VERBALBAR = 0 640 100\nverbalBar = 0 639 100\nverbalBar = 16 1 1\n"
        "verbalBar = -1 1 1\nverbalBar = 0 5\n; verbalBar = 0 1 1\n";
    for (int i = 0; i < 17; ++i) text += "targetRight = 2 10 470\n";
    folder.put("screens/xhud.sdf", text);
    hudLayoutLoad("xhud.sdf");
    const auto bar = hudGetPolygon(HudElement::verbalBar, 0);
    ASSERT_EQ(bar.size(), 2u);
    EXPECT_TRUE(bar[0].x == 1024 && bar[1].x == 639 && bar[1].y == 388);
    const auto panel = hudGetPolygon(HudElement::targetRight, 2);
    ASSERT_EQ(panel.size(), 16u);
    EXPECT_TRUE(panel[0].x == 394 && panel[0].y == 758);
}

TEST(HudLayout, ThePanelsAreAsDenseAsThePlayerWants) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        board(loadshipat("Varkesh Cruiser", 0, 0, 0))
        wait 1500
        finish())"});
    for (const bool dense : {false, true}) {
        const double second = dense ? 1 : 0.5;
        stage.at(second, [dense] { hudSetBlend(dense ? 0.9f : 0.1f); });
        stage.shoot(second + 0.2, [dense](const Picture32& picture) {
            const int filled =
                countPixels(picture, {3, 384, 72, 80}, [](Tint seen) { return seen.blue > 12; });
            EXPECT_EQ(filled > 3000, dense) << filled;
        });
    }
    EXPECT_EQ(stage.run().failure, "");
}

TEST(SensorNoise, KeepsStillForTwoSecondsAndLeavesTheWorldsNumbersAlone) {
    FakeMachine machine;
    const auto reading = [] {
        const SteadyNoise steady;
        return hudNoisyValue(0.5f, 0.5f);
    };
    randPushSeed(7);
    const int next = randNext();
    randPopSeed();
    randPushSeed(7);
    const float first = reading();
    EXPECT_NEAR(first, 0.5f, 0.125f);
    machine.clock.advance(1900);
    EXPECT_EQ(reading(), first);
    machine.clock.advance(200);
    EXPECT_NE(reading(), first);
    EXPECT_EQ(randNext(), next);
    randPopSeed();
}

TEST(HudTexts, ASpeedIsCutToWholeNumbersOnBothSidesOfZero) {
    EXPECT_EQ(hudSpeedText(-0.6f), "0k/s");
    EXPECT_EQ(hudSpeedText(-12.7f), "-12k/s");
    EXPECT_EQ(hudSpeedText(12.7f), "12k/s");
    EXPECT_EQ(hudSpeedText(1199.9999f), "1200k/s");  // full speed wavers by so much
}

TEST(HudTexts, AFarDistanceHasAnotherUnit) {
    const std::pair<float, const char*> cases[] = {
        {99999, "99999k"}, {271900, "271mk"}, {4e8f, "400bk"}};
    for (const auto& [distance, text] : cases) EXPECT_EQ(hudDistanceText(distance), text);
}

TEST(MultiDisplay, NamesTheKeysAsTheyAreSetAndLeavesAReportAlone) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        board(ship)
        shipaddobjective(ship, "later", "Still a secret", 0)
        for i = 1 to 120 {
            clearMFDLines()
            setMFDLine(1, "{FirePrimary} {VB87} {FireAll} {Nothing", 7, 1, 2)
            wait 100
        }
        finish())"});
    const auto firstLine = [] { return hudReadTimedTexts(1).first; };
    stage.at(0.5, [&] {
        EXPECT_EQ(firstLine(), "SPACE TAB - {Nothing");
        keyfuncAssignButton(keyfuncFindButton("P"), keyfuncFindFunction("FirePrimary"));
        keyfuncAssignButton(keyfuncFindButton("P"), keyfuncFindFunction("FirePrimary") + 1);
    });
    stage.at(1, [&] {
        EXPECT_EQ(firstLine(), "P TAB - {Nothing");
        verbalRunOrder(47);
    });
    stage.at(7, [&] { EXPECT_EQ(firstLine(), "Marines"); });
    stage.at(10, [&] {
        EXPECT_EQ(firstLine(), "P TAB - {Nothing");
        verbalRunOrder(35);
    });
    stage.at(11, [&] { EXPECT_EQ(firstLine(), "None") << "the mission's objectives"; });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(MultiDisplay, AScriptsTextsWaitForReportsAndKeepTheirTime) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        board(ship)
        setMFDLine(1, "ten seconds", 7, 1, 10)
        wait 4000
        setMFDLineSecondary(1, "two seconds", 7, 3, 2)
        wait 20000
        clearMFDLines()
        setMFDLine(1, "until the end", 7, 1, 60)
        wait 2000
        endmission()
        beginmission()
        board(loadshipat("Varkesh Cruiser", 0, 0, 0))
        wait 9000
        finish())"});
    constexpr int securityReport = 47;
    const auto line = [] {
        const auto [label, value] = hudReadTimedTexts(1);
        return label + '/' + value;
    };
    stage.at(2, [] { verbalRunOrder(securityReport); });
    stage.at(6, [] { verbalRunOrder(securityReport); });
    stage.at(13.5, [&] { EXPECT_EQ(line().substr(0, 8), "Marines/"); });
    stage.at(14.5, [&] { EXPECT_EQ(line(), "ten seconds/two seconds"); });
    stage.at(16.5, [&] { EXPECT_EQ(line(), "ten seconds/"); });
    stage.at(21.5, [&] { EXPECT_EQ(line(), "ten seconds/"); });
    stage.at(22.8, [&] { EXPECT_EQ(line(), "/"); });
    stage.at(25, [] { verbalRunOrder(securityReport); });
    stage.at(34, [&] { EXPECT_EQ(line(), "/"); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(MultiDisplay, AScanLeavesAScriptsTextsAndEndsAReport) {
    Stage stage(Stage::Source{R"(
        include "shared/command.script"
        takeCommand()
        setMFDLine(1, "of the script", 7, 1, 60)
        wait 3000
        finish())",
                              "1 key N\n2 key N"});
    const auto label = [] { return hudReadTimedTexts(1).first; };
    stage.at(1.3, [&] {
        EXPECT_EQ(label(), "of the script");
        verbalRunOrder(47);
    });
    stage.at(1.8, [&] { EXPECT_EQ(label(), "Marines"); });
    stage.at(2.3, [&] { EXPECT_EQ(label(), "of the script"); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(MultiDisplay, TellsHowMuchBoardersHaveDamaged) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        shipname(loadshipat("Dask Cruiser", 3000, 0, -3000), "Raider")
        board(ship)
        wait 2000
        finish())"});
    const auto expectThreeDigits = [](bool wanted) {
        return [wanted](const Picture32& picture) {
            EXPECT_EQ(brightPixels(picture, {152, 234, 8, 8}) > 6, wanted);
        };
    };
    stage.at(0.5, [] {
        Ship* const raider = named("Raider");
        const std::string goal = "Warp";
        BoardingParty* const party = MarinesFoundParty(raider, shipGetPlayer(), {&goal, 1});
        PeopleMove(&shipGetMarinesParty(raider)->people, &party->people, PeopleKind::healthy, 20);
    });
    stage.at(0.7, [] {
        EXPECT_TRUE(soundIsPlaying(shipPlayerSound(PlayerSound::generalAlert).sound.get()));
    });
    stage.shoot(1, expectThreeDigits(false));  // 0%
    stage.at(1.2, [] { shipGetPlayer()->warp->efficiency = 0; });
    stage.shoot(1.5, expectThreeDigits(true));  // 100%
    EXPECT_EQ(stage.run().failure, "");
}

constexpr char daskAhead[] = R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        var other = loadshipat("Dask Cruiser", 0, 0, 5000)
        board(ship)
        shipsettarget(ship, other)
        wait 9000
        finish())";

TEST(Reticle, TellsWhatIsInReachAndThatATumblingShipCantFire) {
    Stage stage(Stage::Source{daskAhead});
    const auto isWarned = [](const Picture32& picture) {
        return brightPixels(picture, {285, 262, 70, 10}) > 60;
    };
    const auto gunIsReady = [](const Picture32& picture) {
        const auto isGreen = [](Tint seen) { return seen.green > 150 && seen.red < 120; };
        return countPixels(picture, {122, 326, 5, 5}, isGreen) > 20;
    };
    const auto bracketsAreRed = [](const Picture32& picture) {
        const auto isRed = [](Tint seen) { return seen.red > 200 && seen.green < 80; };
        return countPixels(picture, {300, 190, 45, 30}, isRed) > 10;
    };
    stage.shoot(1.1, [&](const Picture32& picture) {
        EXPECT_TRUE(!isWarned(picture) && gunIsReady(picture));
        EXPECT_TRUE(bracketsAreRed(picture)) << "in reach of beams and torpedoes";
    });
    stage.at(1.12, [] { shipGetPlayer()->weaponGroups[1].ammunition = 0; });
    stage.shoot(1.17, [&](const Picture32& picture) {
        EXPECT_FALSE(bracketsAreRed(picture)) << "without torpedoes";
    });
    stage.at(1.2, [] { shipBreakdown(shipGetPlayer(), 5); });
    stage.shoot(1.25, [&](const Picture32& picture) {
        EXPECT_TRUE(isWarned(picture) && !gunIsReady(picture)) << "with the target still ahead";
    });
    stage.shoot(8.4, [&](const Picture32& picture) { EXPECT_FALSE(isWarned(picture)); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Reticle, AWarningStandsOutFromASun) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        var other = loadshipat("Crysand Freighter", 0, 0, 5000)
        board(ship)
        setshipspeed(ship, 0, 0, 100)
        wait 9000
        finish())"});
    stage.at(0.3, [] { spaceSetBackdropMode(colorRgb15ToIndex(31 << 10 | 22 << 5 | 10)); });
    stage.shoot(3.1, [](const Picture32& picture) {
        const auto isDark = [](Tint seen) { return seen.brightest() < 70; };
        EXPECT_GT(countPixels(picture, {285, 262, 70, 10}, isDark), 180);  // 140 without its rim
    });
    stage.endAt(3.2);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(ShipPanels, TellTheSpeedAndWhichWeaponsAreCharged) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        board(ship)
        setshipspeed(ship, 0, 0, 50)
        wait 9000)",
                              "2 key Space 0.2"});
    const PictureArea beams{122, 326, 5, 5}, middleOfTheScale{74, 342, 5, 4},
        orderedSpeed{74, 335, 5, 3};
    stage.shoot(1.9, [&](const Picture32& picture) {
        const auto isGreen = [](Tint seen) { return seen.green > 150 && seen.red < 120; };
        EXPECT_GT(countPixels(picture, middleOfTheScale, isGreen), 0);
        EXPECT_GT(brightPixels(picture, orderedSpeed), 0);
        EXPECT_GT(brightPixels(picture, beams), 20);
    });
    stage.shoot(2.3, [&](const Picture32& picture) { EXPECT_EQ(brightPixels(picture, beams), 0); });
    stage.endAt(2.4);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(ShipPanels, ShowEachShieldAtItsSideAndEachSystemsHealthUnderItsName) {
    Stage stage(Stage::Source{daskAhead});
    const struct {
        Resource* ShipSlots::*facing;
        PictureArea own, targets;
    } sides[] = {{&Ship::ShieldFore, {114, 371, 20, 9}, {503, 371, 20, 9}},
                 {&Ship::ShieldAft, {114, 455, 20, 9}, {503, 455, 20, 9}},
                 {&Ship::ShieldPort, {78, 413, 19, 9}, {468, 413, 19, 9}},
                 {&Ship::ShieldStarboard, {148, 413, 20, 9}, {537, 413, 20, 9}},
                 {&Ship::ShieldTop, {163, 360, 20, 9}, {457, 360, 20, 9}},
                 {&Ship::ShieldBottom, {163, 392, 20, 9}, {457, 392, 20, 9}}};
    double second = 1;
    for (const auto& raised : sides) {
        stage.at(second, [&] {
            for (Ship* const ship : {shipGetPlayer(), shipTargetShip(shipGetPlayer())})
                for (const auto& side : sides) {
                    Resource* const facing = ship->*side.facing;
                    &side == &raised ? resourceTurnOn(facing) : resourceTurnOff(facing);
                    resourceSetCharge(facing, resourceGetMaxCharge(facing));
                }
        });
        stage.shoot(second + 0.2, [&](const Picture32& picture) {
            for (const auto& side : sides)
                for (const PictureArea area : {side.own, side.targets})
                    EXPECT_EQ(brightPixels(picture, area) > 10, &side == &raised)
                        << area.left << ',' << area.top;
            EXPECT_GT(brightPixels(picture, {492, 345, 44, 10}), 45) << "4294k";
        });
        second += 0.5;
    }
    stage.at(second, [] {
        Ship& own = *shipGetPlayer();
        float health = 0.2f;
        for (const auto& [label, system] : {std::pair{"Hull", own.hull},
                                            {"Warp", own.warp},
                                            {"Impulse", own.impulse},
                                            {"Sensors", own.sensors}}) {
            system->efficiency = health += 0.1f;
            for (const HudReading& reading : hudReadings(own, 1))
                EXPECT_EQ(reading.label == std::string_view(label), reading.share == health);
        }
    });
    stage.shoot(second + 0.1, [](const Picture32& picture) {
        const auto isGreen = [](Tint seen) { return seen.green > seen.red + 40; };
        EXPECT_LT(countPixels(picture, {105, 385, 40, 50}, isGreen), 20) << "a hull that is hurt";
    });
    stage.endAt(second + 0.2);
    EXPECT_EQ(stage.run().failure, "");
}

// Which has room for 114 pixels from x 523 on.
TEST(TargetPanel, BreaksAPlanetsTextsAtTheirWords) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        var ship = loadshipat("Varkesh Cruiser", 0, 0, 0)
        board(ship)
        moveto(ship, "Tessaly", 1)
        shipsettarget(ship, findobj("The Moon That Warms Whole Winds"))
        wait 1000
        finish())"});
    std::string system =
        "SystemName: Tessaly\nSystemSect: 1: 1: 1\nSystemSys: 4: 5: 6\n"
        "BodyName: Tessaly's Star\nBodyType: Sun\nBodyFilename: sun\nBodyScale: 80\n"
        "BodyName: The Moon That Warms Whole Winds\nBodyType: Planet\n"
        "BodyFilename: rock\nBodyScale: 20\nBodyClass: D\nBodyMajor: 900000\nBodyMinor: "
        "850000\nBodyInfo: ";
    for (int word = 0; word < 60; ++word) system += "cinders ";
    stage.put("systems/tessaly.zrs", system);
    stage.shoot(0.9, [](const Picture32& picture) {
        for (int row = 0; row < 5; ++row)
            EXPECT_GT(brightPixels(picture, {523, 410 + 10 * row, 114, 10}), 100) << row;
        for (const char* fact : {"Class: D", "Diameter: 20000k"})
            EXPECT_TRUE(readText(picture, fact, hudFont)) << fact;
        EXPECT_FALSE(readText(picture, "Diameter: 20060k", hudFont));
        EXPECT_EQ(brightPixels(picture, {638, 330, 2, 130}), 0);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Letterbox, BreaksWhatIsSaidAtItsWords) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        critical proc ended(how) {}
        openSpace()
        board(loadshipat("Varkesh Cruiser", 0, 0, 0))
        hudmessagesstart()
        addlbxdialog("Admiral: Nobody likes owing the Varkesh. But nobody wants to owe the " +
                     "Morivanth, so for once we have friends.", "", 2, ended)
        wait 1000
        finish())"});
    stage.shoot(0.9, [](const Picture32& picture) {
        for (const int line : {410, 424})
            EXPECT_GT(brightPixels(picture, {260, line, 150, 12}), 100) << line;
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Letterbox, APlaceStandsOutFromItsPlanet) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        critical proc ended(how) {}
        openSpace()
        var camera = findobj("External Camera")
        shipsetplayer(camera)
        moveto(camera, "Orrowen", 1)
        board(camera)
        hudmessagesstart()
        fadeLBXOut(0.1, 1, 0.7, 0.3)
        op_addLBXStardate("Orrowen, home of the Varkesh", 4, ended)
        wait 3000
        finish())"});
    stage.shoot(2.5, [](const Picture32& picture) {
        const auto isDark = [](Tint seen) { return seen.brightest() < 70; };
        EXPECT_GT(countPixels(picture, {6, 382, 170, 14}, isDark), 200);  // none without its rim
        const auto isBlack = [](Tint seen) { return seen.brightest() == 0; };
        for (const int bar : {0, 400})
            EXPECT_EQ(countPixels(picture, {0, bar, 640, 80}, isBlack), 640 * 80) << bar;
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(HudBuiltins, ColoursOutsideTheirRangeAreLimited) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        board(loadshipat("Varkesh Cruiser", 0, 0, 0))
        expect(getdifficulty() == 2, "the game to begin at medium difficulty")
        spacesetcolor(900, -3, 0)
        fadetocolor(1, 9, -1, 100)
        wait 500
        spacesetcolor(0.01, 0, 0)
        fadefromcolor(1, 1, 1, 100)
        wait 500
        finish())"});
    const auto color = [] {
        return std::array<int, 3>{colorGetPalette()[30], colorGetPalette()[31],
                                  colorGetPalette()[32]};
    };
    stage.at(0.45, [&] {
        EXPECT_EQ(color(), (std::array{31, 63, 0}));
        EXPECT_EQ(spaceGetBackdropMode(), colorRgb15ToIndex(31 << 10));
    });
    stage.at(1.1, [] {
        EXPECT_TRUE(std::ranges::equal(colorGetPalette(), colorGetTablePalette()));
        EXPECT_EQ(spaceGetBackdropMode(), 0);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(HudBuiltins, ASpaceColorSetWithoutTheViewIsSeenThereAndEnds) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        board(loadshipat("Varkesh Cruiser", 0, 0, 0))
        wait 1000
        finish())"});
    const int red = colorRgb15ToIndex(31 << 10);
    stage.at(0.3, [=] {
        cameraSetCurrent(nullptr);  // as at a station
        spaceSetBackdropMode(red);
    });
    stage.at(0.5, [=] {
        ASSERT_TRUE(mainViewCamera());
        EXPECT_EQ(mainViewCamera()->fogColour, red);
        cameraSetCurrent(nullptr);
        spaceSetBackdropMode(0);
        EXPECT_EQ(d3d_GetFogParams().mode, fogOff);
    });
    stage.at(0.7, [] { EXPECT_EQ(mainViewCamera()->fogColour, 0); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(HudBuiltins, AStatusBarGivesTheKeysBackWhenItsScriptFails) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        setstatusbar("bar", "bar.gfx", "bar.gfx", 10, 10)
        updatestatusbar("bar", 0, 0.5)
        wait 500
        updatestatusbar("bar", "half", 1))"});
    stage.put("gfx/bar.pcx", textOf(make::packPcx(make::Picture(40, 4))));
    stage.at(0.3, [] { EXPECT_FALSE(keyFunctionsEnabled()); });
    EXPECT_NE(stage.run().failure.find("Invalid type given to updatestatusbar"), std::string::npos);
    EXPECT_TRUE(keyFunctionsEnabled());
}

}  // namespace
