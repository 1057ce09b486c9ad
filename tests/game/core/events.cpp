#include "game/core/events.h"

#include "game/core/callbacks.h"
#include "game/core/clock.h"
#include "game/core/deadline.h"
#include "game/core/frametime.h"
#include "game/core/namedevents.h"
#include "game/script/interpret.h"
#include "platform/fakes.h"
#include "tests/support/script.h"

#include <gtest/gtest.h>
#include <string>

class EventTest : public testing::Test {
protected:
    void TearDown() override { interpretFreeAll(); }
    void SetUp() override { clockGetGameTime(); }
    auto say(char letter) {
        return [this, letter] { said += letter; };
    }
    void tick(uint64_t milliseconds) {
        machine.advance(milliseconds);
        mainBeginFrame();
        callbackRunDue();
        eventRunDue();
        mainEndFrame();
    }

    FakeClock machine;
    Installed<Clock> installed{machine};
    std::string said;
};

TEST_F(EventTest, RunInTheOrderOfTheirTimes) {
    eventAdd(say('c'), 300);
    eventAdd(say('a'), 100);
    eventAdd(say('b'), 100);
    const TimedEvent gone = eventAdd(say('x'), 100);
    eventDelete(gone);
    EXPECT_FALSE(eventIsPending(gone));
    eventAdd(say('-'), -5);  // its time is over
    tick(99);
    EXPECT_EQ(said, "-");
    tick(1);
    EXPECT_EQ(said, "-ab");
    tick(1000);
    EXPECT_EQ(said, "-abc");
}

TEST_F(EventTest, WhatARunningEventAddsWaitsForTheNextTick) {
    eventAdd(
        [this] {
            said += '1';
            eventAdd(say('2'), 0);
        },
        0);
    tick(1);
    EXPECT_EQ(said, "1");
    tick(0);
    EXPECT_EQ(said, "12");
}

TEST_F(EventTest, AnEventMayDeleteOrRescheduleItself) {
    TimedEvent deleted, repeated;
    deleted = eventAdd(
        [&] {
            said += 'd';
            eventDelete(deleted);
        },
        10);
    repeated = eventAdd(
        [&] {
            said += 'r';
            if (said.size() < 4) eventReschedule(repeated, 10);
        },
        20);
    tick(20);
    EXPECT_EQ(said, "dr");
    EXPECT_TRUE(eventIsPending(repeated));
    for (int i = 0; i < 5; ++i) tick(10);
    EXPECT_EQ(said, "drrr");
    EXPECT_FALSE(eventIsPending(repeated));
}

TEST_F(EventTest, ATickInsideAnEventRunsTheOthersOnce) {
    eventAdd(
        [this] {
            said += '(';
            tick(100);
            said += ')';
        },
        0);
    eventAdd(say('a'), 50);
    eventAdd(say('b'), 200);
    tick(10);
    EXPECT_EQ(said, "(a)");
    tick(100);
    EXPECT_EQ(said, "(a)b");
}

TEST_F(EventTest, APauseDelaysWhatIsDue) {
    eventAdd(say('a'), 1000);
    machine.advance(400);
    eventPause(true);
    const double pausedAt = clockGetGameTime();
    eventAdd(say('b'), 700);
    machine.advance(10000);
    eventRunDue();
    EXPECT_EQ(said, "");
    clockSetGameTime(pausedAt);
    eventPause(false);
    tick(599);
    EXPECT_EQ(said, "");
    tick(1);
    EXPECT_EQ(said, "a");
    tick(100);
    EXPECT_EQ(said, "ab");
}

TEST_F(EventTest, ScriptCallbacksRunOnceAfterTheirDelay) {
    scriptTestStart();
    const Script script("var a  var b  proc first { a = a + 1 }  proc second { b = b + 1 }");
    tick(10);
    callbackAdd(script.proc("first"), 0);
    callbackAdd(script.proc("second"), 1);
    tick(10);
    EXPECT_EQ(script.global(0), 1);
    tick(900);
    EXPECT_EQ(script.global(1), 0);
    const CallbackId deleted = callbackAdd(script.proc("first"), 0);
    callbackDelete(deleted);
    tick(200);
    EXPECT_EQ(script.global(0), 1);
    EXPECT_EQ(script.global(1), 1);
    callbackAdd(script.proc("first"), 0);
    callbackAdd(script.proc("second"), 0);
    callbackDeleteByKey(script.proc("second"));
    tick(10);
    EXPECT_EQ(script.global(0), 2);
    EXPECT_EQ(script.global(1), 1);
}

TEST_F(EventTest, CallbacksOfADeadProgramDoNotRun) {
    scriptTestStart();
    Script script("proc never { }  proc leave { exit }");
    callbackAdd(script.proc("never"), 0);
    clockSetDeadlineHandler(script.proc("never"));
    EXPECT_TRUE(nevs_addEvent("one", script.proc("never"), true));
    script.proc("leave").interrupt();
    tick(10);
    clockCheckMissionDeadline();
    EXPECT_FALSE(nevs_signal("one"));
}

TEST_F(EventTest, NamedEventsServeOneSignalAnUpdate) {
    EXPECT_TRUE(nevs_addCevent(
        "Kept", [this](std::string_view name) { said += name; }, true));
    EXPECT_TRUE(nevs_addCevent(
        "once", [this](std::string_view) { said += '1'; }, false));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(nevs_signal("KEPT"));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(nevs_signal("once"));
    nevs_update();
    EXPECT_EQ(said, "Kept1");
    EXPECT_FALSE(nevs_signal("once"));
    for (int i = 0; i < 5; ++i) nevs_update();
    EXPECT_EQ(said, "Kept1KeptKept");
    EXPECT_TRUE(nevs_clearevent("kept"));
    EXPECT_FALSE(nevs_clearevent("kept"));
}

TEST_F(EventTest, AOneShotNamedEventMayArmItselfAgain) {
    std::function<void(std::string_view)> again = [&](std::string_view name) {
        said += 'x';
        EXPECT_TRUE(nevs_addCevent(name, again, false));
        EXPECT_TRUE(nevs_signal(name));
    };
    EXPECT_TRUE(nevs_addCevent("e", again, false));
    nevs_signal("e");
    nevs_update();
    EXPECT_EQ(said, "x");
    nevs_update();
    EXPECT_EQ(said, "xx");
}

TEST_F(EventTest, FortyNamedEventsAreTheMost) {
    for (int i = 0; i < 40; ++i)
        EXPECT_TRUE(nevs_addCevent(
            std::to_string(i), [](std::string_view) {}, true));
    EXPECT_FALSE(nevs_addCevent(
        "more", [](std::string_view) {}, true));
    EXPECT_TRUE(nevs_addCevent(
        "7", [](std::string_view) {}, true));
}
