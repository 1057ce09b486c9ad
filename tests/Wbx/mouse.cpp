#include "Wbx/mouse.h"

#include "tests/support/windowsystem.h"
#include "Wbx/buttons.h"

#include <gmock/gmock.h>

namespace {

struct MouseTest : testing::Test {
    std::pair<int, int> position() {
        int x, y;
        mouseGetPosition(x, y);
        return {x, y};
    }
    int buttonsAfter(uint32_t milliseconds) {
        system.clock.advance(milliseconds);
        winsysPollInput();
        return mouseGetButtons();
    }
    WindowSystem system;
};

using Position = std::pair<int, int>;

TEST_F(MouseTest, AButtonIsPressedHeldRepeatedAndReleased) {
    system.input.buttons(true, false);
    EXPECT_EQ(buttonsAfter(0), mouseLeftPress);
    EXPECT_EQ(buttonsAfter(250), mouseLeftHeld);
    EXPECT_EQ(buttonsAfter(1), mouseLeftHeld | mouseLeftPress);
    EXPECT_EQ(buttonsAfter(250), mouseLeftHeld);
    EXPECT_EQ(buttonsAfter(1), mouseLeftHeld | mouseLeftPress);
    system.input.buttons(false, true);
    EXPECT_EQ(buttonsAfter(1), mouseLeftRelease | mouseRightPress);
    system.input.buttons(false, false);
    EXPECT_EQ(buttonsAfter(1), mouseRightRelease);
    EXPECT_EQ(buttonsAfter(1), 0);
}

TEST_F(MouseTest, ThePollTellsAClickThatATaskHasReadAlready) {
    inputAddBackgroundTask([](int) { mouseUpdate(); });
    system.input.buttons(true, false);
    EXPECT_EQ(winsysPollInput(), eventMouse);
    EXPECT_EQ(mouseGetButtons(), mouseLeftPress);  // a new one, though it is held by now
    EXPECT_EQ(winsysPollInput(), eventNone);
    EXPECT_EQ(mouseGetButtons(), mouseLeftHeld);
    system.input.buttons(false, false);
    EXPECT_EQ(winsysPollInput(), eventMouse);
    EXPECT_EQ(mouseGetButtons(), mouseLeftRelease);
    EXPECT_EQ(winsysPollInput(), eventNone);
}

TEST_F(MouseTest, APressStaysANewOneThroughASlowFrame) {
    inputAddBackgroundTask([](int) {
        mouseUpdate();
        sleepMilliseconds(300);  // draws for longer than a press takes to repeat
    });
    system.input.buttons(true, false);
    EXPECT_EQ(winsysPollInput(), eventMouse);
    EXPECT_EQ(mouseGetButtons(), mouseLeftPress);
    EXPECT_EQ(winsysPollInput(), eventMouse);
    EXPECT_EQ(mouseGetButtons(), mouseLeftPress | mouseLeftHeld);
}

TEST_F(MouseTest, AClickThatIsOverAtOnceIsPressedAndReleased) {
    inputAddBackgroundTask([](int) { mouseUpdate(); });
    const int window = winsysWindowCreate(300, 200, 100, 100, 1, {});
    winsysButtonAdd(window, 0, 0, 100, 100, -1, -1, 500, 501, nullptr, nullptr, nullptr, {});
    system.poll();
    for (int i = 0; i < 2; ++i) {
        system.input.buttons(true, false);
        system.input.buttons(false, false);
        EXPECT_EQ(winsysPollInput(), 500);
        EXPECT_EQ(winsysPollInput(), 501);
    }
}

TEST_F(MouseTest, AClickBeforeThePointerWasHiddenIsToldOnce) {
    inputAddBackgroundTask([](int) {
        mouseUpdate();
        if (mouseGetButtons() & mouseLeftPress) mouseHideCursor();
    });
    system.input.buttons(true, false);
    EXPECT_EQ(winsysPollInput(), eventMouse);
    EXPECT_TRUE(mouseIsHidden());
    EXPECT_EQ(winsysPollInput(), eventNone);
    system.input.type(0x1E);
    EXPECT_EQ(winsysPollInput(), 'a');
}

TEST_F(MouseTest, TheNextTasksSeeTheClickOfTheLastPoll) {
    static int seen;
    seen = 0;
    inputAddBackgroundTask([](int) { seen += (mouseGetButtons() & mouseLeftPress) != 0; });
    system.input.buttons(true, false);
    for (int i = 0; i < 4; ++i) winsysPollInput();
    EXPECT_EQ(seen, 1);
}

TEST_F(MouseTest, ThePointerIsWhereTheDesktopsIs) {
    system.input.place = {50, 60};
    winsysPollInput();
    EXPECT_EQ(position(), Position(50, 60));
    mouseHideCursor();
    system.input.place = {600, 400};
    winsysPollInput();
    mouseShowCursor();
    winsysPollInput();
    EXPECT_EQ(position(), Position(600, 400));
    system.input.place.reset();  // it has left the window
    winsysPollInput();
    EXPECT_EQ(position(), Position(600, 400));
}

TEST_F(MouseTest, ThePointerMovesWithinTheScreen) {
    EXPECT_EQ(position(), Position(320, 240));
    system.input.move(5000, -5000);
    winsysPollInput();
    EXPECT_EQ(position(), Position(639, 0));
    mouseSetPosition(-7, 100);
    EXPECT_EQ(position(), Position(0, 100));

    mouseSetSensitivity(0.5);
    mouseSetSensitivity(2);
    system.input.move(3, -3);
    winsysPollInput();
    EXPECT_EQ(position(), Position(1, 99));

    mouseHideCursor();
    system.input.move(50, 50);
    system.input.buttons(true, false);
    EXPECT_EQ(winsysPollInput(), eventNone);
    EXPECT_EQ(position(), Position(1, 99));
}

TEST_F(MouseTest, AShapeKeepsThePointWhereItPoints) {
    const std::vector<uint8_t> image(3 * 16 * 16, 7);
    mouseSetPosition(100, 100);
    EXPECT_EQ(mouseSetShape(image.data(), 16, 16, 16, 8, 9, 0), 0);
    EXPECT_EQ(position(), Position(100, 100));
    Rect rect;
    mouseGetCursorRect(rect);
    EXPECT_EQ(rect, (Rect{92, 91, 107, 106}));
    mouseSetHotSpot(0, 0);
    EXPECT_EQ(position(), Position(100, 100));

    EXPECT_EQ(mouseSetShape(image.data(), 0, 16, 16, 0, 0, 0), -1);
    EXPECT_EQ(mouseSetAnimatedShape(image.data(), 0, 0, 16, 16, 0, 0, 0, 100), -1);
    EXPECT_EQ(mouseSetAnimatedShape(image.data(), 3, 3, 16, 16, 0, 0, 0, 100), -1);
    EXPECT_EQ(mouseSetAnimatedShape(image.data(), 3, 2, 16, 16, 0, 0, 0, 100), 0);
    const uint8_t* shown;
    int width, height, stride, hotX, hotY;
    uint8_t transparent;
    for (const size_t frame : {2u, 0u, 1u, 2u}) {
        mouseGetShape(shown, width, height, stride, hotX, hotY, transparent);
        EXPECT_EQ(shown, image.data() + frame * 256);
        system.clock.advance(100);
        winsysPollInput();
    }
    mouseSetShape(nullptr, 0, 0, 0, 0, 0, 0);
    system.clock.advance(200);
    winsysPollInput();
    mouseGetShape(shown, width, height, stride, hotX, hotY, transparent);
    EXPECT_EQ(width, 8);
}

TEST_F(MouseTest, ThePointerIsDrawnOverTheWindowsAndCutAtTheEdge) {
    static std::vector<uint8_t> screen;
    screen.assign(640 * 480, 0);
    const ScreenBlit plain =
        std::exchange(screenBlitPlain, [](const uint8_t* source, int pitch, int, int sourceX,
                                          int sourceY, int width, int height, int x, int y) {
            for (int row = 0; row < height; ++row)
                std::copy_n(source + (sourceY + row) * pitch + sourceX, width,
                            screen.data() + (y + row) * 640 + x);
            return 0;
        });
    const uint8_t image[] = {1, 9, 2, 3};
    mouseSetPosition(639, 479);
    mouseSetShape(image, 2, 2, 2, 0, 0, 9);
    EXPECT_EQ(screen.back(), 1);
    mouseSetPosition(10, 10);
    mouseShowCursor();
    EXPECT_EQ(screen[10 * 640 + 10], 1);
    EXPECT_EQ(screen[10 * 640 + 11], 0);
    EXPECT_EQ(screen[11 * 640 + 11], 3);
    const ScreenBlit window = std::exchange(screenBlitWindow, screenBlitPlain);
    system.moveTo(300, 300);
    winsysPollInput();
    EXPECT_EQ(screen[10 * 640 + 10], 0) << "it leaves no trail";
    screenBlitPlain = plain;
    screenBlitWindow = window;
}

TEST_F(MouseTest, RawMovementHasNoLimits) {
    mouseSetPosition(0, 0);
    system.input.move(-100, 0);
    system.input.buttons(false, true);
    int x, y, buttons;
    mouseGetRawState(x, y, buttons);
    EXPECT_EQ(x, -101);
    EXPECT_EQ(buttons, 2);
    EXPECT_EQ(position(), Position(0, 0));
}

TEST_F(MouseTest, AStillMouseTellsForHowLong) {
    winsysPollInput();
    winsysPollInput();
    system.clock.advance(700);
    EXPECT_EQ(mouseStillTime(), 700u);
    EXPECT_EQ(mouseTakeStill(), 1);
    EXPECT_EQ(mouseStillTime(), 0u);
}

}  // namespace
