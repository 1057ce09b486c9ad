// The way into somebody else's game: the list of games or an address, the wait, and the password.
#include "base/state.h"
#include "base/text.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/screens/kit.h"
#include "game/zrnet/lobby/screens/screens.h"

namespace {

constexpr uint32_t patienceMs = 15000, commandLinePatienceMs = 75000;
constexpr int passwordRetries = 2;
constexpr size_t longestAddress = 255;
constexpr int gamesList = 0, statusText = 10;

struct Join {
    SockAddress target;
    uint32_t startTime = 0;
    bool attempted = false, byAddress = false;
    int retries = 0;
    bool gavePassword = false;
};

struct Joining {
    Join join;
    std::string address, password;  // as they are typed
    bool failureShown = false;
    bool listPassed = false;  // by a host that was started from the command line
};
ProgramState<Joining> state;

// --- The list of games

void create() {
    if (!netHasHostConnection()) return lobbySetScreen(LobbyScreen::newGame);
    screenContainer().MessageBox(langTranslate("Error"),
                                 langTranslate("Remote clients cannot create games."));
}

void beginJoin(bool byAddress) {
    lobbyResetNetState();
    state->join.byAddress = byAddress;
    lobbySetScreen(LobbyScreen::connecting);
}

void askForAddress() {
    if (netGetProtocol() == NetProtocol::ip) lobbySetScreen(LobbyScreen::hostAddress);
}

// --- Connecting

void sendRequest() { netSendJoinRequest(lobbyPlayerName(), netSession().password); }

bool findTarget() {
    Join& join = state->join;
    if (join.byAddress) return join.target.Parse(textTrim(state->address));
    const auto selected = gameListGetSelectedAddress();
    if (selected) join.target = *selected;
    return selected.has_value();
}

bool connect() {
    SockAddress& target = state->join.target;
    if (!findTarget()) return false;
    target.SetPort(netStreamPort);
    screenContainer().SetText(
        statusText, textFormat(langTranslate("Connecting to %s"), target.Format().c_str()));
    return netConnectToHost(target);
}

void failToReach(const char* format) {
    const Join& join = state->join;
    const bool unknown = join.byAddress && join.target.IsEmpty();
    const std::string host = unknown ? state->address : join.target.Format();
    lobbyConnectFailed(textFormat(langTranslate(format), host.c_str()));
}

void connectHasFailed() {
    Join& join = state->join;
    if (!join.byAddress) return failToReach("Could not connect to host %s (Error)");
    // The host may have been started at the same moment.
    if (netCmdLineStart() && !netConnectRetryWindow())
        join.attempted = false;
    else
        failToReach("Could not connect to host %s (Remote Error)");
}

void afterFailure() {
    state->failureShown = false;
    if (netCmdLineStart()) return netCmdLineExit();
    lobbySetScreen(state->join.byAddress ? LobbyScreen::playerName : LobbyScreen::gameList);
}

void tellAndLeave(std::string_view title, std::string_view text) {
    if (lobbyScreen() != LobbyScreen::none && !std::exchange(state->failureShown, true))
        screenContainer().MessageBox(title, text, afterFailure);
    netLeaveSession();
}

const char* reasonFor(const JoinAnswer& answer) {
    if (!answer.versionOk) return "Game versions do not match";
    if (!answer.slotFree) return "Game full";
    return answer.accepting ? "Incorrect password" : "Game closed";
}

// --- The password

void tryPassword() {
    netSession().password = std::exchange(state->password, {});
    state->join.gavePassword = true;
    sendRequest();
    lobbySetScreen(LobbyScreen::connecting);
}

void giveUpPassword() {
    state->password.clear();
    netLeaveSession();
    netCmdLineStart() ? netCmdLineExit() : lobbySetScreen(LobbyScreen::gameList);
}

}  // namespace

void lobbyJoinSelected() {
    if (gameListSelected() >= 0) beginJoin(false);
}
void lobbyAddressConfirm() { beginJoin(true); }
void lobbyPasswordConfirm() { tryPassword(); }
void lobbyPasswordBack() { giveUpPassword(); }

void lobbyResetJoin() { state->join = {}; }
void lobbySetJoinAddress(std::string_view text) { state->address = text.substr(0, longestAddress); }

void lobbyGameListEnter() {
    namespace place = lobbyLayout::gameList;
    gameListSelect(-1);
    lobbyClearChat();
    netSession().password.clear();
    if (!netSession().datagramSocket) (void)SetupPorts();  // an address works without it

    lobbyAddButton(0, place::create, create);
    lobbyAddButton(1, place::join, lobbyJoinSelected);
    lobbyAddButton(2, place::byAddress, askForAddress);
    lobbyAddButton(3, place::back, [] { lobbySetScreen(LobbyScreen::playerName); });
    lobbyAddList(gamesList, place::games,
                 {.items = &gameListNames(),
                  .onSelect = gameListSelect,
                  .onDoubleClick = lobbyJoinSelected});
    if (netGetProtocol() != NetProtocol::ip)
        screenContainer().SetButtonPressedImage(2, place::noAddressLook,
                                                place::noAddressPressedLook);

    if (!netCmdLineStart()) return;
    if (!netCmdLineIsHost()) return askForAddress();
    std::exchange(state->listPassed, true) ? netCmdLineExit() : create();
}

void lobbyRefreshGameList() {
    if (lobbyScreen() != LobbyScreen::gameList) return;
    screenContainer().SetListTop(gamesList, gameListSelected());
    screenContainer().MarkDirty();
}

void lobbyAddressEnter() {
    namespace place = lobbyLayout::question;
    lobbyAddButton(0, place::send, lobbyAddressConfirm);
    lobbyAddButton(1, place::back, [] { lobbySetScreen(LobbyScreen::playerName); });
    lobbyAddInput(0, place::address, state->address, longestAddress, {}, true);
    if (netCmdLineStart()) beginJoin(true);
}

void lobbyPasswordEnter() {
    namespace place = lobbyLayout::question;
    state->password.clear();
    lobbyAddButton(0, place::send, lobbyPasswordConfirm);
    lobbyAddButton(1, place::back, lobbyPasswordBack);
    lobbyAddPasswordInput(0, place::password, state->password);
    if (!state->join.gavePassword) return;
    lobbyAddText(0, place::verdict);
    screenContainer().SetText(0, langTranslate("Incorrect password"), lobbyHighlightColor());
    screenContainer().SetTextAlignCentre(0);
}

void lobbyConnectingEnter() {
    lobbyAddText(statusText, lobbyLayout::connecting::status);
    state->join.startTime = tickCount();
    (void)netStartListening();  // without it the host routes this player
}

void lobbyConnectingStep(int) {
    if (state->failureShown) return;
    Join& join = state->join;
    if (tickCount() - join.startTime > (netCmdLineStart() ? commandLinePatienceMs : patienceMs))
        return failToReach("Could not connect to host %s (Timeout)");
    if (!std::exchange(join.attempted, true)) {
        screenContainer().Draw();  // looking a name up may take a while
        if ((join.byAddress && netHasHostConnection()) || connect()) sendRequest();
    }
    if (!netHasHostConnection()) connectHasFailed();
}

void lobbyConnectingLeave() { state->join.byAddress = false; }
void lobbyConnectingBack() {
    netLeaveSession();
    afterFailure();
}

JoinResult lobbyJoinAnswer(const JoinAnswer& answer) {
    if (answer.accepted()) {
        netSetHost(false);
        netSetNetworkState(NetPhase::lobby);
        lobbySetScreen(LobbyScreen::room);
        return JoinResult::joined;
    }
    if (!answer.passwordOk && state->join.retries < passwordRetries) {
        ++state->join.retries;
        lobbySetScreen(LobbyScreen::password);
        return JoinResult::tryAgain;
    }
    lobbyConnectFailed(langTranslate(reasonFor(answer)));
    return JoinResult::refused;
}

void lobbyConnectFailed(std::string_view reason) {
    tellAndLeave(langTranslate("Connection Failed"), reason);
}

void lobbyTellHostHasLeft() {
    tellAndLeave(
        langTranslate("The game is over"),
        textFormat(langTranslate("%s has closed it."), playerSlot(hostSlot).playerName.c_str()));
}
