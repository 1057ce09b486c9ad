#include "game/zrnet/lobby/lobby.h"

#include "base/state.h"
#include "game/core/files.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/frontend/picturescreen.h"
#include "game/frontend/pointer.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/script/interpret.h"
#include "game/text/langstring.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/link/announce.h"
#include "game/zrnet/link/dispatch.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/scenarios.h"
#include "game/zrnet/lobby/screens/layout.h"
#include "game/zrnet/lobby/screens/screens.h"
#include "game/zrnet/sync/sync.h"
#include "Wbx/mouse.h"

namespace {

constexpr std::string_view windowName = "network window";

struct ScreenRow {
    lobbyLayout::Pictures pictures;
    void (*enter)() = nullptr;
    void (*step)(int code) = nullptr;  // each frame, before the controls get the code
    void (*leave)() = nullptr;         // before they are removed
    void (*confirm)() = nullptr;       // on Enter
    void (*back)() = nullptr;          // on Esc, which otherwise closes the lobby
};

template <LobbyScreen screen>
void backTo() {
    lobbySetScreen(screen);
}

// In the order of LobbyScreen.
constexpr ScreenRow screenTable[] = {
    {.pictures = lobbyLayout::playerName::pictures,
     .enter = lobbyNameEnter,
     .confirm = lobbyNameConfirm},
    {.pictures = lobbyLayout::gameList::pictures,
     .enter = lobbyGameListEnter,
     .confirm = lobbyJoinSelected,
     .back = backTo<LobbyScreen::playerName>},
    {.pictures = lobbyLayout::newGame::pictures,
     .enter = lobbyNewGameEnter,
     .confirm = lobbyNewGameConfirm,
     .back = backTo<LobbyScreen::gameList>},
    {.pictures = lobbyLayout::room::pictures,
     .enter = lobbyRoomEnter,
     .step = lobbyRoomStep,
     .back = lobbyRoomBack},
    {.pictures = lobbyLayout::connecting::pictures,
     .enter = lobbyConnectingEnter,
     .step = lobbyConnectingStep,
     .leave = lobbyConnectingLeave,
     .back = lobbyConnectingBack},
    {.pictures = lobbyLayout::question::passwordPictures,
     .enter = lobbyPasswordEnter,
     .confirm = lobbyPasswordConfirm,
     .back = lobbyPasswordBack},
    {.pictures = lobbyLayout::question::addressPictures,
     .enter = lobbyAddressEnter,
     .confirm = lobbyAddressConfirm,
     .back = backTo<LobbyScreen::gameList>},
    {.pictures = lobbyLayout::gameStartPictures},
    {.pictures = lobbyLayout::campaign::pictures,
     .enter = lobbyCampaignEnter,
     .back = lobbySettingsBack},
    {.pictures = lobbyLayout::quickMatch::pictures,
     .enter = lobbyQuickMatchEnter,
     .back = lobbySettingsBack},
    {.pictures = lobbyLayout::ship::pictures,
     .enter = lobbyShipEnter,
     .leave = lobbyShipLeave,
     .back = backTo<LobbyScreen::room>},
};

struct Lobby {
    LobbyScreen screen = LobbyScreen::none, previous = LobbyScreen::none;
    bool leaving = false;
    int savedWindow = -1;
};
ProgramState<Lobby> lobby;

bool isOpen() { return lobby->screen != LobbyScreen::none; }
const ScreenRow& row() { return screenTable[size_t(lobby->screen)]; }

// A message box that goes with the screen runs its callback, which wants another screen.
void leaveScreen() {
    lobby->leaving = true;
    if (row().leave) row().leave();
    screenContainer().RemoveAll();
    screenContainer().SetHelpMode(false);
    lobby->leaving = false;
}

void enterScreen(LobbyScreen screen) {
    lobby->previous = std::exchange(lobby->screen, screen);
    nwinSelectByName(windowName);
    screenContainer().Begin(row().pictures.pressed, row().pictures.normal);
    if (row().enter) row().enter();
    mouseBeginScreen();
}

void closeWindow() {
    leaveScreen();
    lobby->screen = LobbyScreen::none;
    if (netPhase() < NetPhase::playing) lobbyLeaveGame();
    nwinDelete(windowName);
    nwinSelect(std::exchange(lobby->savedWindow, -1));
    nwinShow();
    nwinRefresh();
}

void loadScenarios() {
    netScenarioReload();
    GameSettings& settings = gameSettingsEdit();
    settings.scenarioKind = ScenarioKind::campaign;
    if (netScenarioCount(ScenarioKind::campaign) > 0) settings.campaignIndex = 0;
    lobbyLoadScenario();
    settings.scenarioKind = ScenarioKind::quickMatch;
    lobbyLoadScenario();
    gameSettings() = settings;
}

}  // namespace

void lobbyOpen() {
    if (!netIsStarted()) return void(nwinRefresh());
    if (isOpen()) closeWindow();
    lobby->savedWindow = nwinGetCurrent();
    nwinCreate(windowName, 0, 0, 640, 480, 0, PictureScreen::windowFlags);
    nwinSelectByName(windowName);
    nwinShow();
    // The menu has paused the game, but scripts and the ship on display need its clocks.
    mainSetPaused(1);
    mainSetPaused(0);
    mouseShow();

    loadScenarios();
    lobbyRestoreGameName();
    if (const OutsideScripts outside; fileExists(interpretMapPath("netinit.int")))
        interpretRunScript("netinit.int");
    enterScreen(LobbyScreen::playerName);
}

int lobbyInput(int code) {
    if (!isOpen()) return code == editEscape ? 0 : code;
    nwinSelectByName(windowName);
    const LobbyScreen shown = lobby->screen;
    if (row().step) row().step(screenContainer().IsMessageBoxShown() ? -1 : code);
    screenContainer().Draw();
    const int left = screenContainer().HandleInput(code);
    if (lobby->screen != shown) return left;
    if (left == editEnter && row().confirm) row().confirm();
    if (left != editEscape) return left;
    if (!row().back) return 0;
    row().back();
    return left;
}

void lobbyClose() {
    if (!isOpen() || lobby->leaving) return;
    closeWindow();
    feResetNextScreen();
    if (netCmdLineStart() && netPhase() < NetPhase::playing) netCmdLineExit();
}

std::string lobbyGetCurrent() { return gameSettings().startScript; }

void lobbyShutdown() {
    if (isOpen()) leaveScreen();
    lobby->screen = LobbyScreen::none;
    netScenarioClear();
}

LobbyScreen lobbyScreen() { return lobby->screen; }
LobbyScreen lobbyPreviousScreen() { return lobby->previous; }

void lobbySetScreen(LobbyScreen screen) {
    if (!isOpen() || lobby->leaving) return;
    if (screen == LobbyScreen::none) return lobbyClose();
    leaveScreen();
    enterScreen(screen);
}

bool lobbyIsBehindRoom(LobbyScreen screen) { return screen >= LobbyScreen::campaign; }

bool lobbyInGameLobby() {
    using enum LobbyScreen;
    const LobbyScreen screen = lobby->screen;
    return screen == room || screen == password || screen == gameStart || lobbyIsBehindRoom(screen);
}

void lobbyShowGameStart() { lobbySetScreen(LobbyScreen::gameStart); }

void lobbyShowLinkFailure(std::string_view text) {
    if (!isOpen()) return;
    screenContainer().MessageBox(langTranslate("Failure"), text, [] {
        lobbyLeaveGame();
        lobbySetScreen(LobbyScreen::playerName);
    });
}

void lobbyResetNetState() {
    lobbyResetJoin();
    netSession().lateJoiner = false;
    netSetHost(false);
    netCallbackReset();
    netPairEventClearAll();
    netClearQueuedPackets();

    GameSettings settings;
    settings.scenarioKind = netScenarioDefaultKind();
    if (settings.scenarioKind == ScenarioKind::campaign) settings.campaignIndex = 0;
    if (settings.scenarioKind == ScenarioKind::quickMatch) settings.quickMatchIndex = 0;
    gameSettings() = gameSettingsEdit() = settings;
}

void lobbyLeaveGame() {
    netSetNetworkState(NetPhase::none);
    if (netSession().announcing) netAnnounceSet(false);
    netSendByeAndLeave();
}
