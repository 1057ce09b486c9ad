#include "game/zrnet/netgame.h"

#include "game/core/clock.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/link/announce.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/settings.h"
#include "tests/support/fakemachine.h"
#include "tests/support/script.h"

#include <gtest/gtest.h>

TEST(NetGame, ItsSettingsHoldFromItsStartToItsEnd) {
    FakeMachine machine;
    const auto gameSecondsInTen = [&] {
        const double before = clockGetGameTime();
        machine.clock.advance(10'000);
        return clockGetGameTime() - before;
    };
    netStartup();
    netSetHost(true);
    ASSERT_TRUE(netStartListening());
    gameSettings().gameSpeed = 0.6;
    gameSettings().bandwidth = 4096;
    gameSettings().gameType = GameType::open;

    netStartGame();
    EXPECT_TRUE(netGameActive() && netBasesRepair() && netIsGameOpen());
    EXPECT_EQ(netSession().bandwidthBudget, 4096u);
    EXPECT_NEAR(gameSecondsInTen(), 6, 0.01);

    netEndGame();
    EXPECT_FALSE(netGameActive() || netBasesRepair() || netIsGameOpen() || netSession().listener);
    EXPECT_NEAR(gameSecondsInTen(), 10, 0.01);
    netSession().Stop();
}

class LostLinks : public ScriptTest {};

TEST_F(LostLinks, OneThatBrokeWhileTheMissionWasLoadingIsToldOnce) {
    netSetNetworkState(NetPhase::linked);
    netCallShipDisconnect(0, 3);
    netSetNetworkState(NetPhase::playing);
    netCallShipDisconnect(2, 1);
    netCallbackRunDue();

    Script script("var heard = 0  proc broke(a, b) { heard = heard * 100 + a * 10 + b }");
    run(1);
    netSetEventHandler(NetEvent::disconnect, script.proc("broke"));
    netCallbackRunDue();
    netCallShipDisconnect(2, 0);
    netCallbackRunDue();
    EXPECT_EQ(script.global(0), 2120);
}
