#include "platform/clock.h"
#include "platform/fakes.h"
#include "platform/files.h"
#include "platform/process.h"

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

TEST(Clock, BeginsAtAMillionAndCallsBackPeriodically) {
    EXPECT_GE(tickCount(), 1'000'000u);
    EXPECT_LT(tickCount(), 2'000'000u);
    std::atomic<int> calls = 0;
    auto timer = Clock::get().every(2, [&calls] { ++calls; });
    ASSERT_TRUE(timer);
    const uint64_t start = tickCount64();
    while (calls < 5 && tickCount64() < start + 5000) sleepMilliseconds(1);
    EXPECT_GE(calls, 5);
    timer.reset();
    sleepMilliseconds(5);  // for a call that had begun
    const int atStop = calls;
    sleepMilliseconds(20);
    EXPECT_EQ(calls, atStop);
}

TEST(Clock, ATimerMayStopItself) {
    for (const bool real : {true, false}) {
        FakeClock fake;
        std::optional<Installed<Clock>> installed;
        if (!real) installed.emplace(fake);
        std::atomic<int> calls = 0;
        std::unique_ptr<PeriodicTimer> timer;
        timer = Clock::get().every(5, [&] {
            ++calls;
            timer.reset();
        });
        for (int waits = 0; calls == 0 && waits < 1000; ++waits) sleepMilliseconds(5);
        sleepMilliseconds(20);  // for a second call
        EXPECT_EQ(calls, 1);
    }
}

TEST(KeyBuffer, KeepsTheOrderAndDropsRepeatsAndUnknownKeys) {
    KeyBuffer keys;
    for (const uint8_t code : {30, 30, 0, 197, 219, 156}) keys.change(code, true);
    keys.change(30, false);
    KeyChange changes[4];
    ASSERT_EQ(keys.read({changes, 2}), 2u);
    EXPECT_THAT(std::vector(changes, changes + 2),
                ElementsAre(KeyChange{30, true}, KeyChange{156, true}));
    ASSERT_EQ(keys.read(changes), 1u);
    EXPECT_EQ(changes[0], (KeyChange{30, false}));
}

TEST(KeyBuffer, ALostReleaseIsToldLater) {
    KeyBuffer keys;
    keys.change(30, true);
    for (uint8_t code = 1; code < 20; ++code) {
        keys.change(code, true);
        keys.change(code, false);
    }
    keys.change(30, false);  // does not fit any more
    std::set<uint8_t> down;
    KeyChange change;
    while (keys.read({&change, 1}) == 1) {
        if (change.down)
            down.insert(change.code);
        else
            down.erase(change.code);
    }
    EXPECT_THAT(down, testing::IsEmpty());
}

TEST(KeyBuffer, LockKeysTurnWithEachPress) {
    KeyBuffer keys;
    keys.setLock(LockKey::num, true);
    const auto caps = static_cast<uint8_t>(LockKey::caps);
    keys.change(caps, true);
    keys.change(caps, true);
    EXPECT_TRUE(keys.lockIsOn(LockKey::caps));
    keys.change(caps, false);
    keys.change(caps, true);
    EXPECT_FALSE(keys.lockIsOn(LockKey::caps));
    EXPECT_TRUE(keys.lockIsOn(LockKey::num));
}

TEST(MouseBuffer, AddsUpMovementAndLosesNoClick) {
    MouseBuffer mouse;
    mouse.move(3, -1);
    mouse.move(4, 0);
    mouse.button(true, true);
    mouse.button(true, false);
    MouseReading reading = mouse.read();
    EXPECT_EQ(reading.dx, 7);
    EXPECT_EQ(reading.dy, -1);
    EXPECT_TRUE(reading.left);
    reading = mouse.read();
    EXPECT_EQ(reading.dx, 0);
    EXPECT_FALSE(reading.left);

    mouse.button(false, true);
    EXPECT_TRUE(mouse.read().right);
    mouse.button(false, false);
    mouse.button(false, true);
    EXPECT_FALSE(mouse.read().right);
    EXPECT_TRUE(mouse.read().right);
    EXPECT_TRUE(mouse.read().right);
}

TEST(MouseBuffer, LetsTwoClicksWaitAndNoMore) {
    MouseBuffer mouse;
    for (int i = 0; i < 9; ++i) mouse.button(true, i % 2 == 0);
    std::string told;
    for (int i = 0; i < 6; ++i) told += mouse.read().left ? 'd' : 'u';
    EXPECT_EQ(told, "dududd");
    mouse.button(true, false);
    EXPECT_FALSE(mouse.read().left);
}

TEST(MouseBuffer, TellsWhereAClickWasHoweverFarThePointerIsByNow) {
    MouseBuffer mouse;
    mouse.button(true, true, MousePlace{10, 20});
    mouse.button(true, false, MousePlace{11, 20});
    EXPECT_EQ(mouse.read().place, (MousePlace{10, 20}));
    EXPECT_EQ(mouse.read().place, (MousePlace{11, 20}));
    EXPECT_EQ(mouse.read().place, std::nullopt);
}

TEST(Process, ANameIsHeldOnceAndFreeAgain) {
    char folder[] = "/tmp/lockXXXXXX";
    const std::string root = mkdtemp(folder);
    FolderFiles files({root, root + "/part", root + "/data"});
    const Installed<Files> installed(files);
    auto first = Process::real().lockName("one");
    ASSERT_TRUE(first);
    EXPECT_TRUE(Process::real().lockName("two"));
    EXPECT_FALSE(Process::real().lockName("one"));
    first.reset();
    EXPECT_TRUE(Process::real().lockName("one"));
    std::filesystem::remove_all(root);
}

TEST(Process, ACrashTellsItsReasonAndStillEndsTheProgram) {
    const auto crash = [](int signal) {
        Process::real().onCrash([](int number) { Process::real().lastWords(number); });
        raise(signal);
    };
    EXPECT_EXIT(crash(SIGABRT), testing::KilledBySignal(SIGABRT), "crashed .signal 06.");
    EXPECT_DEATH(crash(SIGSEGV), "crashed .signal 11.");
}

}  // namespace
