#include "game/zrnet/lobby/cmdline.h"

#include "base/letters.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/lobby.h"
#include "platform/clock.h"

#include <optional>
#include <string>

namespace {

constexpr uint32_t retryMs = 60000;

struct CommandLine {
    bool start = false, host = false, nameFixed = false, over = false;
    std::optional<uint32_t> firstFailure;
};
ProgramState<CommandLine> commandLine;

}  // namespace

void netCmdLineConnect(std::string_view hostAddress) {
    commandLine->start = true;
    commandLine->host = false;
    lobbySetJoinAddress(hostAddress);
}

void netCmdLineServe() { commandLine->start = commandLine->host = true; }

void netCmdLineName(std::string_view playerName) {
    const std::string name = charactersOfText(playerName);
    if (textTrim(name).empty()) return;  // he keeps the name of his options
    lobbySetPlayerName(textTrim(name));
    commandLine->nameFixed = true;
}

bool netCmdLineStart() { return commandLine->start; }
bool netCmdLineIsHost() { return commandLine->host; }
void netCmdLineGameIsOver() { commandLine->over = commandLine->start; }
bool netCmdLineIsOver() { return commandLine->over; }
bool netPlayerNameFixed() { return commandLine->nameFixed; }

void netCmdLineExit() { mainRequestQuit(); }

bool netConnectRetryWindow() {
    const uint32_t now = tickCount();
    std::optional<uint32_t>& since = commandLine->firstFailure;
    if (!since) since = now;
    if (now < *since) since = now - 1;
    return now - *since > retryMs;
}
