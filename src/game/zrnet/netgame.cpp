#include "game/zrnet/netgame.h"

#include "base/state.h"
#include "game/core/clock.h"
#include "game/screen/controls/container.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/link/announce.h"
#include "game/zrnet/link/dispatch.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/links.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/settings.h"
#include "game/zrnet/ping.h"
#include "game/zrnet/sync/sync.h"
#include "game/zrnet/wiring.h"

namespace {

constexpr uint32_t cleanUpMs = 2000, boardersMs = 10'000;
constexpr uint32_t shortestStatusGapMs = 50, longestStatusGapMs = 500;

struct Timers {
    uint32_t lastCleanUp = 0, lastBoarders = 0, lastStatusStep = 0;
};
ProgramState<Timers> timers;

void cleanUp(uint32_t now) {
    if (now - timers->lastCleanUp < cleanUpMs) return;
    timers->lastCleanUp = now;
    gameListExpire();
    netTargetLinksRefresh();
    netTractorRefreshAll();
    // At the lowest bandwidth one ship's boarders would use up a machine's share every two seconds.
    if (now - timers->lastBoarders < boardersMs) return;
    timers->lastBoarders = now;
    netBoardersRefreshAll();
}

// Among many players their motion alone uses up the bandwidth, and the status still has to go.
void sendStatus(uint32_t now) {
    const uint32_t gap = now - timers->lastStatusStep;
    if (!netGameActive() || gap < shortestStatusGapMs) return;
    if (gap < longestStatusGapMs && !netUnderBandwidthLimit()) return;
    timers->lastStatusStep = now;
    netPeriodicStatusStep();
}

}  // namespace

void netStartup() {
    peersInstall(&netPeers());
    netSession().above = &netGameListener();
    netSession().Start();
    (void)SetupPorts();  // the list of games tries again
}

void netShutdown() {
    netSendBye();
    lobbyShutdown();
    screenContainer().RemoveAllFinal();
    netSession().Stop();
}

void netTick() {
    netSessionTick();
    pingService();
    cleanUp(netSession().now());
    netTrimSendLog();
    sendStatus(netSession().now());
    netAnnounceTick();
    netCallbackRunDue();
    netCheckLinkDeadlines();
}

void netStartGame() {
    const GameSettings& settings = gameSettings();
    netSetGameInProgress(true);
    netState().basesRepair = settings.basesRepair;
    clockSetTimeScale(settings.gameSpeed);
    netClearSendLog();
    netSession().bandwidthBudget = static_cast<uint32_t>(settings.bandwidth);
    netOnShipCountChanged();
    if (netIsHost()) netSetGameOpen(settings.gameType == GameType::open);
}

void netEndGame() {
    netSetGameInProgress(false);
    netState().basesRepair = false;
    clockSetTimeScale(1.0);
    netClearQueuedPackets();
    netCmdLineGameIsOver();
}
