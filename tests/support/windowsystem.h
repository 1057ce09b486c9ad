// The window system as the game starts it, on a screen without a display, with a keyboard, a mouse
// and a clock that the test holds in its hands:
//
//     WindowSystem system;
//     system.input.type(30);
//     EXPECT_EQ(system.poll(), std::vector{int{'a'}});
#pragma once

#include "base/reader.h"
#include "tests/support/fakemachine.h"
#include "tools/stage/cues.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/dialogs.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <gtest/gtest.h>

// Eight reds and greens and four blues, evenly apart.
inline ColorPalette evenPalette() {
    ColorPalette palette;
    for (size_t i = 0; i < 256; ++i) {
        palette[i * 3] = static_cast<uint8_t>((i >> 5) * 36);
        palette[i * 3 + 1] = static_cast<uint8_t>((i >> 2 & 7) * 36);
        palette[i * 3 + 2] = static_cast<uint8_t>((i & 3) * 85);
    }
    return palette;
}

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
    void moveTo(int x, int y) { pointAt(input, x, y); }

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
