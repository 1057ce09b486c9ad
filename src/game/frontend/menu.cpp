#include "game/frontend/menu.h"

#include "base/state.h"
#include "game/bridge/fullscreen.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu/column.h"
#include "game/frontend/menu/screentable.h"
#include "game/frontend/menu/simulator.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/options.h"
#include "game/frontend/pointer.h"
#include "game/hud/keys/steering.h"
#include "game/screen/dialog/media.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/windowtext.h"
#include "game/script/calls.h"
#include "game/script/exports.h"
#include "game/script/procref.h"
#include "game/ship/ship.h"
#include "game/sound/uisounds.h"
#include "game/zrnet/netgame.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int layoutWithoutWayOn = 6;  // after a mission, without CONTINUE and REPLAY

struct Procedures {
    ProcRef newOrLoad, simulator, save, exit, multiplayer;
};

struct Menu {
    bool active = false, canGoOn = true;
    Procedures bound;
    FeScreen shown = FeScreen::none, next = FeScreen::title;
    FeExit exit = FeExit::running;
    int slot = -1;
    std::string mission;
};
ProgramState<Menu> menu;

void switchScreen(FeScreen to) {
    const FeScreen from = std::exchange(menu->shown, to);
    if (from != FeScreen::none) {
        if (const auto close = feRow(from).close) close();
        feColumnLight(from, false);
    }
    if (to == FeScreen::none) return;
    if (to != FeScreen::title) feColumnFinishUnfolding();
    if (const auto open = feRow(to).open) open();
    feColumnLight(to, true);
    nwinRefresh();
    mouseBeginScreen();
}

void step(bool inMission) {
    const int code = nwinPollInput();
    if (inMission && (stationExit().stationShipGone || stationExit().stationLeaveAll))
        return feEndMenu(FeExit::resume);
    if (menu->exit != FeExit::running) return;
    if (menu->next != menu->shown) {
        dialogDrainInput();
        return switchScreen(menu->next);
    }
    const auto run = feRow(menu->shown).run;
    if (!(run && run(code)) && code == editEscape) {
        const FeScreen target = feColumnEscapeTarget(menu->shown);
        if (target != FeScreen::none) menu->next = target;
    }
    fePanelRefresh();
}

void takeScreen(bool inMission) {
    if (inMission) {
        stationExit() = {};
        fullScreenEnter(shipGetPlayer(), FullScreenUse::other);
    } else {
        colorPaletteStackPush();
        nwinSelectByName("fullscreen");
        if (const ImagePalette* palette = imageLoadPalette("main.gfx")) colorBuildTables(*palette);
    }
    colorSetPalette(colorGetTablePalette());
    mouseSetPointer("default.mdf");
    mouseRefresh();
    mouseShow();
}

void giveScreenBack(bool inMission, int window) {
    colorRestorePalette();
    if (inMission) {
        stationExit() = {};
        fullScreenLeave();
        nwinSelect(window);
        return;
    }
    colorPaletteStackPop();
    nwinSelect(window);
    if (uint8_t* pixels = nwinGetBuffer()) std::fill_n(pixels, nwinGetWidth() * nwinGetHeight(), 0);
    nwinRefresh();
}

void start(const ProcRef& procedure, const ScriptArg& argument) {
    if (procedure)
        interpretStartProcedure(procedure.program(), procedure.procedure(), {&argument, 1});
}

void tellScript() {
    const Procedures bound = std::exchange(menu->bound, {});
    switch (menu->exit) {
        case FeExit::running:  // the whole program is ending
            return;
        case FeExit::quit:
            mmQueueEnable(false);
            start(bound.exit, 1);
            if (netGameActive()) netEndGame();
            return;
        case FeExit::load:
            return start(bound.newOrLoad, menu->slot);
        case FeExit::mission:
            return start(bound.simulator, std::string_view(menu->mission));
        case FeExit::newGame:
            return start(bound.newOrLoad, -1);
        case FeExit::resume:
            return start(bound.exit, 0);
        case FeExit::replay:
            return start(bound.exit, 2);
        case FeExit::networkGame:
            netStartGame();
            return start(bound.multiplayer, std::string_view(lobbyGetCurrent()));
    }
}

void runScreens(FeScreen first, FeLayout layout, bool inMission) {
    fePanelLoad();
    feColumnOpen(layout);
    feShowTitle();
    const bool toLobby = netCmdLineStart() && !netGameActive() && !netCmdLineIsOver();
    menu->next = toLobby ? FeScreen::multiplayer : first;
    nwinShow();
    kbFlush();  // the Esc that has opened the menu doesn't close it, however long it is held
    switchScreen(menu->next);
    while (menu->exit == FeExit::running && !mainQuitRequested()) {
        step(inMission);
        frameWait();
    }
    switchScreen(FeScreen::none);
    if (feColumnLayout() == FeLayout::options) feKeepOptions();
    feColumnClose();
    fePanelFree();
}

void feRunMainMenu(FeScreen first, FeLayout layout) {
    const bool inMission = mainIsMissionLoaded();
    if (inMission && !shipGetPlayer()) return;
    const int steering = mainGetControlsEnabled();
    if (layout == FeLayout::networkGame) {
        mainResetSteering();
        mainSwapControlsEnabled(0);
    }
    menu->active = true;
    menu->exit = FeExit::running;
    const SelectedFont font(feButtonFont);
    const int window = nwinGetCurrent();
    nwinSetTextFlags(textNoBackground);
    if (!netGameActive()) mainSetPaused(1);

    takeScreen(inMission);
    runScreens(first, layout, inMission);
    giveScreenBack(inMission, window);

    mainSetPaused(0);
    mouseSetPointer("vostrane.mdf");
    mouseRefresh();
    tellScript();
    menu->active = false;
    nwinResetTextColor();
    if (layout == FeLayout::networkGame) mainSwapControlsEnabled(steering);
    if (netCmdLineIsOver() && !inMission) netCmdLineExit();
}

}  // namespace

bool feMainMenuActive() { return menu->active; }

void feShutdown() {
    feForgetMissions();
    feFreeMainButtons();
}

void feMainMenuSetProcs(ScriptProgram* program, std::span<const int, 5> procedures, int layout,
                        int firstScreen) {
    // Scripts go on under the menu of a network game, but there is only one menu.
    if (menu->active) return;
    const auto bind = [&](size_t i) { return procRefOrNone(program, procedures[i]); };
    menu->bound = {bind(0), bind(1), bind(2), bind(3), bind(4)};
    menu->canGoOn = layout != layoutWithoutWayOn;

    auto column = layout >= 0 && layout < feLayoutCount ? FeLayout(layout) : FeLayout::title;
    if (layout == layoutWithoutWayOn) column = FeLayout::afterMissionWithReplay;
    if (column == FeLayout::mission && netGameActive()) column = FeLayout::networkGame;
    const bool known = firstScreen >= 0 && firstScreen < feScreenCount;
    feRunMainMenu(known ? FeScreen(firstScreen) : FeScreen::title, column);
}

bool feScreenEnabled(FeScreen screen) {
    using enum FeScreen;
    const Procedures& bound = menu->bound;
    switch (screen) {
        case newGame:
        case load:
            return bool(bound.newOrLoad);
        case save:
            return bool(bound.save);
        case multiplayer:
            return bool(bound.multiplayer);
        case simulator:
            return bool(bound.simulator);
        case exit:
            return bool(bound.exit);
        case resume:
        case replay:
            return menu->canGoOn;
        default:
            return screen != missionCreation;
    }
}

FeScreen feShownScreen() { return menu->shown; }
void feSetNextScreen(FeScreen screen) { menu->next = screen; }

void feMenuButtonPressed(FeScreen screen) {
    if (!feScreenEnabled(screen)) return;
    uiPlayClick();
    if (screen == FeScreen::newGame) return feEndMenu(FeExit::newGame);
    if (screen == FeScreen::resume) return feEndMenu(FeExit::resume);
    if (screen == FeScreen::replay) return feEndMenu(FeExit::replay);
    menu->next = screen;
}

// Their buttons light up with the switch.
void feGoToControls() { feMenuButtonPressed(FeScreen::controls); }
void feGoToAudio() { feMenuButtonPressed(FeScreen::audio); }

FeExit feMenuExit() { return menu->exit; }
void feEndMenu(FeExit exit) { menu->exit = exit; }

void feEndWithLoad(int slot) {
    menu->slot = slot;
    feEndMenu(FeExit::load);
}

void feEndWithMission(std::string_view fileName) {
    menu->mission = fileName;
    feEndMenu(FeExit::mission);
}

bool feCallSaveProcedure(int slot) {
    const ProcRef save = menu->bound.save;
    if (!save) return false;
    const int failuresBefore = exportSaveFailures(), window = nwinGetCurrent();
    const ScriptArg argument(slot);
    interpretCallProcedure(save.program(), save.procedure(), {&argument, 1});
    nwinSelect(window);
    return save && exportSaveFailures() == failuresBefore;
}
