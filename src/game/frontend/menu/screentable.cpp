#include "game/frontend/menu/screentable.h"

#include "base/log.h"
#include "game/core/files.h"
#include "game/frontend/credits.h"
#include "game/frontend/discs.h"
#include "game/frontend/menu/battlesetup.h"
#include "game/frontend/menu/column.h"
#include "game/frontend/menu/reports.h"
#include "game/frontend/menu/savegames.h"
#include "game/frontend/menu/simulator.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/options.h"
#include "game/frontend/options/keymap.h"
#include "game/frontend/picturescreen.h"
#include "game/screen/dialog/media.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/windowtext.h"
#include "game/sound/music.h"
#include "game/text/langstring.h"
#include "game/zrnet/netgame.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/font.h"

namespace {

constexpr int musicFadeMs = 500;

template <FeScreen screen>
bool goTo(int) {
    feSetNextScreen(screen);
    return false;
}

bool titleStep(int) { return feColumnUnfold(); }

bool resumeStep(int) {
    feEndMenu(FeExit::resume);
    return false;
}

// --- Are you sure?

template <FeExit exit>
void confirmOpen() {
    feShowTitle();
    const SelectedFont font(feListFont);
    nwinPrintColored(langTranslate("Are you sure?"), 136, 380, feButtonWidth, 16, justifyCenter,
                     feSelectedColor());
    feAddActionButton({"YesButton", langTranslate("CONFIRM"), 136, 400, fePlainLook},
                      [] { feEndMenu(exit); });
}

template <FeExit exit>
bool confirmStep(int code) {
    if (code != 'c' && code != 'C') return false;
    feEndMenu(exit);
    return true;
}

void confirmClose() { nwinDeleteButton("YesButton"); }

void quitClose() {
    confirmClose();
    // Whoever thinks better of it keeps his music.
    if (feMenuExit() == FeExit::quit) musicFadeOut(musicFadeMs);
}

// --- The options' column

void optionsOpen() {
    fePushButtons(FeLayout::options);
    feSetNextScreen(FeScreen::audio);
    feShowBackground();
}

void pageOpen(std::string_view file) {
    feShowBackground();
    optionsBuildScreen(file);
}
void audioOpen() { pageOpen("screens\\audio.oef"); }
void videoOpen() { pageOpen("screens\\video.oef"); }
void gameOpen() { pageOpen("screens\\game.oef"); }
void controlsOpen() { pageOpen("screens\\controls.oef"); }
void advancedOpen() { pageOpen("screens\\advanced.oef"); }

bool pageStep(int) {
    optionsStepScreen();
    return false;
}

void returnOpen() {
    feKeepOptions();
    fePopButtons();
    feShowTitle();
}

// --- Other rooms' screens

void multiplayerOpen() {
    feClockPause();
    lobbyOpen();
}
bool multiplayerStep(int code) { return lobbyInput(code) != 0; }
void multiplayerClose() {
    feClockResume();
    lobbyClose();
}

void introOpen() {
    musicFadeOut(musicFadeMs);
    const GamePath path = mainResolvePath("VID00100.mmf");
    if (!fileExists(path)) logMissing("movie", path);
    if (fileExists(path) || cdShowSwapScreen("VID00100")) feWatchMovie(path);
    musicSelectSong(feTitleSong);
}

void movieTestOpen() { feWatchMovie("movies\\test.rlv"); }

bool movieTestStep(int) {
    feGoToAudio();
    return false;
}

// In the order of FeScreen.
const FrontEndScreen feScreenTable[] = {
    {"MAIN MENU", 228, feShowTitle, titleStep},
    {"NEW GAME", 231},
    {"LOAD GAME", 232, feLoadScreenOpen, feLoadScreenStep, feSlotScreenClose},
    {"SAVE GAME", 233, feSaveScreenOpen, feSaveScreenStep, feSlotScreenClose},
    {"CREW", 234, crewScreenOpen},
    {"OPTIONS", -1, optionsOpen},
    {"MULTIPLAYER", -1, multiplayerOpen, multiplayerStep, multiplayerClose},
    {"VIEW INTRO", 238, introOpen, goTo<FeScreen::title>},
    {"QUIT", 239, confirmOpen<FeExit::quit>, confirmStep<FeExit::quit>, quitClose},
    {"CREDITS", 247, creditsShow, goTo<FeScreen::title>},
    {"CONTINUE", 245, nullptr, resumeStep},
    {"SIMULATOR", -1, feSimulatorOpen, feSimulatorStep, feSimulatorClose},
    {"RESTART", 255, confirmOpen<FeExit::replay>, confirmStep<FeExit::replay>, confirmClose},
    {"VIDEO", 188, videoOpen, pageStep, optionsCloseScreen},
    {"AUDIO", 189, audioOpen, pageStep, optionsCloseScreen},
    {"CONTROLS", 191, keymapScreenOpen, keymapScreenRun, keymapScreenClose},
    {"KEYBOARD", 192, keymapScreenOpen, keymapScreenRun, keymapScreenClose},
    {"RETURN", 193, returnOpen, goTo<FeScreen::title>},
    {"EXIT", 241, confirmOpen<FeExit::quit>, nullptr, confirmClose},
    {"", -1, missionCreateOpen, missionCreateStep, missionCreateClose},
    {"REPLAY", 246, nullptr, resumeStep},
    {"GAME SETTINGS", -1, gameOpen, pageStep, optionsCloseScreen},
    {"HUD OPTIONS", -1, advancedOpen, pageStep, optionsCloseScreen},
    {"CONTROLS", -1, controlsOpen, pageStep, optionsCloseScreen},
    {"QUICK BATTLE", -1, quickBattleOpen, quickBattleStep, quickBattleClose},
    {"DEBRIEF", -1, debriefScreenOpen, debriefScreenStep, debriefScreenClose},
    {"STATS", -1, statsScreenOpen, reportScreenStep, optionsCloseScreen},
    {"OBJECTIVES", -1, objectivesScreenOpen, reportScreenStep, optionsCloseScreen},
    {"", -1, movieTestOpen, movieTestStep},
};
static_assert(std::size(feScreenTable) == feScreenCount);

}  // namespace

const FrontEndScreen& feRow(FeScreen screen) { return feScreenTable[size_t(screen)]; }

void feKeepOptions() { optionsWriteValues("options.kmf"); }

void feWatchMovie(std::string_view path) {
    const CreditsStandstill standstill;
    const bool queueWasOn = mmQueueEnabled();
    feClockPause();
    PictureScreen screen("movie window");
    nwinShow();
    nwinRefresh();
    dialogSetFullscreenName("movie window");
    mmQueueEnable(true);

    movieSetFlags(movieCentered);
    moviePlayInWindow(nwinGetWbxId(), path);
    while (movieIsPlaying() && !dialogIsSkipKey(nwinPollInput()) && !mainQuitRequested())
        frameWait();
    movieRequestStop();
    movieStep();
    movieSetDrawHook({});
    dialogDrainInput();

    mmQueueEnable(queueWasOn);
    dialogSetFullscreenName("");
    colorRestorePalette();
    feClockResume();
}
