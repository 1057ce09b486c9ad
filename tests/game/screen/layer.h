// The named windows on a screen without a display, with colours to tell apart.
#pragma once

#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/windowtext.h"
#include "tests/support/windowsystem.h"
#include "Wbx/color.h"

#include <gmock/gmock.h>

class ScreenLayer : public testing::Test {
protected:
    ScreenLayer() {
        EXPECT_EQ(colorBuildTablesAndSet(evenPalette()), 0);
        nwinSetScreenSize(640, 480);
        nwinResetTextColor();
    }

    // A new window, made current.
    static int open(std::string_view name, const Rect& r = {0, 0, 99, 99}) {
        const int index = nwinCreate(name, r.x1, r.y1, r.width(), r.height(), 0, {});
        EXPECT_EQ(nwinSelect(index), index != -1);
        return index;
    }
    static int at(int x, int y) { return nwinGetBuffer()[y * nwinGetWidth() + x]; }
    // The pointer goes there, and the game makes a frame.
    void mouse(int x, int y, bool left = false, bool right = false) {
        system.moveTo(x, y);
        system.input.buttons(left, right);
        frame();
    }
    void frame() {
        winsysPollInput();
        nwinUpdateMouse();
    }

    static constexpr int white = 255, black = 0;
    WindowSystem system;
};
