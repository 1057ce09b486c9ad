#include "game/shell/viewblits.h"

#include "base/state.h"
#include "engine3d/renderer.h"
#include "game/core/debug.h"
#include "game/frontend/menu.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int holeIndex = 1;  // the colour through which the scene shows

struct SavedPixels {
    int width = 0, height = 0;
    std::vector<uint16_t> pixels;

    explicit operator bool() const { return !pixels.empty(); }
    const uint16_t* row(int y) const { return &pixels[size_t(y) * size_t(width)]; }
};

struct Blits {
    ScreenBlit window = nullptr, plain = nullptr;  // the library's own
    ScreenBlitKeyed transparent = nullptr;
    SavedPixels scene;  // while the mixing set is in
    Rect flipClip;
};
ProgramState<Blits> blits;

// The surface that windows are drawn into: the back buffer while the renderer collects what is
// drawn, else what the player sees.
class LockedScreen {
public:
    LockedScreen()
        : locked_(d3d_LockBackBuffer(videoIsCollecting() ? lockColour : lockFrontBuffer)) {}
    ~LockedScreen() {
        if (locked_) d3d_UnlockBackBuffer();
    }
    LockedScreen(const LockedScreen&) = delete;
    LockedScreen& operator=(const LockedScreen&) = delete;

    explicit operator bool() const { return locked_; }
    uint16_t* row(int y) const { return d3d_BackBuffer().row(y); }
    int width() const { return d3d_BackBuffer().width; }
    int height() const { return d3d_BackBuffer().height; }

private:
    int locked_;
};

uint16_t halvingMask() {
    uint32_t topBits = 0;
    for (const uint32_t mask :
         {screenPixelFormat.redMask, screenPixelFormat.greenMask, screenPixelFormat.blueMask})
        topBits |= mask & ~(mask >> 1);
    return static_cast<uint16_t>(~topBits);
}

uint16_t mix(uint16_t a, uint16_t b, uint16_t mask) {
    return static_cast<uint16_t>((a >> 1 & mask) + (b >> 1 & mask));
}

// The part of a rectangle on the screen that a picture of this size has too.
Rect clipTo(const Rect& rect, int width, int height) {
    return {std::max(rect.x1, 0), std::max(rect.y1, 0), std::min(rect.x2, width - 1),
            std::min(rect.y2, height - 1)};
}

SavedPixels savePixels(const LockedScreen& screen, const Rect& asked) {
    SavedPixels saved;
    const Rect rect = clipTo(asked, screen.width(), screen.height());
    if (rect.empty()) return saved;
    saved.width = rect.width();
    saved.height = rect.height();
    saved.pixels.reserve(size_t(saved.width) * size_t(saved.height));
    for (int y = rect.y1; y <= rect.y2; ++y)
        saved.pixels.insert(saved.pixels.end(), screen.row(y) + rect.x1,
                            screen.row(y) + rect.x2 + 1);
    return saved;
}

// Mixes what the library has just drawn with the scene below it.
void mainSrmrCompositeRect(const Rect& drawn) {
    const LockedScreen screen;
    const SavedPixels& scene = blits->scene;
    if (!screen || !scene) return;
    const Rect rect =
        clipTo(clipTo(drawn, scene.width, scene.height), screen.width(), screen.height());
    const uint16_t mask = halvingMask(), hole = screenColor16[holeIndex];
    const bool opaque = feMainMenuActive();
    for (int y = rect.y1; y <= rect.y2; ++y) {
        uint16_t* const row = screen.row(y);
        const uint16_t* const below = scene.row(y);
        for (int x = rect.x1; x <= rect.x2; ++x) {
            if (row[x] == hole)
                row[x] = below[x];
            else if (!opaque)
                row[x] = mix(row[x], below[x], mask);
        }
    }
}

// The scene comes back where the window's pixel is colour 0.
void mainFlipRestoreUnder(const SavedPixels& under, const Rect& drawn, const uint8_t* source,
                          int pitch, int sourceX, int sourceY) {
    const LockedScreen screen;
    if (!screen || !under) return;
    const Rect rect = clipTo(drawn, screen.width(), screen.height());
    for (int y = rect.y1; y <= std::min(rect.y2, rect.y1 + under.height - 1); ++y)
        for (int x = rect.x1; x <= std::min(rect.x2, rect.x1 + under.width - 1); ++x) {
            const uint8_t pixel = source[(sourceY + y - drawn.y1) * pitch + sourceX + x - drawn.x1];
            if (pixel == 0 && blits->flipClip.contains(x, y))
                screen.row(y)[x] = under.row(y - rect.y1)[x - rect.x1];
        }
}

Rect rectOf(int x, int y, int width, int height) { return {x, y, x + width - 1, y + height - 1}; }

SavedPixels mainFlipSaveUnder(const Rect& rect) {
    const LockedScreen screen;
    return screen ? savePixels(screen, rect) : SavedPixels();
}

}  // namespace

void mainSaveBlits() {
    blits->window = screenBlitWindow;
    blits->plain = screenBlitPlain;
    blits->transparent = screenBlitTransparent;
}

void mainHookWbx() {
    if (screenBlitWindow == blits->window || !blits->window) return;
    debugPrint("Hooking WBX.\n");
    blits->scene = {};
    screenBlitWindow = blits->window;
    screenBlitPlain = blits->plain;
    screenBlitTransparent = blits->transparent;
}

void mainHookSrmr() {
    if (screenBlitWindow == mainSrmrBlit) return;
    debugPrint("Hooking SRMR.\n");
    screenBlitWindow = mainSrmrBlit;
    screenBlitPlain = mainSrmrBlitRect;
    screenBlitTransparent = mainSrmrBlitScaled;
    if (blits->scene) return;
    const LockedScreen screen;
    if (screen) blits->scene = savePixels(screen, {0, 0, screen.width() - 1, screen.height() - 1});
}

void mainHookFlip() {
    if (screenBlitWindow == mainFlipBlit) return;
    debugPrint("Hooking Flip.\n");
    blits->scene = {};
    screenBlitWindow = mainFlipBlit;
    screenBlitPlain = mainFlipBlitRect;
    screenBlitTransparent = mainFlipBlitScaled;
}
void mainFlipSetClip(const Rect& clip) { blits->flipClip = clip; }

int mainSrmrBlit(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                 int width, int height, int x, int y) {
    const Rect drawn = rectOf(x, y, width, height);
    {
        const LockedScreen screen;
        const SavedPixels& scene = blits->scene;
        if (screen && scene) {
            const Rect rect =
                clipTo(clipTo(drawn, scene.width, scene.height), screen.width(), screen.height());
            const uint16_t mask = halvingMask();
            const bool opaque = feMainMenuActive();
            for (int line = rect.y1; line <= rect.y2; ++line) {
                const uint8_t* const from = source + (sourceY + line - y) * pitch + sourceX - x;
                const uint16_t* const below = scene.row(line);
                uint16_t* const to = screen.row(line);
                for (int column = rect.x1; column <= rect.x2; ++column) {
                    const uint8_t pixel = from[column];
                    const uint16_t color = screenColor16[pixel];
                    to[column] = pixel == holeIndex ? below[column]
                                 : opaque           ? color
                                                    : mix(color, below[column], mask);
                }
            }
            if (videoIsCollecting() && !rect.empty()) videoAddDirtyRect(rect);
            return 0;
        }
    }
    return blits->window(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
}

int mainSrmrBlitRect(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                     int width, int height, int x, int y) {
    const int result =
        blits->plain(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
    mainSrmrCompositeRect(rectOf(x, y, width, height));
    return result;
}

int mainSrmrBlitScaled(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                       int width, int height, int x, int y, int key) {
    const int result =
        blits->transparent(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y, key);
    mainSrmrCompositeRect(rectOf(x, y, width, height));
    return result;
}

int mainFlipBlit(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                 int width, int height, int x, int y) {
    return blits->window(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
}

int mainFlipBlitRect(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                     int width, int height, int x, int y) {
    const Rect drawn = rectOf(x, y, width, height);
    const SavedPixels under = mainFlipSaveUnder(drawn);
    const int result =
        blits->plain(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
    mainFlipRestoreUnder(under, drawn, source, pitch, sourceX, sourceY);
    return result;
}

int mainFlipBlitScaled(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                       int width, int height, int x, int y, int) {
    return mainFlipBlitRect(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
}
