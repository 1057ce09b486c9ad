// The renderer: one 3D device on the front and back buffer of the 16-bit screen.
//
// A video mode makes the device and the surfaces, and gives them back when it ends. Between the
// two each frame runs:
//
//   d3d_BeginFrame -> drawing (executelist.h) -> d3d_EndScene -> software drawing under
//   d3d_LockBackBuffer -> d3d_BlitDirtyRects or d3d_PresentDirtyRects -> d3d_EndFrame
//
// A failed step leaves its text and that of the result with the message output and returns 0.
#pragma once

#include "platform/direct3d.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

// ---- The device and its surfaces ----

enum TransparencyMode : int { transparencyNone = 0, transparencyTest = 1, transparencyBlend = 4 };

struct RendererCaps {
    std::shared_ptr<IDirectDrawSurface> backBuffer, frontBuffer, zBuffer;
    std::shared_ptr<IDirect3DDevice> device;
    std::shared_ptr<IDirect3DViewport> viewport;
    int hardware = 0;
    int gouraudAlphaBlending = 0;
    int flatAlphaBlendingOnly = 0;
    int pointsSupported = 0;
    int linesSupported = 0;
    int transparencyMode = 0;  // TransparencyMode
    int squareTexturesOnly = 0;
    int vertexFog = 0;
    int tableFog = 0;
};

// What the devices offer and the textures took. Only who sets VARKESH_DEBUG hears of it.
void d3d_Tell(const std::string& text);

// The description of the display driver that the player's settings choose; empty: none.
void d3d_SetDisplayDevice(std::string_view description);
// The display driver whose description the settings name, the default one when there is none.
[[nodiscard]] int d3d_CreateDirectDraw(std::shared_ptr<IDirectDraw>& out);
// Chooses the 3D device and derives what it can do.
[[nodiscard]] int d3d_Init(std::shared_ptr<IDirectDraw> directDraw);
int d3d_FindDevice();
// 0, 0 is the full screen with its front and back buffer; another size draws off screen.
[[nodiscard]] int d3d_CreateSurface(int width, int height);
void d3d_Shutdown();
void d3d_InstallVideoRenderer();  // puts all this behind the 16-bit video mode

void d3d_GetSurfaces(RendererCaps& caps);  // only the surfaces, the device and the viewport
void d3d_GetDeviceInfo(RendererCaps& caps);
// As d3d_BeginFrame found it.
const RendererCaps& d3d_Caps();
int d3d_PointsSupported();
int d3d_LinesSupported();
int d3d_TransparencyModeAtLeast(int level);

int d3d_ScreenWidth();
int d3d_ScreenHeight();
// What every execute buffer has to keep to; 0 is no limit.
int d3d_MaxBufferSize();
int d3d_MaxVertexCount();

// ---- Frames ----

int d3d_SetBackgroundMaterial(float red, float green, float blue);  // 0..1 each
void d3d_BeginFrame(int fogMode);
int d3d_EndScene();
void d3d_EndFrame();
int d3d_IsActive();  // between d3d_BeginFrame and d3d_EndFrame
int d3d_InScene();
int d3d_CallBeginScene();
int d3d_CallEndScene();
// Counts the scenes; textures are stamped with it, and the ripple moves by it.
int d3d_FrameCounter();
int d3d_ClearRect(std::span<const D3DRECT> rects, uint32_t flags);

// ---- Fog ----

enum FogMode : int { fogOff = 0, fogTable = 1, fogVertex = 2 };

struct FogParams {
    int mode = fogOff;  // 2: the drawing entry points give each vertex its fog
    uint32_t colour = 0x4040FF;
    float start = 0.5f, end = 1.0f;       // in the vertices' sz
    int nearFactor = 255, farFactor = 0;  // 255 is no fog
};

void d3d_SetFog(int on);
void d3d_SetFogColour(int red, int green, int blue);  // 0..255 each
void d3d_SetFogParams(int on, int colourIndex, float fogStart, float fogEnd, float nearFactor,
                      float farFactor);
const FogParams& d3d_GetFogParams();

// ---- Software drawing ----

enum BackBufferLockMode : int {
    lockColour = 0,
    lockColourAndDepth = 1,
    lockDepth = 4,
    lockFrontBuffer = 8,  // added to one of the others
};

// What software drawers write into. A nested lock keeps the pointers of the outermost, so whoever
// needs the depth tests its pointer.
struct BackBufferLock {
    int count = 0;
    uint8_t* colour = nullptr;  // 16-bit pixels
    int colourPitch = 0;        // bytes
    void* depth = nullptr;      // for depthRead and depthReplace
    int depthPitch = 0;
    int width = 0, height = 0;

    uint16_t* row(int y) const {
        return reinterpret_cast<uint16_t*>(colour + static_cast<ptrdiff_t>(colourPitch) * y);
    }
};

[[nodiscard]] int d3d_LockBackBuffer(int mode);
int d3d_UnlockBackBuffer();  // returns how many locks remain
const BackBufferLock& d3d_BackBuffer();

// ---- What windows drew over the 3D picture ----

void d3d_SetDirtyRectMode(int mode);  // 1 collects what is drawn into the back buffer, 0 shows it
int d3d_GetDirtyRectMode();
void d3d_AddDirtyRect640(const DDRect& rect);  // inclusive, on a screen of 640 x 480
void d3d_BlitDirtyRects();
void d3d_PresentDirtyRects();

// ---- Messages ----

[[gnu::format(printf, 1, 2)]] void d3d_Message(const char* format, ...);
void d3d_ReportLastError(std::string_view text);
std::string d3d_ErrorText(DDResult result);
// For those who call the device themselves: keeps the result for the texts, and tells whether it
// is a success. A failure is reported with the text.
bool d3d_Check(DDResult result, std::string_view failureText);
// Each message goes to the log once, until another output is installed.
void d3d_SetMessageOutput(std::function<void(std::string_view)> output);
