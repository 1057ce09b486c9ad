#include "engine3d/renderer.h"

#include "base/log.h"
#include "engine3d/withoutfog.h"
#include "rendererscreen.h"
#include "Wbx/video.h"

#include <gmock/gmock.h>

namespace {

constexpr Guid first{{1, 1, 1, 1}}, second{{2, 2, 2, 2}};

TEST(Renderer, TakesTheDriverOfTheSettingsOrTheFirstWith3D) {
    struct Row {
        const char* settings;
        bool secondHas3D;
        uint32_t memory;  // tells which driver was taken: only one call of DirectDrawCreate fails
        int expected;     // 0 the default, 1 and 2 the others
    };
    // The second description is the beginning of the third.
    const Row rows[] = {
        {"", true, 0, 1},      {"Board", true, 0, 1}, {"Board 3000", true, 0, 1},
        {"Other", true, 0, 0}, {"", false, 0, 0},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.settings);
        DisplayMachine machine;
        machine.drivers = {{{}, "Screen", "display", false},
                           {first, "Board", "one", row.secondHas3D},
                           {second, "Board 3000 deluxe", "two", false}};
        displaySetMachine(machine);
        d3d_SetDisplayDevice(row.settings);
        std::shared_ptr<IDirectDraw> directDraw;
        EXPECT_EQ(d3d_CreateDirectDraw(directDraw), 1);
        DDCAPS caps, emulation;
        ASSERT_EQ(directDraw->GetCaps(caps, emulation), DD_OK);
        EXPECT_EQ(caps.caps & DDCAPS_3D, row.expected == 1 ? 1u : 0u);
    }
    displayResetMachine();
}

TEST(Renderer, ReadsTheDevicesAbilities) {
    struct Row {
        const char* name;
        void (*change)(D3DDEVICEDESC&);
        bool accepted;
        void (*check)(const RendererCaps&);
    };
    const Row rows[] = {
        {"standard", [](D3DDEVICEDESC&) {}, true,
         [](const RendererCaps& caps) {
             EXPECT_TRUE(caps.hardware && caps.gouraudAlphaBlending && caps.pointsSupported &&
                         caps.linesSupported && caps.vertexFog && caps.zBuffer);
             EXPECT_FALSE(caps.tableFog || caps.flatAlphaBlendingOnly || caps.squareTexturesOnly);
             EXPECT_EQ(caps.transparencyMode, transparencyBlend);
         }},
        {"no dither", [](D3DDEVICEDESC& d) { d.triangles.dwRasterCaps = 0; }, false, nullptr},
        {"grey only", [](D3DDEVICEDESC& d) { d.dwColorModel = D3DCOLOR_MONO; }, false, nullptr},
        {"odd depth", [](D3DDEVICEDESC& d) { d.dwDeviceZBufferBitDepth = 0x8000; }, false, nullptr},
        {"no depth", [](D3DDEVICEDESC& d) { d.dwDeviceZBufferBitDepth = 0; }, true,
         [](const RendererCaps& caps) { EXPECT_EQ(caps.zBuffer, nullptr); }},
        {"alpha test",
         [](D3DDEVICEDESC& d) {
             d.triangles.dwSrcBlendCaps = 0;
             d.triangles.dwShadeCaps = D3DPSHADECAPS_ALPHAFLATBLEND;
             d.dwFlags = 0;
         },
         true,
         [](const RendererCaps& caps) {
             EXPECT_EQ(caps.transparencyMode, transparencyTest);
             EXPECT_TRUE(caps.flatAlphaBlendingOnly);
             EXPECT_FALSE(caps.gouraudAlphaBlending || caps.linesSupported || caps.vertexFog);
         }},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.name);
        D3DDeviceRow device = direct3DStandardDevice();
        row.change(device.hardware);
        direct3DSetDevices({device});
        RendererScreen screen;
        EXPECT_EQ(screen.ready, row.accepted);
        EXPECT_EQ(screen.messages.empty(), row.accepted) << screen.messages;
        RendererCaps caps;
        d3d_GetDeviceInfo(caps);
        if (row.check) row.check(caps);
    }

    // The formats of textures decide too.
    const auto formats = direct3DStandardTextureFormats();
    const std::pair<std::vector<DDPIXELFORMAT>, int> modes[] = {
        {{formats[0], formats[1]}, transparencyTest}, {{formats[0]}, transparencyNone}};
    for (const auto& [offered, mode] : modes) {
        direct3DSetTextureFormats(offered);
        RendererScreen screen;
        RendererCaps caps;
        d3d_GetDeviceInfo(caps);
        EXPECT_EQ(caps.transparencyMode, mode);
    }
}

TEST(Renderer, TellsWhichStepFailedAndKeepsNothing) {
    struct Row {
        const char* operation;
        DDResult result;
        int skip;
        const char* message;
    };
    const Row rows[] = {
        {"QueryDirect3D", DDERR_NO3D, 0, "Create of IDirect3D failed."},
        {"EnumDevices", DDERR_GENERIC, 0, "Failed to enumerate D3D devices"},
        {"CreateSurface", DDERR_OUTOFVIDEOMEMORY, 0,
         "There was not enough video memory to create the rendering surface."},
        {"CreateSurface", DDERR_GENERIC, 0, "CreateSurface for render buffer failed."},
        {"GetAttachedSurface", DDERR_GENERIC, 0, "GetAttachedSurface failed to get back buffer."},
        {"GetSurfaceDesc", DDERR_GENERIC, 0, "GetSurfaceDesc failed on back buffer."},
        {"CreateSurface", E_OUTOFMEMORY, 1,
         "There was not enough video memory to create the Z-buffer."},
        {"CreateSurface", DDERR_GENERIC, 1, "CreateSurface for Z-buffer failed."},
        {"AddAttachedSurface", DDERR_GENERIC, 0, "AddAttachedBuffer failed for Z-buffer."},
        {"QueryDevice", DDERR_GENERIC, 0, "Create D3D device failed."},
        {"EnumTextureFormats", DDERR_GENERIC, 0, "could not enumerate texture formats"},
        {"CreateViewport", DDERR_GENERIC, 0, "Create D3D viewport failed."},
        {"AddViewport", DDERR_GENERIC, 0, "Add D3D viewport failed."},
        {"SetViewport", DDERR_GENERIC, 0, "SetViewport failed."},
        {"CreateMaterial", DDERR_GENERIC, 0, "CreateMaterial failed."},
        {"SetMaterial", DDERR_GENERIC, 0, "SetMaterial failed."},
        {"GetMaterialHandle", DDERR_GENERIC, 0, "Material GetHandle failed."},
        {"SetBackground", DDERR_GENERIC, 0, "Viewport SetBackground failed."},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.message);
        displayFailCalls(row.operation, row.result, 1, row.skip);
        RendererScreen screen;
        EXPECT_FALSE(screen.ready);
        EXPECT_EQ(screen.messages, row.message + ("\n" + d3d_ErrorText(row.result)) + "\r\n");
        DDCAPS caps, emulation;
        ASSERT_EQ(screen.directDraw->GetCaps(caps, emulation), DD_OK);
        EXPECT_EQ(caps.videoMemoryFree, caps.videoMemoryTotal);
        d3d_BeginFrame(0);  // draws nothing, and harms nothing
        d3d_EndFrame();
    }
}

TEST(Renderer, BracketsFramesAndScenes) {
    RendererScreen screen;
    EXPECT_EQ(d3d_EndScene(), 0);
    d3d_BeginFrame(0);
    EXPECT_TRUE(d3d_IsActive() && d3d_InScene());
    EXPECT_EQ(d3d_FrameCounter(), 1);
    d3d_BeginFrame(0);  // ends the scene that is still open
    EXPECT_EQ(d3d_EndScene(), 1);
    EXPECT_EQ(d3d_EndScene(), 0);
    EXPECT_TRUE(d3d_IsActive());
    d3d_EndFrame();
    d3d_EndFrame();
    EXPECT_FALSE(d3d_IsActive());
    EXPECT_EQ(screen.messages, "");

    displayLoseSurfaces();
    d3d_BeginFrame(0);
    EXPECT_TRUE(d3d_InScene());
    d3d_EndFrame();
    displayFailCalls("BeginScene", DDERR_SURFACELOST, 2);
    d3d_BeginFrame(0);
    EXPECT_FALSE(d3d_InScene());
    EXPECT_EQ(d3d_DrawPoints(std::vector{corner(1, 1)}), 0);
    d3d_EndFrame();
    EXPECT_TRUE(screen.messages.starts_with("BeginScene failed.\n"));
}

TEST(Renderer, LocksTheBackBufferInLayers) {
    RendererScreen screen;
    const BackBufferLock& lock = d3d_BackBuffer();
    ASSERT_EQ(d3d_LockBackBuffer(lockColour), 1);
    EXPECT_EQ(d3d_LockBackBuffer(lockColourAndDepth), 1);
    EXPECT_EQ(lock.depth, nullptr);
    EXPECT_EQ(d3d_UnlockBackBuffer(), 1);
    EXPECT_NE(lock.colour, nullptr);
    EXPECT_EQ(d3d_UnlockBackBuffer(), 0);
    EXPECT_EQ(lock.colour, nullptr);
    EXPECT_EQ(d3d_UnlockBackBuffer(), 0);

    ASSERT_EQ(d3d_LockBackBuffer(lockDepth), 1);
    EXPECT_TRUE(lock.depth && !lock.colour);
    EXPECT_EQ(lock.width, 128);
    d3d_UnlockBackBuffer();

    // Lost surfaces come back, but not for ever.
    displayLoseSurfaces();
    ASSERT_EQ(d3d_LockBackBuffer(lockColourAndDepth), 1);
    EXPECT_TRUE(lock.depth && lock.colour);
    d3d_UnlockBackBuffer();
    displayFailCalls("Lock", DDERR_SURFACELOST, 4);
    EXPECT_EQ(d3d_LockBackBuffer(lockColour), 1);
    d3d_UnlockBackBuffer();
    displayFailCalls("Lock", DDERR_SURFACELOST, 5);
    EXPECT_EQ(d3d_LockBackBuffer(lockColour), 0);
    displayFailCalls("LockDepth", DDERR_GENERIC);
    EXPECT_EQ(d3d_LockBackBuffer(lockColourAndDepth), 0);
    EXPECT_EQ(lock.colour, nullptr);
    RendererCaps caps;
    d3d_GetSurfaces(caps);
    EXPECT_EQ(caps.frontBuffer->Flip(0), DD_OK);  // nothing stayed locked
}

TEST(Renderer, FogColoursAreSentOnlyWhenTheyChange) {
    RendererScreen screen;
    d3d_BeginFrame(0);
    const size_t before = d3d_PendingInstructions().size();
    d3d_SetFogColour(0x40, 0x40, 0xFF);
    EXPECT_EQ(d3d_PendingInstructions().size(), before);
    d3d_SetFogColour(0x41, 0x40, 0xFF);
    EXPECT_GT(d3d_PendingInstructions().size(), before);
    d3d_EndFrame();

    screenColor16[7] = 0xF800;
    d3d_SetFogParams(1, 7, 0.2f, 0.9f, 1, 0.25f);
    d3d_BeginFrame(0);
    const FogParams& fog = d3d_GetFogParams();
    EXPECT_EQ(fog.mode, fogVertex);
    EXPECT_EQ(fog.colour, 0xFF0000u);
    EXPECT_EQ(fog.nearFactor, 255);
    EXPECT_EQ(fog.farFactor, 63);
    screen.clear();  // the background has the fog's colour
    d3d_EndFrame();
    EXPECT_EQ(screen.pixel(5, 5), 0xF800);
    {
        const WithoutFog clearSight;
        EXPECT_EQ(fog.mode, fogOff);
        d3d_BeginFrame(0);
        screen.clear();
        d3d_EndFrame();
        EXPECT_EQ(screen.pixel(5, 5), 0);
    }
    EXPECT_EQ(fog.colour, 0xFF0000u);
    d3d_SetFogParams(0, 0, 0, 0, 0, 0);
    EXPECT_EQ(fog.mode, fogOff);
    EXPECT_EQ(fog.colour, 0x4040FFu);
}

// The video layer's windows over the 3D picture: what nobody drew in a frame stays on the screen.
TEST(Renderer, PresentsTheFrameWithTheWindowsAroundIt) {
    FakeProcess process;
    FakeWindow window;
    const Installed<Process> installedProcess(process);
    const Installed<Window> installedWindow(window);
    d3d_InstallVideoRenderer();
    videoSetDisplaySize(1, 800, 600);
    ASSERT_EQ(videoSetMode640x480x16(), 0);
    auto frontPixel = [](int x, int y) {
        EXPECT_EQ(d3d_LockBackBuffer(lockFrontBuffer), 1);
        const uint16_t value = d3d_BackBuffer().row(y)[x];
        d3d_UnlockBackBuffer();
        return value;
    };
    auto paint = [](int mode, const DDRect& area, uint16_t value) {
        ASSERT_EQ(d3d_LockBackBuffer(mode), 1);
        for (int y = area.top; y < area.bottom; ++y)
            std::fill_n(d3d_BackBuffer().row(y) + area.left, area.right - area.left, value);
        d3d_UnlockBackBuffer();
    };
    paint(lockFrontBuffer, {0, 0, 800, 600}, 0x1111);
    // Two frames, since each is drawn into the other buffer. The right half is the view.
    for (const uint16_t colour : {0x2222, 0x3333, 0x4444}) {
        d3d_BeginFrame(0);
        d3d_EndScene();
        paint(lockColour, {400, 0, 800, 600}, colour);
        d3d_AddDirtyRect640({320, 0, 639, 479});
        d3d_BlitDirtyRects();
        d3d_EndFrame();
        d3d_PresentDirtyRects();
        EXPECT_EQ(frontPixel(399, 300), 0x1111);
        EXPECT_EQ(frontPixel(400, 300), colour);
        EXPECT_EQ(frontPixel(799, 599), colour);
    }
    // Back to windows alone: the last picture stays, and a late call brings no old one.
    d3d_SetDirtyRectMode(0);
    EXPECT_EQ(frontPixel(799, 599), 0x4444);
    d3d_PresentDirtyRects();
    EXPECT_EQ(frontPixel(799, 599), 0x4444);
    videoShutdown();
    videoSetDisplaySize(1, 0, 0);
    videoSetRenderer({});
}

TEST(Renderer, LogsEachFailureOnce) {
    static std::vector<std::string> lines;
    lines.clear();
    logSetSink([](std::string_view line) { lines.emplace_back(line); });
    for (int frame = 0; frame < 3; ++frame) {
        d3d_Message("%s", "BeginScene failed.");
        d3d_Message("%s", "EndScene failed.");
    }
    logSetSink(nullptr);
    EXPECT_THAT(lines, testing::ElementsAre("BeginScene failed.", "EndScene failed."));
}

TEST(Renderer, KnowsTheTextsOfResults) {
    EXPECT_EQ(d3d_ErrorText(DD_OK), "No error.");
    EXPECT_EQ(d3d_ErrorText(E_OUTOFMEMORY), d3d_ErrorText(DDERR_OUTOFVIDEOMEMORY));
    EXPECT_EQ(d3d_ErrorText(D3DERR_SCENE_NOT_IN_SCENE), "Not in scene.");
    EXPECT_EQ(d3d_ErrorText(ddCode(0x88760319)), "D3DRMERR_UNABLETOEXECUTE");
    EXPECT_EQ(d3d_ErrorText(0x12345678), "Unrecognized error value 12345678.");
}

}  // namespace
