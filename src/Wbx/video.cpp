#include "Wbx/video.h"

#include "base/state.h"
#include "platform/window.h"
#include "Wbx/dialogs.h"
#include "Wbx/draw.h"
#include "Wbx/entry.h"
#include "Wbx/windows.h"

#include <bit>
#include <cstring>
#include <utility>

Rect ScreenRect;
ScreenPixelFormat screenPixelFormat;
std::array<uint16_t, 256> screenColor16;
ScreenBlit screenBlitWindow = nullptr;
ScreenBlit screenBlitPlain = nullptr;
ScreenBlitKeyed screenBlitTransparent = nullptr;
int videoUseMmx = 0;

const std::array<VideoMode, videoModeCount> videoModes{{
    {320, 200, videoSetMode320x200},
    {640, 480, videoSetMode640x480x16},
    {640, 240, videoModeUnsupported},
    {320, 400, videoSetMode320x400},
    {640, 200, videoModeUnsupported},
    {640, 400, videoSetMode640x400},
    {800, 300, videoModeUnsupported},
    {800, 600, videoSetMode800x600},
    {1024, 384, videoModeUnsupported},
    {1024, 768, videoSetMode1024x768},
    {1280, 512, videoModeUnsupported},
    {1280, 1024, videoSetMode1280x1024},
}};

namespace {

struct Size {
    int width = 0, height = 0;
};

struct Video {
    // What others read directly begins anew together with the rest.
    Video() {
        ScreenRect = {};
        screenPixelFormat = {};
        screenColor16.fill(0);
        screenBlitWindow = screenBlitPlain = nullptr;
        screenBlitTransparent = nullptr;
        videoUseMmx = 0;
    }

    std::shared_ptr<IDirectDraw> directDraw;
    std::shared_ptr<IDirectDrawSurface> screen;   // where the copies go
    std::shared_ptr<IDirectDrawSurface> primary;  // what is seen
    std::shared_ptr<IDirectDrawSurface> back;     // of the renderer
    std::shared_ptr<IDirectDrawPalette> palette;  // of the 8-bit modes
    bool rendererOwnsSurfaces = false;
    bool collecting = false;
    RectList pending, drawn;

    bool mmxTested = false;
    std::array<Size, videoModeCount> displaySizes;  // in place of the table's own
    VideoRenderer renderer;
    PaletteChangedHook paletteChanged;
    std::array<uint8_t, 768> paletteRead{};
};

ProgramState<Video> video;

int shiftOf(uint32_t mask) { return mask == 0 ? 0 : std::bit_width(mask) - 8; }

void readPixelFormat(IDirectDrawSurface& surface) {
    DDSURFACEDESC desc;
    if (surface.GetSurfaceDesc(desc) < 0) return;
    const DDPIXELFORMAT& format = desc.pixelFormat;
    screenPixelFormat = {
        format.redMask,          format.greenMask,          format.blueMask,
        shiftOf(format.redMask), shiftOf(format.greenMask), shiftOf(format.blueMask)};
}

uint32_t toChannel(int value6, uint32_t mask, int shift) {
    const uint32_t value = static_cast<uint32_t>(value6) * 4;
    return (shift >= 0 ? value << shift : value >> -shift) & mask;
}

uint8_t fromChannel(uint32_t pixel, uint32_t mask, int shift) {
    pixel &= mask;
    return static_cast<uint8_t>((shift >= 0 ? pixel >> shift : pixel << -shift) / 4);
}

bool setupRenderer(int width, int height) {
    const VideoRenderer& renderer = video->renderer;
    if (!renderer.createDirectDraw || !renderer.createDirectDraw(video->directDraw)) return false;
    video->rendererOwnsSurfaces = true;
    if (video->directDraw->SetCooperativeLevel(DDSCL_EXCLUSIVE | DDSCL_FULLSCREEN) < 0 ||
        video->directDraw->SetDisplayMode(width, height, 16) < 0 ||
        !renderer.init(video->directDraw) || !renderer.createSurface(0, 0))
        return false;
    renderer.getSurfaces(video->back, video->primary);
    if (!video->back || !video->primary) return false;
    video->screen = video->primary;
    readPixelFormat(*video->primary);
    return true;
}

bool setupPlain(int width, int height, int bitsPerPixel) {
    if (DirectDrawCreate(nullptr, video->directDraw) < 0 ||
        video->directDraw->SetCooperativeLevel(DDSCL_EXCLUSIVE | DDSCL_FULLSCREEN) < 0 ||
        video->directDraw->SetDisplayMode(width, height, bitsPerPixel) < 0)
        return false;
    DDSURFACEDESC desc;
    desc.flags = DDSD_CAPS;
    desc.caps = DDSCAPS_PRIMARYSURFACE;
    if (video->directDraw->CreateSurface(desc, video->primary) < 0) return false;
    video->screen = video->primary;
    if (bitsPerPixel != 8) {
        readPixelFormat(*video->primary);
        return true;
    }
    std::array<PALETTEENTRY, 256> greys;
    for (size_t i = 0; i < greys.size(); ++i) {
        const auto grey = static_cast<uint8_t>(i);
        greys[i] = {grey, grey, grey, 0};
    }
    return video->directDraw->CreatePalette(DDPCAPS_8BIT | DDPCAPS_ALLOW256, greys,
                                            video->palette) >= 0 &&
           video->primary->SetPalette(video->palette) >= 0;
}

int setMode(int width, int height, int bitsPerPixel, Size display) {
    if (videoCreateWindow() != 0) return -1;
    if (display.width <= 0) display = {width, height};
    if (videoSetupDirectDraw(display.width, display.height, bitsPerPixel) != 0) return -1;
    ScreenRect = {0, 0, width - 1, height - 1};
    if (!std::exchange(video->mmxTested, true)) videoUseMmx = cpuHasMmx();
    const bool direct = bitsPerPixel == 8;
    screenBlitWindow = direct ? videoBlit8 : videoBlitToScreen2;
    screenBlitPlain = direct ? videoBlit8 : videoBlitToScreen;
    screenBlitTransparent = direct ? nullptr : videoBlitTransparent16;
    return 0;
}

int setRow(int row, int bitsPerPixel = 8) {
    const auto index = static_cast<size_t>(row);
    return setMode(videoModes[index].width, videoModes[index].height, bitsPerPixel,
                   video->displaySizes[index]);
}

// Stores one triplet after another, from the entry `first` on.
void upload(std::span<const uint8_t> triplets, int first, int count) {
    first = std::clamp(first, 0, 256);
    count = std::min({count, 256 - first, static_cast<int>(triplets.size() / 3)});
    if (count <= 0) return;
    std::array<PALETTEENTRY, 256> entries;
    for (int i = 0; i < count; ++i) {
        const uint8_t* rgb = &triplets[static_cast<size_t>(i) * 3];
        if (video->palette) {
            entries[static_cast<size_t>(i)] = {static_cast<uint8_t>(rgb[0] * 4),
                                               static_cast<uint8_t>(rgb[1] * 4),
                                               static_cast<uint8_t>(rgb[2] * 4), PC_NOCOLLAPSE};
            continue;
        }
        const ScreenPixelFormat& format = screenPixelFormat;
        screenColor16[static_cast<size_t>(first + i)] =
            static_cast<uint16_t>(toChannel(rgb[0], format.redMask, format.redShift) |
                                  toChannel(rgb[1], format.greenMask, format.greenShift) |
                                  toChannel(rgb[2], format.blueMask, format.blueShift));
    }
    if (video->palette)
        video->palette->SetEntries(first, std::span(entries).first(static_cast<size_t>(count)));
    else
        winsysRefreshScreenRect(ScreenRect);
}

int paletteChanged() {
    // The hook may install another one.
    const PaletteChangedHook hook = video->paletteChanged;
    return hook ? hook() : 0;
}

// Locks the screen surface; a surface that was lost is brought back first.
DDResult lockScreen(DDSURFACEDESC& desc) {
    if (!video->screen) return DDERR_GENERIC;
    DDResult result = video->screen->Lock(nullptr, desc, DDLOCK_WAIT);
    for (int tries = 0; result == DDERR_SURFACELOST && tries < 4; ++tries) {
        result = video->primary->Restore();
        if (result >= 0 && video->screen != video->primary) result = video->screen->Restore();
        if (result < 0) return result;
        result = video->screen->Lock(nullptr, desc, DDLOCK_WAIT);
    }
    return result;
}

// Cuts a copy at the surface's edges.
struct Copy {
    int sourceX, sourceY, width, height, x, y;

    bool clip(int surfaceWidth, int surfaceHeight) {
        cut(x, sourceX, width, surfaceWidth);
        cut(y, sourceY, height, surfaceHeight);
        return width > 0 && height > 0;
    }

private:
    static void cut(int& to, int& from, int& count, int limit) {
        if (to < 0) {
            from -= to;
            count += to;
            to = 0;
        }
        count = std::min(count, limit - to);
    }
};

// Calls row(source, destination, width) for each row of the copy that lies on the screen.
template <class Row>
int blit(const uint8_t* source, int pitch, Copy copy, bool record, Row row) {
    if (!winsysIsActive()) return 0;
    DDSURFACEDESC desc;
    const DDResult result = lockScreen(desc);
    if (result < 0) return result;
    if (copy.clip(desc.width, desc.height)) {
        if (record)
            videoAddDirtyRect({copy.x, copy.y, copy.x + copy.width - 1, copy.y + copy.height - 1});
        const uint8_t* from = source + static_cast<ptrdiff_t>(copy.sourceY) * pitch + copy.sourceX;
        auto* to =
            static_cast<uint8_t*>(desc.surface) + static_cast<ptrdiff_t>(copy.y) * desc.pitch;
        for (int i = 0; i < copy.height; ++i, from += pitch, to += desc.pitch)
            row(from, to, copy.x, copy.width);
    }
    return video->screen->Unlock();
}

}  // namespace

int videoSetMode320x200() { return setRow(0); }
int videoSetMode640x480x16() { return setRow(1, 16); }
int videoSetMode320x400() { return setRow(3); }
int videoSetMode640x400() { return setRow(5); }
int videoSetMode800x600() { return setRow(7); }
int videoSetMode1024x768() { return setRow(9); }
int videoSetMode1280x1024() { return setRow(11); }
int videoModeUnsupported() { return -1; }
int videoSetMode320x240() { return setMode(320, 240, 8, {}); }
int videoSetMode640x480() { return setMode(640, 480, 8, {}); }
int videoSetModeSized(int width, int height, int zero) {
    return zero == 0 ? setMode(width, height, 8, {}) : -1;
}

void videoSetDisplaySize(int mode, int width, int height) {
    if (mode >= 0 && mode < videoModeCount)
        video->displaySizes[static_cast<size_t>(mode)] = {width, height};
}

int videoSetupDirectDraw(int width, int height, int bitsPerPixel) {
    if (video->directDraw) {
        const uint8_t* shown = videoGetPalette();
        videoShutdown();
        const int result = videoSetupDirectDraw(width, height, bitsPerPixel);
        if (result == 0 && shown) videoSetPalette(std::span<const uint8_t, 768>(shown, 768));
        return result;
    }
    const bool done =
        bitsPerPixel == 16 ? setupRenderer(width, height) : setupPlain(width, height, bitsPerPixel);
    if (!done) videoShutdown();
    return done ? 0 : -1;
}

void videoShutdown() {
    if (!video->directDraw) {
        video->rendererOwnsSurfaces = false;
        return;
    }
    video->directDraw->RestoreDisplayMode();
    video->screen.reset();
    video->primary.reset();
    video->back.reset();
    if (std::exchange(video->rendererOwnsSurfaces, false)) video->renderer.shutdown();
    video->palette.reset();
    video->directDraw.reset();
    video->collecting = false;
    video->pending.clear();
    video->drawn.clear();
}

void videoRelease() { videoShutdown(); }

int videoCreateWindow() {
    Window& window = Window::get();
    if (window.isOpen()) return 0;
    if (!window.open(winsysGetTitle())) return -1;
    window.setProcedure(winsysWindowProc);
    screenSetPresenter(&window);
    return 0;
}

int videoSetPalette(std::span<const uint8_t, 768> palette) {
    upload(palette, 0, 256);
    return paletteChanged();
}

int videoSetPaletteEntry(int index, int red, int green, int blue) {
    const std::array<uint8_t, 3> rgb{static_cast<uint8_t>(red), static_cast<uint8_t>(green),
                                     static_cast<uint8_t>(blue)};
    upload(rgb, index, 1);
    return paletteChanged();
}

int videoSetPaletteRange(std::span<const uint8_t> triplets, int first, int count) {
    upload(triplets, first, count);
    return paletteChanged();
}

const uint8_t* videoGetPalette() {
    if (!video->directDraw) return nullptr;
    std::array<PALETTEENTRY, 256> entries;
    if (video->palette && video->palette->GetEntries(0, entries) < 0) return nullptr;
    const ScreenPixelFormat& format = screenPixelFormat;
    for (size_t i = 0; i < 256; ++i) {
        uint8_t* rgb = &video->paletteRead[i * 3];
        if (video->palette) {
            rgb[0] = entries[i].red / 4;
            rgb[1] = entries[i].green / 4;
            rgb[2] = entries[i].blue / 4;
        } else {
            rgb[0] = fromChannel(screenColor16[i], format.redMask, format.redShift);
            rgb[1] = fromChannel(screenColor16[i], format.greenMask, format.greenShift);
            rgb[2] = fromChannel(screenColor16[i], format.blueMask, format.blueShift);
        }
    }
    return video->paletteRead.data();
}

int videoGetPaletteEntry(int index, int& red, int& green, int& blue) {
    const uint8_t* palette = index >= 0 && index < 256 ? videoGetPalette() : nullptr;
    if (!palette) return -1;
    red = palette[index * 3];
    green = palette[index * 3 + 1];
    blue = palette[index * 3 + 2];
    return 0;
}

void videoSetPaletteChangedHook(PaletteChangedHook hook) {
    video->paletteChanged = std::move(hook);
}

const PaletteChangedHook& videoGetPaletteChangedHook() { return video->paletteChanged; }

int videoBlit8(const uint8_t* source, int pitch, int, int sourceX, int sourceY, int width,
               int height, int x, int y) {
    return blit(source, pitch, {sourceX, sourceY, width, height, x, y}, false,
                [](const uint8_t* from, uint8_t* to, int left, int count) {
                    std::memcpy(to + left, from, static_cast<size_t>(count));
                });
}

int videoBlitToScreen(const uint8_t* source, int pitch, int, int sourceX, int sourceY, int width,
                      int height, int x, int y) {
    return blit(source, pitch, {sourceX, sourceY, width, height, x, y}, true,
                [](const uint8_t* from, uint8_t* to, int left, int count) {
                    auto* pixels = reinterpret_cast<uint16_t*>(to) + left;
                    for (int i = 0; i < count; ++i) pixels[i] = screenColor16[from[i]];
                });
}

int videoBlitToScreen2(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                       int width, int height, int x, int y) {
    return videoBlitToScreen(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
}

int videoBlitTransparent16(const uint8_t* source, int pitch, int, int sourceX, int sourceY,
                           int width, int height, int x, int y, int key) {
    return blit(source, pitch, {sourceX, sourceY, width, height, x, y}, false,
                [key](const uint8_t* from, uint8_t* to, int left, int count) {
                    auto* pixels = reinterpret_cast<uint16_t*>(to) + left;
                    for (int i = 0; i < count; ++i)
                        if (from[i] != key) pixels[i] = screenColor16[from[i]];
                });
}

void videoSetRenderer(VideoRenderer renderer) { video->renderer = std::move(renderer); }

void videoCollectDirtyRects(int on) {
    if (!video->rendererOwnsSurfaces || video->collecting == (on != 0)) return;
    if (on) {
        DDSURFACEDESC desc;
        if (video->back->GetSurfaceDesc(desc) < 0) return;
        video->drawn.clear();
        video->pending = {{0, 0, desc.width - 1, desc.height - 1}};
        video->collecting = true;
        video->screen = video->back;
        return;
    }
    for (const Rect& area : video->pending)
        video->back->BltFast(area.x1, area.y1, *video->primary,
                             {area.x1, area.y1, area.x2 + 1, area.y2 + 1}, DDBLTFAST_WAIT);
    video->pending.clear();
    video->primary->Flip(DDFLIP_WAIT);
    video->collecting = false;
    video->screen = video->primary;
}

void videoAddDirtyRect(const Rect& area) {
    if (!video->rendererOwnsSurfaces || !video->collecting) return;
    rectListSubtract(video->pending, area);
    rectListSubtract(video->drawn, area);
    video->drawn.insert(video->drawn.begin(), area);
}

int videoIsCollecting() { return video->collecting; }
int videoRendererOwnsSurfaces() { return video->rendererOwnsSurfaces; }
RectList& videoPendingRects() { return video->pending; }
RectList& videoDrawnRects() { return video->drawn; }
