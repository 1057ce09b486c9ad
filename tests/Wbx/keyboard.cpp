#include "Wbx/keyboard.h"

#include "tests/support/windowsystem.h"

#include <cstdlib>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

constexpr int shift = 0x2A, rightShift = 0x36, ctrl = 0x1D, leftAlt = 0x38, rightAlt = 0xB8,
              caps = 0x3A, numLock = 0x45, scrollLock = 0x46;

class KeyboardTest : public testing::Test {
protected:
    // A key number is a press and release. With a minus it only goes down, until the end.
    std::vector<int> type(std::initializer_list<int> keys) {
        for (const int key : keys) {
            system.input.press(static_cast<uint8_t>(std::abs(key)));
            if (key > 0) system.input.release(static_cast<uint8_t>(key));
            inputPumpMessages();
        }
        std::vector<int> codes = system.poll();
        for (const int key : keys)
            if (key < 0) system.input.release(static_cast<uint8_t>(-key));
        inputPumpMessages();
        return codes;
    }
    WindowSystem system;
};

TEST_F(KeyboardTest, LayoutsGiveTheirCharacters) {
    struct Case {
        int layout;
        std::initializer_list<int> keys;
        std::vector<int> codes;
    };
    const Case cases[] = {
        {kbEnglish, {0x1E, 0x02, 0x01, 0x1C, 0x39}, {'a', '1', 27, 13, ' '}},
        {kbEnglish, {-shift, 0x1E, 0x02}, {'A', '!'}},
        {kbEnglish, {-ctrl, 0x1E, 0x0E}, {1, 127}},
        {kbEnglish, {0x3B, 0x44, 0x57, 0xC8, 0x9C, 0xB5}, {0x13B, 0x144, 0x185, 0x148, 13, '/'}},
        {kbEnglish, {-shift, 0x3B}, {0x154}},
        {kbFrench, {0x10, 0x03, 0x27, 0x56}, {'a', 233, 'm', '<'}},
        {kbFrench, {0x1A, 0x12}, {234}},
        {kbFrench, {-shift, 0x1A, 0x12}, {235}},
        {kbFrench, {0x1A, -shift, 0x12}, {202}},
        {kbFrench, {0x1A, -rightShift, 0x10}, {194}},
        {kbFrench, {0x1A, 0x30}, {136, 'b'}},
        {kbGerman, {0x15, 0x2C, 0x1A, 0x0C}, {'z', 'y', 252, 223}},
        {kbGerman, {-shift, 0x0D, 0x1E}, {224}},
        {kbGerman, {-shift, 0x29}, {186}},
        {kbGerman, {0x29, 0x16}, {251}},
        {kbGerman, {-rightAlt, 0x10}, {'@'}},
        {kbItalian, {0x0D, 0x29, 0x56}, {236, '\\', '<'}},
        {kbSpanish, {0x27, 0x28, 0x17}, {241, 237}},
        {kbSpanish, {0x1A, 0x18}, {242}},
        // With the right Alt a dead key is a bracket, which waits for nothing.
        {kbSpanish, {-rightAlt, 0x1A}, {'['}},
    };
    for (const Case& c : cases) {
        kbSetLayout(c.layout);
        EXPECT_THAT(type(c.keys), ElementsAreArray(c.codes)) << "layout " << c.layout;
    }
    for (int layout = 0; layout < kbLayoutCount; ++layout) {
        kbSetLayout(layout);
        inputSetScreenshotKey(-1, nullptr);
        inputSetPauseKey(-1, nullptr);
        EXPECT_THAT(type({-leftAlt, 0x19, 0x2E}), ElementsAre(keyAltP, keyAltC));
    }
    kbSetLayout(5);
    EXPECT_EQ(kbGetLayout(), kbSpanish);
}

TEST_F(KeyboardTest, LettersGoByWhatStandsOnTheKeyAndDigitsByTheirPlace) {
    struct Case {
        const char* name;
        std::map<uint8_t, int> signs;  // of the player's keyboard
        std::initializer_list<int> keys;
        std::vector<int> game, text;
    };
    const Case cases[] = {
        {"US", {}, {0x10, 0x02, -shift, 0x02}, {'q', '1', '!'}, {'q', '1', '!'}},
        {"French",
         {{0x02, '&'},
          {0x07, '-'},
          {0x10, 'a'},
          {0x11, 'z'},
          {0x1E, 'q'},
          {0x27, 'm'},
          {0x2C, 'w'},
          {0x32, ','},
          {0x33, ';'}},
         {0x2C, 0x10, 0x27, 0x32, 0x02, 0x07, -shift, 0x02},
         {'w', 'a', 'm', ',', '1', '6', '!'},
         {'w', 'a', 'm', ',', '&', '-', '1'}},
        {"Belgian",
         {{0x0C, ')'}, {0x0D, '-'}, {0x10, 'a'}, {0x1E, 'q'}, {0x33, ';'}, {0x35, '='}},
         {0x0C, 0x0D, 0x35, 0x10, -shift, 0x0D, 0x35},
         {'/', '-', '=', 'a', '_', '+'},
         {')', '-', '=', 'a', '_', '+'}},
        {"German",
         {{0x0C, 223}, {0x15, 'z'}, {0x2C, 'y'}, {0x27, 246}, {0x35, '-'}},
         {0x15, 0x2C, 0x35, 0x0C, -shift, 0x08},
         {'z', 'y', '-', '/', '&'},
         {'z', 'y', '-', 223, '/'}},
        {"Dvorak",
         {{0x10, '\''}, {0x2D, 'q'}, {0x11, ','}},
         {0x2D, 0x10, 0x11},
         {'q', '\'', ','},
         {'q', '\'', ','}},
        {"Russian", {{0x11, 0}}, {0x11}, {'w'}, {'w'}},
        {"Hebrew", {{0x10, '/'}, {0x11, '\''}, {0x28, ','}}, {0x10, 0x11}, {'q', 'w'}, {'q', 'w'}},
        {"Turkish",  // whose dotless i the fonts lack
         {{0x10, 'q'}, {0x28, 'i'}},
         {0x17, 0x28, -shift, 0x17},
         {'\'', 'i', '"'},
         {'i', 'i', 'I'}},
    };
    for (const Case& c : cases) {
        system.input.signs = c.signs;
        EXPECT_THAT(type(c.keys), ElementsAreArray(c.game)) << c.name;
        kbTypeText(true);
        EXPECT_THAT(type(c.keys), ElementsAreArray(c.text)) << c.name;
        kbTypeText(false);
    }
}

TEST_F(KeyboardTest, AKeyThatWentDownComesUpWhenTheLayoutHasChanged) {
    system.input.press(0x11);
    winsysPollInput();
    EXPECT_TRUE(kbIsKeyHeld(0x11));
    system.input.signs = {{0x11, 'z'}};
    system.input.release(0x11);
    winsysPollInput();
    EXPECT_FALSE(kbIsKeyHeld(0x11));
}

TEST_F(KeyboardTest, AFlushEndsRepeatsAfterATextOnAFrenchKeyboardToo) {
    system.input.signs = {{0x10, 'a'}, {0x1E, 'q'}};
    kbTypeText(true);
    EXPECT_THAT(type({0x10}), ElementsAre('a'));
    kbTypeText(false);
    system.input.press(0x1E);
    EXPECT_EQ(winsysPollInput(), 'q');
    kbFlushBut([](int) { return false; });
    system.clock.advance(1000);
    EXPECT_EQ(winsysPollInput(), eventNone);
}

TEST_F(KeyboardTest, ADeadKeyWaitsForTheNextOne) {
    kbSetLayout(kbFrench);
    EXPECT_THAT(type({0x1A}), IsEmpty());
    EXPECT_THAT(type({0x18}), ElementsAre(244));
}

TEST_F(KeyboardTest, CapsLockFollowsTheLayout) {
    EXPECT_THAT(type({caps, 0x1E, 0x02}), ElementsAre('A', '1'));
    EXPECT_THAT(type({-shift, 0x1E}), ElementsAre('a'));
    EXPECT_THAT(type({caps, 0x1E}), ElementsAre('a'));

    for (const int layout : {kbFrench, kbSpanish}) {
        kbSetLayout(layout);
        const int a = layout == kbFrench ? 0x10 : 0x1E, digit = layout == kbFrench ? '1' : '!';
        EXPECT_THAT(type({caps, 0x02, a}), ElementsAre(digit, 'A'));
        EXPECT_THAT(type({caps, a}), ElementsAre('A'));
        EXPECT_THAT(type({shift, a}), ElementsAre('a'));
    }
}

TEST_F(KeyboardTest, NumLockTurnsTheKeypadIntoDigits) {
    EXPECT_THAT(type({0x47, 0x4C}), ElementsAre(0x147, 0x14C));
    EXPECT_THAT(type({-ctrl, numLock, scrollLock}), IsEmpty());
    EXPECT_THAT(type({0x47}), ElementsAre(0x147));
    EXPECT_THAT(type({numLock, 0x47, 0x53}), ElementsAre('7', '.'));
    EXPECT_THAT(type({-leftAlt, 0x47}), ElementsAre(0x197));
    EXPECT_THAT(type({-shift, 0x47}), ElementsAre(0x147));
    kbIgnoreNumLock();
    EXPECT_THAT(type({0x47}), ElementsAre(0x147));
    kbKeypadDisable();
    EXPECT_THAT(type({0x47, 0x9C, 0x4A, 0xC7}), ElementsAre(0x147));
}

TEST_F(KeyboardTest, AHeldKeyRepeatsByItself) {
    const auto pollAfter = [&](uint32_t milliseconds) {
        system.clock.advance(milliseconds);
        return winsysPollInput();
    };
    system.input.press(0x1E);
    EXPECT_EQ(pollAfter(0), 'a');
    EXPECT_EQ(pollAfter(500), eventNone);
    EXPECT_EQ(pollAfter(1), 'a');
    EXPECT_EQ(pollAfter(80), eventNone);
    EXPECT_EQ(pollAfter(1), 'a');
    system.input.release(0x1E);
    EXPECT_EQ(pollAfter(1000), eventNone);

    system.input.press(0xC8);
    EXPECT_EQ(pollAfter(0), 0x148);
    kbFlush();
    EXPECT_EQ(pollAfter(1000), eventNone);

    static int pictures;
    pictures = 0;
    inputSetScreenshotKey(keyAltC, [](int, int, auto, auto) { return ++pictures; });
    for (const uint8_t key : {0x38, 0x2E}) system.input.press(key);
    for (int i = 0; i < 20; ++i) pollAfter(100);
    EXPECT_EQ(pictures, 1);
    inputSetScreenshotKey(-1, nullptr);
}

TEST_F(KeyboardTest, HeldKeysLeaveRoomForTheNextOnASlowMachine) {
    const auto slowPoll = [&] {
        system.clock.advance(100);
        return winsysPollInput();
    };
    for (const uint8_t key : {0x1E, 0x30, 0x2E}) system.input.press(key);
    for (int i = 0; i < 100; ++i) slowPoll();
    system.input.press(0x01);
    std::vector<int> codes;
    for (int i = 0; i < 6; ++i) codes.push_back(slowPoll());
    EXPECT_THAT(codes, testing::Contains(keyEscape));
}

TEST_F(KeyboardTest, TheQueueHoldsSixtyThreeKeysAndBreakEmptiesIt) {
    for (int i = 0; i < 70; ++i) kbKeyEvent(0x1E);
    int count = 0;
    while (kbGetKey() == 'a') ++count;
    EXPECT_EQ(count, 63);
    kbKeyEvent(0x30);
    for (const uint16_t byte : {0xE0, 0x46}) kbKeyEvent(byte);
    EXPECT_EQ(kbGetKey(), -1);
}

TEST_F(KeyboardTest, SuspendedKeysWait) {
    kbDisable();
    EXPECT_THAT(type({0x1E}), IsEmpty());
    kbEnable();
    EXPECT_THAT(system.poll(), ElementsAre('a'));
    EXPECT_EQ(kbKeyForChar('a'), 0x1E);
    EXPECT_EQ(kbKeyForChar(13), 0x1C);
    EXPECT_EQ(kbKeyForChar(0x999), -1);
}

}  // namespace
