// The display: its modes, its colours, and the copies that bring 8-bit windows to it.
//
// A mode is chosen by calling its setter. In the 8-bit modes the screen shows palette indices; in
// the 16-bit mode the 3D renderer owns the surfaces, and each palette index stands for one colour
// of screenColor16. There the renderer turns collecting on around its frames: what the windows
// draw then goes into the back buffer, and the rest of the screen is carried over to it before
// the buffers change places.
#pragma once

#include "platform/directdraw.h"
#include "Wbx/rects.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

struct VideoMode {
    int width, height;
    int (*set)();  // 0, or -1 and no mode
};
constexpr int videoModeCount = 12;
extern const std::array<VideoMode, videoModeCount> videoModes;

int videoSetMode320x200();
int videoSetMode640x480x16();
int videoSetMode320x400();
int videoSetMode640x400();
int videoSetMode800x600();
int videoSetMode1024x768();
int videoSetMode1280x1024();
int videoModeUnsupported();
int videoSetMode320x240();
int videoSetMode640x480();
int videoSetModeSized(int width, int height, int zero);

// The display's size for a row of the table in place of the row's own. ScreenRect stays the
// row's: windows and pointer live there. A width of 0 takes the override back.
void videoSetDisplaySize(int mode, int width, int height);

int videoSetupDirectDraw(int width, int height, int bitsPerPixel);
void videoShutdown();
void videoRelease();
int videoCreateWindow();

// The screen in the units of the windows.
extern Rect ScreenRect;

struct ScreenPixelFormat {
    uint32_t redMask = 0, greenMask = 0, blueMask = 0;
    int redShift = 0, greenShift = 0, blueShift = 0;  // left for an 8-bit value, below 0 right
};
extern ScreenPixelFormat screenPixelFormat;
extern std::array<uint16_t, 256> screenColor16;

// ---- Colours, in components of 6 bits ----

int videoSetPalette(std::span<const uint8_t, 768> palette);
int videoSetPaletteEntry(int index, int red, int green, int blue);
int videoSetPaletteRange(std::span<const uint8_t> triplets, int first, int count);
// Null when the palette can't be read. Valid until the next call.
const uint8_t* videoGetPalette();
int videoGetPaletteEntry(int index, int& red, int& green, int& blue);

// Called after each change of colours; its result becomes that of the change.
using PaletteChangedHook = std::function<int()>;
void videoSetPaletteChangedHook(PaletteChangedHook hook);
const PaletteChangedHook& videoGetPaletteChangedHook();

// ---- Copies to the screen ----

// From (sourceX, sourceY) of an 8-bit picture to (x, y) on the screen. `sourceRows` is how many
// rows the picture has; the copies don't need it. 0, or what the display answered.
using ScreenBlit = int (*)(const uint8_t* source, int pitch, int sourceRows, int sourceX,
                           int sourceY, int width, int height, int x, int y);
// Leaves out the colour `key`.
using ScreenBlitKeyed = int (*)(const uint8_t* source, int pitch, int sourceRows, int sourceX,
                                int sourceY, int width, int height, int x, int y, int key);

// What windows and pointer use. A mode installs its own; the game and the screenshot put others
// in their place.
extern ScreenBlit screenBlitWindow;
extern ScreenBlit screenBlitPlain;
extern ScreenBlitKeyed screenBlitTransparent;  // null when the mode has none

int videoBlit8(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
               int width, int height, int x, int y);
int videoBlitToScreen(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                      int width, int height, int x, int y);
int videoBlitToScreen2(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                       int width, int height, int x, int y);
int videoBlitTransparent16(const uint8_t* source, int pitch, int sourceRows, int sourceX,
                           int sourceY, int width, int height, int x, int y, int key);

// Whether copies move eight bytes at once; set by the first mode, and by colorSetMmx.
extern int videoUseMmx;

// ---- The 3D renderer ----

// The renderer behind the 16-bit mode; engine3d installs it. Each call gives 1, or 0 on failure.
struct VideoRenderer {
    std::function<int(std::shared_ptr<IDirectDraw>& out)> createDirectDraw;
    std::function<int(std::shared_ptr<IDirectDraw> directDraw)> init;
    std::function<int(int width, int height)> createSurface;  // 0, 0: the full-screen flip chain
    std::function<void(std::shared_ptr<IDirectDrawSurface>& back,
                       std::shared_ptr<IDirectDrawSurface>& front)>
        getSurfaces;
    std::function<void()> shutdown;
};
void videoSetRenderer(VideoRenderer renderer);

void videoCollectDirtyRects(int on);
void videoAddDirtyRect(const Rect& area);
int videoIsCollecting();
int videoRendererOwnsSurfaces();
// What nothing has drawn into since collecting began, and what was drawn; the renderer empties
// and exchanges them when it presents a frame by itself.
RectList& videoPendingRects();
RectList& videoDrawnRects();
