// The renderer on a small screen, with its messages kept.
#pragma once

#include "engine3d/executelist.h"
#include "engine3d/renderer.h"
#include "platform/fakes.h"
#include "tests/platform/screendevice.h"

#include <gtest/gtest.h>
#include <string>

class RendererScreen {
public:
    explicit RendererScreen(int width = 128, int height = 96) {
        d3d_SetMessageOutput([this](std::string_view text) { messages += text; });
        EXPECT_EQ(d3d_CreateDirectDraw(directDraw), 1);
        EXPECT_EQ(directDraw->SetDisplayMode(width, height, 16), DD_OK);
        ready = d3d_Init(directDraw) && d3d_CreateSurface(0, 0);
    }
    ~RendererScreen() {
        d3d_Shutdown();
        d3d_SetMessageOutput({});
        displayResetMachine();
    }
    RendererScreen(const RendererScreen&) = delete;
    RendererScreen& operator=(const RendererScreen&) = delete;

    uint16_t pixel(int x, int y) const {
        if (!d3d_LockBackBuffer(lockColour)) return 0xDEAD;
        const uint16_t value = d3d_BackBuffer().row(y)[x];
        d3d_UnlockBackBuffer();
        return value;
    }
    void clear() const {
        const D3DRECT all{0, 0, d3d_ScreenWidth(), d3d_ScreenHeight()};
        EXPECT_EQ(d3d_ClearRect({&all, 1}, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER), DD_OK);
    }

    FakeProcess process;
    std::shared_ptr<IDirectDraw> directDraw;
    std::string messages;
    bool ready = false;

private:
    Installed<Process> installed_{process};
};
