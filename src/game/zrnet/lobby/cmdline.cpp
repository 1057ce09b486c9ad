#include "game/zrnet/lobby/cmdline.h"

#include "base/state.h"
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

// A shell gives the accented letters in two bytes each, the game has them in one.
std::string withOwnLetters(std::string_view shellText) {
    std::string text;
    for (size_t i = 0; i < shellText.size(); ++i) {
        const auto byte = static_cast<uint8_t>(shellText[i]);
        const bool leads = (byte & 0xFE) == 0xC2 && i + 1 < shellText.size();
        text += leads ? static_cast<char>((byte & 3) << 6 | (shellText[++i] & 0x3F)) : shellText[i];
    }
    return text;
}

}  // namespace

void netCmdLineConnect(std::string_view hostAddress) {
    commandLine->start = true;
    commandLine->host = false;
    lobbySetJoinAddress(hostAddress);
}

void netCmdLineServe() { commandLine->start = commandLine->host = true; }

void netCmdLineName(std::string_view playerName) {
    lobbySetPlayerName(withOwnLetters(playerName));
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
