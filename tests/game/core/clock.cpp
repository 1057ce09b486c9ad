#include "game/core/clock.h"

#include "game/core/deadline.h"
#include "game/core/frametime.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/script/interpret.h"
#include "platform/fakes.h"
#include "tests/support/script.h"

#include <gtest/gtest.h>

class ClockTest : public testing::Test {
protected:
    void TearDown() override { interpretFreeAll(); }
    FakeClock machine;
    Installed<Clock> installed{machine};
};

TEST_F(ClockTest, EachClockGoesAtItsOwnRate) {
    EXPECT_EQ(clockGetGameTimeMs(), 0);  // the first look starts the clocks
    machine.advance(1000);
    EXPECT_EQ(clockGetGameTimeMs(), 1000);
    clockSetTimeScale(0.5);
    clockSetMissionTimeScale(2);
    machine.advance(1000);
    EXPECT_DOUBLE_EQ(clockGetGameTime(), 1.5);
    EXPECT_DOUBLE_EQ(clockGetMissionTime(), 3);
    clockAdvance(10);
    EXPECT_DOUBLE_EQ(clockGetGameTime(), 11.5);
    EXPECT_DOUBLE_EQ(clockGetMissionTime(), 13);
    EXPECT_DOUBLE_EQ(clockGetRealTime(), 1002);
}

TEST_F(ClockTest, ScalesStayWithinTheirBounds) {
    struct Case {
        double scale, second;
    };
    for (const Case& one : {Case{0, 0.00001}, {-1, 0.00001}, {10, 3.99999}, {4, 3.99999}}) {
        clockSetTimeScale(one.scale);
        const double before = clockGetGameTime();
        machine.advance(1000);
        EXPECT_NEAR(clockGetGameTime() - before, one.second, 1e-12) << one.scale;
    }
    clockSetMissionTimeScale(0);
    const double before = clockGetMissionTime();
    machine.advance(1000);
    EXPECT_NEAR(clockGetMissionTime() - before, 0.01, 1e-12);
}

TEST_F(ClockTest, TheMachinesCounterMayWrap) {
    machine.set(0xFFFFFFFFull - 499);
    clockGetGameTime();
    machine.advance(1000);
    EXPECT_EQ(clockGetGameTimeMs(), 1000);
}

TEST_F(ClockTest, StardateCountsFiftyMilliseconds) {
    clockGetGameTime();
    machine.advance(777);
    clockSetStarDate(5000);
    machine.advance(49);
    EXPECT_EQ(clockGetStarDate(), 5000);
    machine.advance(1);
    EXPECT_EQ(clockGetStarDate(), 5001);
    struct : Peers {
        uint32_t netGetTime() override { return 100000; }
    } network;
    peersInstall(&network);
    netState().gameActive = true;
    clockSetStarDate(7);
    machine.advance(1000);
    EXPECT_EQ(clockGetStarDate(), 7);
    netState().gameActive = false;  // it goes on from there
    machine.advance(100);
    EXPECT_EQ(clockGetStarDate(), 9);
}

TEST_F(ClockTest, DeadlineAndItsWarningRunOnce) {
    scriptTestStart();
    const Script script(
        "var passed  var warned  proc pass { passed = passed + 1 }  proc warn { warned = warned + "
        "1 }");
    clockGetGameTime();
    clockSetMissionDeadline(10);
    clockSetDeadlineWarning(5);
    clockSetDeadlineHandler(script.proc("pass"));
    clockSetDeadlineWarningHandler(script.proc("warn"));
    for (int second = 0; second < 20; ++second) {
        machine.advance(1000);
        clockCheckMissionDeadline();
        EXPECT_EQ(script.global(1), second >= 5) << second;
        EXPECT_EQ(script.global(0), second >= 10) << second;
    }
    // A warning that comes after the deadline goes with it.
    clockSetMissionDeadline(1);
    clockSetDeadlineWarning(2);
    clockSetDeadlineHandler(script.proc("pass"));
    clockSetDeadlineWarningHandler(script.proc("warn"));
    machine.advance(1500);
    clockCheckMissionDeadline();
    machine.advance(1500);
    clockCheckMissionDeadline();
    EXPECT_EQ(script.global(0), 2);
    EXPECT_EQ(script.global(1), 1);
}

TEST_F(ClockTest, FrameStepsCoverTheTimeBetweenFinishedFrames) {
    EXPECT_EQ(mainBeginFrame(), 10u);  // there was none before
    mainEndFrame();
    machine.advance(16);
    EXPECT_EQ(mainBeginFrame(), 16u);
    machine.advance(4);
    EXPECT_EQ(mainBeginFrame(), 20u);  // the frame before was not finished
    EXPECT_FLOAT_EQ(float(mainGetFrameTime()), 0.02f);
    mainEndFrame();
    EXPECT_EQ(mainBeginFrame(), 0u);
    machine.advance(60000);
    mainResetFrameTime();
    EXPECT_EQ(mainGetFrameTimeMs(), 10);
    EXPECT_EQ(mainBeginFrame(), 10u);
    mainEndFrame();
    clockSetGameTime(1);  // back
    EXPECT_EQ(mainBeginFrame(), 10u);
}
