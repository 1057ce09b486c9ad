#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/library.h"
#include "engine3d/renderer.h"
#include "game/core/callbacks.h"
#include "game/core/clock.h"
#include "game/core/deadline.h"
#include "game/core/events.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/frontend/credits.h"
#include "game/frontend/creditsalt.h"
#include "game/frontend/demo.h"
#include "game/frontend/discs.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/script/interpret.h"
#include "game/shell/design/animating.h"
#include "game/shell/design/designtools.h"
#include "game/shell/design/painttool.h"
#include "game/shell/hooks.h"
#include "game/shell/mainview.h"
#include "game/shell/mission.h"
#include "game/shell/pause.h"
#include "game/shell/tick.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/shipsounds.h"
#include "game/zrnet/lobby/lobby.h"
#include "tests/support/runninggame.h"
#include "tests/support/script.h"
#include "tools/formats/picture.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <optional>

namespace {

// A ship for the player, and its view in a window.
Ship* board() {
    mainBeginMission();
    Ship* const ship = loadShipSystems("bird", 0, 0, 0, 0);

    shipSwitchPlayer(ship);
    nwinSelect(nwinCreate("fullscreen", 0, 0, 640, 480, 0, {}));
    mainSetViewWindow(0, 0, 640, 480);
    return ship;
}

}  // namespace

TEST(Game, RunsUntilTheWindowIsClosed) {
    RunningGame game;
    game.folder.put("options.cfg", "music = 1\njoystick = 0");
    int frames = 0;
    game.at(150, [&] { frames = mainGetFrameCount(); });
    game.run();
    EXPECT_NEAR(frames, 149, 3);
    EXPECT_EQ(game.folder.written("options.cfg"), "music = 1\njoystick = -1\n");
}

TEST(Game, AScriptCanEndIt) {
    RunningGame game;
    game.script("wait 500  quitgame()");
    game.run();
    EXPECT_LT(game.window.pumps, RunningGame::lastPass);
}

TEST(Game, WillNotRunWithoutItsConfiguration) {
    struct Case {
        const char *configuration, *what;
    };
    for (const Case& one : {Case{"", "no version"}, {"version = 1.0.3", "another version"}}) {
        RunningGame game;
        game.folder.put("qel.cfg", one.configuration);
        EXPECT_EQ(game.refusal(), 1) << one.what;
        EXPECT_FALSE(winsysIsRunning());
        stateReset(StateLife::program);
    }
}

TEST(Game, WillNotRunOnAFullDisk) {
    struct FullDisk : FolderFiles {
        using FolderFiles::FolderFiles;
        std::optional<uint64_t> freeSpace(std::string_view) override { return 12582911; }
    };
    RunningGame game;
    FullDisk disk({"/tmp", "/tmp", "/tmp"});
    const Installed<Files> installed(disk);
    EXPECT_EQ(game.refusal(), 1);
    ASSERT_EQ(game.process.errors.size(), 1u);
    EXPECT_NE(game.process.errors[0].find("Insufficient disk space to run"), std::string::npos);
}

TEST(Game, SwitchesMayWantNoGame) {
    RunningGame game;
    EXPECT_EQ(game.refusal({"-h"}), -1);
    EXPECT_EQ(game.refusal({"-x"}), 0);
    EXPECT_EQ(game.refusal({"-3", "-n"}), 1);
    EXPECT_EQ(game.window.pumps, 0);
}

TEST(Game, SwitchesNameTheFileOfMessagesAndThePlayer) {
    RunningGame game;
    game.folder.put("ships/wren/wren.shp", "Animation: default: wren_def.lws\n");
    game.at(20, [] { EXPECT_EQ(loadShipSystems("wren", false, 0, 0, 0), nullptr); });
    game.run({"-dfmissing.txt", "-n", "Bob"});
    EXPECT_NE(game.folder.written("missing.txt").find("wren_def"), std::string::npos);
    EXPECT_EQ(lobbyPlayerName(), "Bob");
}

TEST(Game, APausedGameKeepsItsTime) {
    RunningGame game;
    double before = 0, after = 0;
    bool due = false;
    game.at(50, [&] {
        mainSetPaused(1);
        mainSetPaused(1);
        before = clockGetGameTime();
    });
    game.at(90, [&] { eventAdd([&due] { due = true; }, 100); });
    game.at(100, [&] {
        EXPECT_TRUE(mainIsPaused());
        mainSetPaused(0);
        after = clockGetGameTime();
        EXPECT_FALSE(mainIsPaused());
        EXPECT_EQ(mainGetFrameTimeMs(), 10);
    });
    game.at(120, [&] { EXPECT_TRUE(due) << "what was begun in the pause"; });
    game.run();
    EXPECT_DOUBLE_EQ(before, after);
}

TEST(Game, LosingTheFocusPausesAMissionUnlessOthersPlayToo) {
    RunningGame game;
    game.at(20, [] {
        mainOnActivate(0);
        EXPECT_FALSE(mainIsPaused());
        board();
        mainOnActivate(0);
        EXPECT_TRUE(mainIsPaused());
        mainOnActivate(1);
        EXPECT_FALSE(mainIsPaused());
        mainSetPaused(1);  // a dialog's
        mainOnActivate(0);
        mainOnActivate(1);
        EXPECT_TRUE(mainIsPaused());
        mainSetPaused(0);

        mainWindowCloseHook("fullscreen");  // as at a station
        mainOnActivate(0);
        EXPECT_TRUE(mainIsPaused());
        mainOnActivate(1);
        EXPECT_FALSE(mainIsPaused());
        netState().gameActive = true;
        mainOnActivate(0);
        EXPECT_FALSE(mainIsPaused());
        netState().gameActive = false;
    });
    game.run();
}

TEST(Game, DrawsTheViewAndSavesIt) {
    RunningGame game;
    game.folder.put("scrn0007.bmp", "");
    game.at(20, [] {
        board();
        EXPECT_TRUE(mainHasView());
        mainRequestScreenshot();
    });
    game.at(30, [] {
        EXPECT_EQ(mainGetViewShip(), shipGetPlayer());
        mainWindowCloseHook("FULLSCREEN");
        EXPECT_FALSE(mainHasView());
        EXPECT_EQ(cameraGetCurrent(), nullptr);
    });
    game.run();
    EXPECT_EQ(game.folder.written("scrn0008.bmp").size(), 54u + 640 * 480 * 3);
}

TEST(Game, AltCSavesWhatThePlayerSeesOutside) {
    RunningGame game;
    constexpr int x = 100, y = 200;
    game.at(20, [] { board(); });
    game.at(30, [] {
        { BufferAccess(lockFrontBuffer).put(x, y, 0xFFFF); }
        inputPostEvent(keyAltC);
    });
    game.run();
    const std::string picture = game.folder.written("scrn0000.bmp");
    ASSERT_EQ(picture.size(), 54u + 640 * 480 * 3);
    EXPECT_EQ(picture.substr(54 + ((479 - y) * 640 + x) * 3, 3), "\xFF\xFF\xFF");
}

TEST(Game, NoScreenshotIsSavedBehindTheLastNumber) {
    RunningGame game;
    game.folder.put("scrn99999999999.bmp", "");
    game.at(20, [] {
        board();
        mainRequestScreenshot();
    });
    game.at(30, [] { EXPECT_EQ(Files::get().listFiles("*.bmp").size(), 1u); });
    game.run();
}

TEST(Game, AViewIsCutAtItsWindow) {
    RunningGame game;
    game.at(20, [] {
        board();
        mainSetViewWindow(-10, 400, 2000, 2000);
        ASSERT_TRUE(mainViewCamera());
        EXPECT_EQ(mainViewCamera()->screenX, 0);
        EXPECT_EQ(mainViewCamera()->width, 640);
        EXPECT_EQ(mainViewCamera()->height, 80);
        mainSetViewWindow(10, 10, 0, 100);
        EXPECT_FALSE(mainHasView());
    });
    game.run();
}

TEST(Game, WindowsOverAPausedSceneAreHalfTransparent) {
    RunningGame game;
    const auto pixel = [] {
        EXPECT_TRUE(d3d_LockBackBuffer(lockFrontBuffer));
        const uint16_t color = d3d_BackBuffer().row(110)[110];
        d3d_UnlockBackBuffer();
        return color;
    };
    int window = -1;
    game.at(20, [] { board(); });
    game.at(30, [&] {
        colorSetPaletteEntry(5, 63, 63, 63);
        window = winsysWindowCreate(100, 100, 50, 50, 5, WindowFlag::topLayer);
        mainSetPaused(1);
        winsysWindowDraw(window);
    });
    game.at(35, [&] { EXPECT_EQ(pixel(), 0x7BEF); });
    game.at(40, [] { mainSetPaused(0); });
    game.at(50, [&] {
        EXPECT_EQ(pixel(), 0xFFFF);
        winsysWindowDelete(window);
    });
    game.at(60, [&] { EXPECT_EQ(pixel(), 0); });
    game.run();
}

TEST(Game, AMissionEndsAfterTheTickThatMovesItsShips) {
    RunningGame game;
    Ref<Ship> ship;
    game.at(20, [&] {
        ship = board();
        eventAdd(
            [&] {
                mainEndMission();
                EXPECT_TRUE(mainIsMissionLoaded());
                EXPECT_TRUE(ship);
                mainTick(0);  // as a dialog does
                EXPECT_TRUE(ship);
            },
            0);
    });
    game.at(25, [&] {
        EXPECT_FALSE(mainIsMissionLoaded());
        EXPECT_FALSE(ship);
        EXPECT_EQ(mainGetViewShip(), nullptr);
        EXPECT_FALSE(mainBeginMission());
        EXPECT_TRUE(mainBeginMission());
        EXPECT_TRUE(shipGetNext(nullptr));  // the camera's
    });
    game.run();
}

// Or the nebula would be silent in the next mission, and rumble on in the menu.
TEST(Game, TheSoundsOfSpaceEndWithTheMission) {
    RunningGame game;
    game.folder.put("sounds.dat", "");
    game.at(20, [] {
        board();
        sfxSetTerrain(0, 0x40);
        sfxUpdateAmbient();
        EXPECT_EQ(sfxSlot(SoundSlot::nebula).flags, 1u);
        mainEndMission();
        EXPECT_EQ(sfxSlot(SoundSlot::nebula).flags, 0u);
        sfxUpdateAmbient();
        EXPECT_EQ(sfxSlot(SoundSlot::nebula).flags, 0u);
    });
    game.run();
}

TEST(Game, ABeginWaitsForTheEndThatWasPutOff) {
    RunningGame game;
    Ref<Ship> old;
    game.at(20, [&] {
        old = board();
        eventAdd(
            [] {
                mainEndMission();
                EXPECT_FALSE(mainBeginMission());
            },
            0);
    });
    game.at(25, [&] {
        EXPECT_FALSE(old);
        EXPECT_TRUE(mainIsMissionLoaded());
    });
    game.run();
}

TEST(Game, TheWorldGoesOnUnderALoopThatIsOpenedWhileTheViewIsDrawn) {
    RunningGame game;
    int frames = -1;
    bool moved = false;
    game.at(20, [&] {
        board();
        static std::function<void()> once;
        once = [&] {
            eventAdd([&moved] { moved = true; }, 50);
            const int before = mainGetFrameCount();
            for (int i = 0; i < 30; ++i, frameWait()) nwinPollInput();
            frames = mainGetFrameCount() - before;
            EXPECT_TRUE(moved);
        };
        objectLibServices().cloakDrawEffect = [] {
            if (once) std::exchange(once, {})();
        };
    });
    game.run();
    EXPECT_EQ(frames, 30);
}

TEST(Game, EndsInOrderWithoutItsFirstScript) {
    RunningGame game;
    game.folder.put("scripts/main.int", "damaged");
    EXPECT_EQ(game.refusal(), 1);
    EXPECT_EQ(game.folder.written("options.cfg"), "joystick = -1\n");
}

TEST(Game, AScriptThatEndsTheMissionGoesOnWhenItHasEnded) {
    RunningGame game;
    static bool loadedAfterwards;
    loadedAfterwards = true;
    std::optional<Script> script;
    game.at(20, [&] {
        board();
        interpretAddOpcode(0x8112, [](ScriptProgram*) { mainEndMission(); });
        interpretAddOpcode(0x8111,
                           [](ScriptProgram*) { loadedAfterwards = mainIsMissionLoaded(); });
        script.emplace("var over = 0  end  proc passed { endmission()  beginmission()  over = 1 }");
        clockSetMissionDeadline(0.01);
        clockSetDeadlineHandler(script->proc("passed"));  // runs while the tick walks the ships
    });
    game.at(40, [&] {
        EXPECT_EQ(script->global(0), 1);
        EXPECT_FALSE(loadedAfterwards);
        EXPECT_FALSE(mainIsMissionLoaded());
    });
    game.run();
}

TEST(Game, TheGameGoesOnWhileAScriptWaitsForThePlayer) {
    RunningGame game;
    std::optional<Script> script;
    static int frames;
    frames = 0;
    const auto ask = [](ScriptProgram*) {  // as a builtin that opens a dialog
        const int before = mainGetFrameCount();
        for (int i = 0; i < 10; ++i) {
            nwinPollInput();
            frameWait();
        }
        frames += mainGetFrameCount() - before;
    };
    game.at(20, [&] {
        board();
        interpretAddOpcode(0x8111, ask);
        script.emplace("beginmission()  end  proc ask { beginmission() }");
        callbackAdd(script->proc("ask"), 0.05);
        eventAdd([proc = script->proc("ask")] { proc.interrupt(); }, 300);
        clockSetMissionDeadline(0.6);  // in the middle of the simulation
        clockSetDeadlineHandler(script->proc("ask"));
    });
    game.at(120, [] {
        EXPECT_EQ(frames, 40);
        EXPECT_FALSE(tickIsInWorld());
    });
    game.run();
}

TEST(Game, FullScreensGiveBackWhatWasThere) {
    RunningGame game;
    const Bytes picture = make::packPcx({64, 48, 9});
    for (const char* const name : {"gfx/one.pcx", "gfx/two.pcx", "dframes/frame01.pcx"})
        game.folder.put(name, picture);
    game.folder.put("show/lines.txt", "@clr:31,0,0#jfy:ctr@first\nleft|right\n");
    game.folder.put("show/pictures.txt", "one.gfx\ntwo.gfx\n");
    struct Case {
        const char* what;
        void (*show)();
        int color = 0;  // around the picture
    };
    static constexpr Case cases[] = {
        {"credits", creditsShow},
        {"demo", demoShowFrames},
        {"other credits",
         [] { EXPECT_TRUE(creditsAltRun(0, "show", "lines.txt", "pictures.txt", 2)); }},
        {"a prompt for a disc", [] { EXPECT_FALSE(cdShowSwapScreen("missing")); }, colorFace},
    };
    game.at(20, [&game] {
        board();
        colorSetPaletteEntry(5, 63, 31, 7);
        const auto shown = colorGetPalette();
        const std::vector before(shown.begin(), shown.end());
        for (const Case& one : cases) {
            game.window.atPump(
                1, [&one] { EXPECT_EQ(nwinCurrentWindow()->color, one.color) << one.what; });
            game.window.atPump(10, [&game] { game.input.type(1); });  // Esc
            one.show();
            EXPECT_FALSE(mainIsPaused()) << one.what;
            EXPECT_TRUE(interpretIsEnabled()) << one.what;
            EXPECT_EQ(nwinCurrentWindow()->name, "fullscreen") << one.what;
            EXPECT_TRUE(std::ranges::equal(colorGetPalette(), before)) << one.what;
            EXPECT_FALSE(mainQuitRequested()) << one.what;
        }
    });
    game.run();
}

TEST(Game, ADesignerTiesPolygonsToSystems) {
    RunningGame game;
    Ship* ship = nullptr;
    game.at(20, [&] {
        ship = board();
        ship->object->polygons = SharedArray<Polygon>(std::vector<Polygon>(3));
        for (const char* const name : {"Hull", "Engine"}) {
            Resource& resource = *ship->resources.emplace_back(std::make_unique<Resource>());
            resource.name = name;
            resource.ship = ship;
        }
        mainSetEditShip(ship);
        mainToggleShipEdit();
    });
    game.at(22, [] { mainSetPaused(1); });  // else there is no pointer
    game.at(24, [] { mouseSetPosition(500, 4 + 7 + 2 * fontCurrent().lineHeight() + 2); });
    game.at(26, [&] { game.input.buttons(true, false); });  // on the second row
    game.at(28, [&] { game.input.buttons(false, false); });
    game.at(30, [&] {
        editPaintArea(ship, ship->object, 2);
        ASSERT_EQ(ship->damageAreas.size(), 3u);
        EXPECT_EQ(ship->damageAreas[2].resources, std::vector{ship->resources[1].get()});
        const uint32_t plain = ship->object->polygons[0].colour;
        editApplyPaint(ship, editColorPolygons);
        EXPECT_NE(ship->object->polygons[2].colour, ship->object->polygons[0].colour);
        EXPECT_EQ(ship->object->polygons[0].colour, plain);
        editUnpaintAll();
        EXPECT_TRUE(ship->damageAreas[2].resources.empty());
    });
    game.at(40, [] { mainToggleShipEdit(); });
    game.run();
}

TEST(Game, FramesOfAnAnimationGoToTheirFolder) {
    RunningGame game;
    game.at(20, [&] {
        board();
        game.window.atPump(5, [&game] { game.input.type(30); });   // a
        game.window.atPump(10, [&game] { game.input.type(28); });  // Enter
        mainToggleAnimating();
        EXPECT_TRUE(animatingIsOn());
        EXPECT_EQ(mainGetFrameLimiter(), 0);
    });
    game.at(50, [] {
        mainToggleAnimating();
        EXPECT_EQ(mainGetFrameLimiter(), 1);
    });
    game.run();
    const std::string frame = game.folder.written("a/s0000003.rix");
    EXPECT_EQ(frame.substr(0, 10), std::string("RIX3\x80\x02\xE0\x01\xAF\0", 10));
    EXPECT_EQ(frame.size(), 10u + 768 + 640 * 480);
}

TEST(Game, AHeldSimulationStandsStill) {
    RunningGame game;
    int frames = 0;
    game.at(50, [&] {
        frames = mainGetFrameCount();
        EXPECT_EQ(mainHoldSimulation(), 1);
    });
    game.at(60, [&] {
        EXPECT_EQ(mainGetFrameCount(), frames);
        mainReleaseSimulation();
    });
    game.at(62, [&] { EXPECT_GT(mainGetFrameCount(), frames); });
    game.run();
}
