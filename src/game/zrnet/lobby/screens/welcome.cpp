// The screens that ask for names: the player's, and that of a new game.
#include "base/state.h"
#include "base/text.h"
#include "game/core/config.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/announce.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/screens/kit.h"
#include "game/zrnet/lobby/screens/screens.h"

namespace {

struct Names {
    std::string player, game;  // as they are typed
    std::string savedGame;
    bool playerSet = false, gameSet = false;  // otherwise the screen proposes one
    // A start from the command line passes each screen once.
    bool nameScreenPassed = false, gameScreenPassed = false;
};
ProgramState<Names> names;

void writeOption(const char* key, const std::string& value) {
    configWriteValue("options.cfg", textFormat("%s = %s\n", key, value.c_str()));
}

void askForName() {
    screenContainer().MessageBox(langTranslate("Error"),
                                 langTranslate("You must enter a name to continue."));
}

void startProtocol(NetProtocol protocol) {
    if (!netSetProtocol(protocol)) return;
    writeOption("defaultPlayerName", names->player);
    lobbySetScreen(LobbyScreen::gameList);
}

void chooseProtocol(NetProtocol protocol) {
    if (names->player.empty() || names->player.starts_with(' ')) return askForName();
    startProtocol(protocol);
}

std::string proposedGameName() {
    return textFormat(langTranslate("%s's Game"), names->player.c_str())
        .substr(0, netLongestGameName);
}

void tellPortIsTaken() {
    screenContainer().MessageBox(
        langTranslate("Error"),
        textFormat(langTranslate("Could not listen on port %d. Is another game using it?"),
                   netStreamPort),
        [] {
            if (netCmdLineStart()) netCmdLineExit();
        });
}

void createGame() {
    lobbyResetNetState();
    if (!netStartListening()) return tellPortIsTaken();
    if (names->gameSet) writeOption("defaultGameName", names->game);
    netSession().gameName = names->savedGame = names->game;
    netSetHost(true);
    netSetNetworkState(NetPhase::lobby);
    lobbySetScreen(LobbyScreen::room);
    lobbySeatPlayer(hostSlot, names->player, {});
    lobbyOpenSettings(true);
    netAnnounceSet(true);
}

void createNamedGame() {
    if (textTrim(names->game).empty()) return askForName();
    if (names->game != proposedGameName()) names->gameSet = true;
    createGame();
}

}  // namespace

void lobbySetPlayerName(std::string_view name) {
    if (netPlayerNameFixed()) return;
    names->player = name.substr(0, netLongestPlayerName);
    names->playerSet = true;
}

void lobbySetGameName(std::string_view name) {
    names->game = names->savedGame = name.substr(0, netLongestGameName);
    names->gameSet = true;
}

const std::string& lobbyPlayerName() { return names->player; }

void lobbyRestoreGameName() {
    if (names->gameSet) names->game = names->savedGame;
}

void lobbyNameConfirm() { chooseProtocol(NetProtocol::ip); }
void lobbyNewGameConfirm() { createNamedGame(); }

void lobbyNameEnter() {
    namespace place = lobbyLayout::playerName;
    const char* const proposed = langTranslate("Default");
    if (!names->playerSet) lobbySetPlayerName(proposed);
    lobbyAddButton(0, place::ipx, [] { chooseProtocol(NetProtocol::ipx); });
    lobbyAddButton(1, place::tcp, [] { chooseProtocol(NetProtocol::ip); });
    lobbyAddButton(2, place::back, lobbyClose);
    lobbyAddInput(0, place::name, names->player, netLongestPlayerName, {},
                  names->player == proposed);

    if (!netCmdLineStart()) return;
    std::exchange(names->nameScreenPassed, true) ? netCmdLineExit()
                                                 : startProtocol(NetProtocol::ip);
}

void lobbyNewGameEnter() {
    namespace place = lobbyLayout::newGame;
    if (!names->gameSet) names->game = proposedGameName();
    lobbyClearChat();
    netSession().password.clear();
    lobbyAddButton(0, place::create, createNamedGame);
    lobbyAddButton(1, place::back, [] { lobbySetScreen(LobbyScreen::gameList); });
    lobbyAddInput(0, place::name, names->game, netLongestGameName);
    lobbyAddPasswordInput(1, place::password, netSession().password);

    if (!netCmdLineStart()) return;
    std::exchange(names->gameScreenPassed, true) ? netCmdLineExit() : createGame();
}
