#include "Wbx/input.h"

#include "tests/support/windowsystem.h"
#include "Wbx/buttons.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct InputPoll : testing::Test {
    WindowSystem system;
};

TEST_F(InputPoll, TheRingHoldsFortyEvents) {
    for (int i = 1; i <= 41; ++i) inputPostEvent(1000 + i);
    EXPECT_EQ(inputNextEvent(), 1001);
    inputPostEvent(2000);
    inputPostEvent(2001);
    for (int i = 2; i <= 40; ++i) EXPECT_EQ(inputNextEvent(), 1000 + i);
    EXPECT_EQ(inputNextEvent(), 2000);
    EXPECT_EQ(inputNextEvent(), eventNone);
}

TEST_F(InputPoll, AButtonGoesBeforeAKeyAndBothTellWhereThePointerWas) {
    const int window = winsysWindowCreate(100, 100, 50, 50, 1, {});
    winsysButtonAdd(window, 0, 0, 50, 50, -1, -1, 777, -1, nullptr, nullptr, nullptr, {});
    system.moveTo(120, 130);
    system.poll();
    system.input.buttons(true, false);
    system.input.type(0x1E);
    EXPECT_EQ(winsysPollInput(), 777);
    int x, y;
    inputGetEventMouse(x, y);
    EXPECT_EQ(std::pair(x, y), std::pair(120, 130));
    EXPECT_EQ(winsysPollInput(), 'a');
}

std::string calls;
void taskA(int) { calls += 'a'; }
void taskB(int) {
    calls += 'b';
    inputRemoveBackgroundTask(taskB);
}
void taskThatPolls(int) {
    inputRemoveBackgroundTask(taskThatPolls);
    inputRemoveBackgroundTask(taskB);
    winsysPollInput();
    calls += 'p';
}

TEST_F(InputPoll, TasksRunNewestFirstAndMayRemoveThemselves) {
    calls.clear();
    EXPECT_TRUE(inputAddBackgroundTask(taskA));
    EXPECT_TRUE(inputAddBackgroundTask(taskB));
    EXPECT_FALSE(inputAddBackgroundTask(taskB));
    winsysPollInput();
    EXPECT_EQ(calls, "ba");
    // Added again before the next run, it keeps its place.
    inputRemoveBackgroundTask(taskA);
    EXPECT_FALSE(inputAddBackgroundTask(taskA));
    winsysPollInput();
    EXPECT_EQ(calls, "baa");
    inputDisableBackgroundTasks();
    winsysPollInput();
    EXPECT_EQ(calls, "baa");
    EXPECT_FALSE(inputRemoveBackgroundTask(taskB));
}

TEST_F(InputPoll, ATaskMayPollWhileOthersGo) {
    calls.clear();
    inputAddBackgroundTask(taskA);
    inputAddBackgroundTask(taskB);
    inputAddBackgroundTask(taskThatPolls);
    winsysPollInput();
    EXPECT_EQ(calls, "apa");
    winsysPollInput();
    EXPECT_EQ(calls, "apaa");
}

TEST_F(InputPoll, APauseStopsTheTasksUntilEscOrDoneOrTheEnd) {
    calls.clear();
    inputAddBackgroundTask(taskA);
    const int windows = winsysWindowCount();
    const auto pause = [&](std::function<void()> end) {
        system.window.atPump(3, [&] {
            EXPECT_EQ(winsysWindowCount(), windows + 1);
            inputPostEvent(keyAltP);
            inputPostEvent(500);
        });
        system.window.atPump(6, std::move(end));
        for (const uint8_t key : {0x38, 0x19}) system.input.press(key);
        for (const uint8_t key : {0x38, 0x19}) system.input.release(key);
        winsysPollInput();  // takes the Alt
        calls.clear();
        EXPECT_LT(winsysPollInput(), 0);
        EXPECT_EQ(winsysWindowCount(), windows);
        EXPECT_EQ(calls, "a");
    };
    pause([&] { system.input.type(1); });
    pause([&] {  // the button
        system.moveTo(320, 250);
        system.input.buttons(true, false);
        system.window.atPump(2, [&] { system.input.buttons(false, false); });
    });
    system.poll();
    pause([&] { system.window.requestClose(); });
    EXPECT_TRUE(inputQuitRequested());
}

TEST_F(InputPoll, InTheBackgroundNothingRunsButTheIdleCallback) {
    calls.clear();
    inputAddBackgroundTask(taskA);
    std::vector<int> active;
    inputSetActivateCallback([&](int on) { active.push_back(on); });
    int idles = 0;
    inputSetIdleCallback([&] {
        if (++idles == 3) system.window.activate(true);
        return false;
    });
    system.window.activate(false);
    const uint32_t start = tickCount();
    winsysPollInput();
    EXPECT_THAT(active, ElementsAre(0, 1));
    EXPECT_EQ(idles, 4);
    EXPECT_EQ(calls, "a");
    EXPECT_GT(tickCount(), start);  // it slept

    calls.clear();
    inputSetIdleCallback([] { return true; });  // it has to go on
    system.window.activate(false);
    winsysPollInput();
    EXPECT_EQ(calls, "a");
    EXPECT_EQ(active.size(), 2u);

    inputSetIdleCallback([&] {
        system.window.requestClose();
        return false;
    });
    winsysPollInput();
    EXPECT_TRUE(inputQuitRequested());
}

TEST_F(InputPoll, ScreenshotsAreNumberedAndShowTheWindows) {
    system.folder.put("SCR00000.bmp", "");
    const int window = winsysWindowCreate(0, 479, 2, 1, 5, {});
    winsysWindowDraw(window);
    mouseHideCursor();
    winsysScreenshot();
    const std::string bmp = system.folder.written("scr00001.bmp");
    ASSERT_EQ(bmp.size(), 1078u + 640 * 480);
    EXPECT_EQ(bmp.substr(0, 2), "BM");
    EXPECT_EQ(bmp.substr(1078, 3), std::string("\5\5\0", 3));
    EXPECT_EQ(system.folder.written("scr00002.bmp"), "");

    const std::vector<uint8_t> odd(641 * 2, 3);
    const std::array<uint8_t, 768> palette{1, 2, 63};
    EXPECT_EQ(inputDefaultScreenshotWriter(641, 2, odd, palette), 0);
    const std::string padded = system.folder.written("scr00002.bmp");
    ASSERT_EQ(padded.size(), 1078u + 644 * 2);
    EXPECT_EQ(padded.substr(54, 4), std::string("\xFC\x08\x04\0", 4));
    EXPECT_EQ(padded.substr(1078 + 640, 5), std::string("\3\0\0\0\3", 5));
}

TEST_F(InputPoll, WaitsRunTheTasksAndEndInTime) {
    calls.clear();
    inputAddBackgroundTask(taskA);
    EXPECT_GE(inputWait(100), 100u);
    EXPECT_GE(calls.size(), 5u);
    const uint32_t start = tickCount();
    timerWait(50);
    EXPECT_EQ(timerElapsed(start), 50u);
    EXPECT_EQ(timerElapsed(start + 1000), 0x7FFFFFFFu);
}

}  // namespace
