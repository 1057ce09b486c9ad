#include "Wbx/record.h"

#include "tests/support/windowsystem.h"
#include "Wbx/buttons.h"
#include "Wbx/keyboard.h"

#include <cstdlib>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

struct RecordTest : testing::Test {
    int pass() {
        system.clock.advance(20);
        return winsysPollInput();
    }
    void record() {
        kbSetLayout(kbGerman);
        mouseSetPosition(50, 60);
        ASSERT_EQ(inputRecordStart("my.rec"), 1);
        EXPECT_EQ(inputRecordStart("other.rec"), 0);
        for (int i = 0; i < 10; ++i) {
            if (i == 3) system.input.press(0x15);
            if (i == 6) system.input.move(7, 0);
            pass();
        }
        inputRecordStop();
        pass();
        EXPECT_EQ(inputRecordGetMode(), recordModeIdle);
        system.input.release(0x15);
        pass();
        kbSetLayout(kbFrench);
        mouseSetPosition(300, 300);
    }
    std::pair<int, int> position() {
        int x, y;
        mouseGetPosition(x, y);
        return {x, y};
    }
    WindowSystem system;
    std::vector<int> ends;
    PlaybackEndCallback atEnd = [this](int reason) { ends.push_back(reason); };
};

TEST_F(RecordTest, APlaybackRepeatsWhatWasRecorded) {
    record();
    EXPECT_EQ(system.folder.written("my.rec").size(), 24u + 14 + 24);
    ASSERT_EQ(inputPlaybackStart("my.rec", 0, atEnd), 1);
    std::vector<int> keys;
    for (int i = 0; i < 20 && ends.empty(); ++i) {
        system.input.type(0x30);  // the live keyboard doesn't count
        if (const int code = pass(); code >= 0) keys.push_back(code);
        if (i != 2) continue;
        EXPECT_EQ(position(), std::pair(50, 60));
        EXPECT_EQ(kbGetLayout(), kbGerman);
    }
    EXPECT_THAT(ends, ElementsAre(static_cast<int>(PlaybackEnd::ranOut)));
    EXPECT_THAT(keys, ElementsAre('z'));
    EXPECT_EQ(position(), std::pair(57, 60));
    EXPECT_EQ(kbGetLayout(), kbFrench);
}

TEST_F(RecordTest, AClickRightAfterTheMovementIsPlayedToo) {
    const int window = winsysWindowCreate(100, 100, 100, 100, 1, {});
    winsysButtonAdd(window, 0, 0, 100, 100, 500, -1, 501, 502, nullptr, nullptr, nullptr, {});
    const auto eventsOf = [this](int passes) {
        std::vector<int> events;
        while (--passes >= 0)
            if (const int code = pass(); code >= 0) events.push_back(code);
        return events;
    };
    mouseSetPosition(50, 60);
    ASSERT_EQ(inputRecordStart("my.rec"), 1);
    eventsOf(3);
    system.input.move(60, 60);
    system.input.buttons(true, false);
    system.input.buttons(false, false);
    EXPECT_THAT(eventsOf(5), ElementsAre(500, 501, 502));
    inputRecordStop();
    pass();
    ASSERT_EQ(inputPlaybackStart("my.rec", 0, atEnd), 1);
    EXPECT_THAT(eventsOf(20), ElementsAre(500, 501, 502));
}

TEST_F(RecordTest, TheEndOfTheProgramKeepsARecording) {
    const auto recordAndExit = [this] {
        if (inputRecordStart("my.rec") != 1) std::abort();
        system.input.move(7, 0);
        pass();
        std::exit(0);
    };
    EXPECT_EXIT(recordAndExit(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(system.folder.written("my.rec").size(), 24u + 24);
}

TEST_F(RecordTest, ThePlayerEndsAPlaybackInTheWaysAllowed) {
    record();
    const auto playWith = [&](int options, std::function<void()> action) {
        ends.clear();
        EXPECT_EQ(inputPlaybackStart("my.rec", options, atEnd), 1);
        pass();
        pass();
        action();
        for (int i = 0; i < 20 && ends.empty(); ++i) pass();
        system.input.buttons(false, false);
        pass();
        return ends.empty() ? 0 : ends[0];
    };
    EXPECT_EQ(playWith(playbackStopsOnKey, [&] { system.input.type(0x1E); }), 2);
    EXPECT_EQ(playWith(playbackStopsOnMovement, [&] { system.input.type(0x1E); }), 1);
    EXPECT_EQ(playWith(playbackStopsOnMovement, [&] { system.input.move(1, 0); }), 2);
    EXPECT_EQ(playWith(playbackStopsOnButton, [&] { system.input.buttons(true, false); }), 2);
}

TEST_F(RecordTest, ARecordingWaitsForTheButtonAndADamagedFileForNothing) {
    system.input.buttons(true, false);
    pass();
    system.window.atPump(5, [&] { system.input.buttons(false, false); });
    EXPECT_EQ(inputRecordStart("my.rec"), 1);
    EXPECT_FALSE(mouseIsButtonDown());
    inputRecordStop();
    pass();

    EXPECT_EQ(inputPlaybackStart("missing.rec", 0, atEnd), 0);
    system.folder.put("empty.rec", "");
    EXPECT_EQ(inputPlaybackStart("empty.rec", 0, atEnd), 0);
    ByteWriter file;
    for (const uint32_t word : {1u, 0u, 0u, 10u, 10u, 0u, 3u, 0x7FFFFFFFu, 1u, 5u, 5u, 0u})
        file.u32be(word);
    system.folder.put("late.rec", file.data);
    ASSERT_EQ(inputPlaybackStart("late.rec", 0, atEnd), 1);
    const uint32_t start = tickCount();
    for (int i = 0; i < 5 && ends.empty(); ++i) pass();
    EXPECT_THAT(ends, ElementsAre(1));
    EXPECT_LT(tickCount() - start, 3000u);
}

}  // namespace
