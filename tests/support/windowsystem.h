// The window system as the game starts it, on a screen without a display, with a keyboard, a mouse
// and a clock that the test holds in its hands:
//
//     WindowSystem system;
//     system.input.type(30);
//     EXPECT_EQ(system.poll(), std::vector{int{'a'}});
#pragma once

#include "base/reader.h"
#include "tests/support/fakemachine.h"
#include "Wbx/database.h"
#include "Wbx/dialogs.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <gtest/gtest.h>

class WindowSystem : public FakeMachine {
public:
    static constexpr int glyphWidth = 6, lineHeight = 8;

    WindowSystem() {
        folder.put("font0.fon", font());
        winsysSetTitle("Test");
        EXPECT_EQ(winsysStart(videoSetMode640x480, {}), winsysOk);
        mouseShowCursor();
    }
    ~WindowSystem() {
        winsysExit();
        dbCloseAll();
    }

    // Polls until a few passes bring nothing more, and gives all events.
    std::vector<int> poll() {
        std::vector<int> codes;
        for (int quiet = 0; quiet < 4;) {
            const int code = winsysPollInput();
            if (code != eventNone) codes.push_back(code);
            quiet = code == eventNone ? quiet + 1 : 0;
        }
        return codes;
    }
    void moveTo(int x, int y) {
        int fromX, fromY;
        mouseGetPosition(fromX, fromY);
        input.move(x - fromX, y - fromY);
    }

    // Every character is a filled box.
    static Bytes font() {
        constexpr uint32_t count = 256;
        ByteWriter file;
        for (const uint32_t word : {count, uint32_t{lineHeight}, 0u, 0u, 0u}) file.u32le(word);
        for (uint32_t i = 0; i < count; ++i) {
            file.u32le(glyphWidth);
            file.u32le(0);
        }
        for (int row = 0; row < lineHeight; ++row) file.u8(0xFC);
        return std::move(file.data);
    }
};
