#include "game/shell/viewblits.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/frontend/displayspan.h"
#include "game/frontend/menu.h"
#include "game/frontend/screenblit.h"
#include "game/screen/namedwindows.h"
#include "game/shell/mainview.h"
#include "Wbx/color.h"
#include "Wbx/windows.h"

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
int windowSurface() { return videoIsCollecting() ? lockColour : lockFrontBuffer; }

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

SavedPixels savePixels(const BufferAccess& screen, const Rect& asked) {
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

// The picture of the view's own window is black. Where no other window covers it, the scene shows.
struct ViewWindow {
    int id = nwinGetWbxIdOf(mainViewWindow());
    uint8_t black = colorRgb15ToIndex(0);

    bool isOpenAt(int x, int y, uint8_t pixel) const {
        return pixel == black && winsysWindowAt(x, y) == id;  // other colors may be the pointer's
    }
};

constexpr int noKey = -1;

enum class Over { asItIs, halfTransparent };

// Draws a window's pixels, but not those of colour `key`. False when the screen can't be written.
bool draw(Over over, const uint8_t* source, int pitch, int sourceX, int sourceY, int width,
          int height, int x, int y, int key) {
    const BufferAccess screen(windowSurface());
    const SavedPixels& scene = blits->scene;
    const bool mixes = over == Over::halfTransparent;
    if (!screen || (mixes && !scene)) return false;
    const DisplaySpan columns(x, x + width - 1, ScreenRect.width(), screen.width());
    const DisplaySpan rows(y, y + height - 1, ScreenRect.height(), screen.height());
    const uint16_t mask = halvingMask();
    const bool opaque = !mixes || feMainMenuActive();
    const ViewWindow view;
    for (int row = rows.from; row < rows.to; ++row) {
        const uint8_t* const from = source + (sourceY + rows.at(row) - y) * pitch + sourceX - x;
        const uint16_t* const below = mixes ? scene.row(row) : nullptr;
        uint16_t* const to = screen.row(row);
        for (int column = columns.from; column < columns.to; ++column) {
            const uint8_t pixel = from[columns.at(column)];
            if (pixel == key) continue;
            if (mixes && pixel == holeIndex)
                to[column] = below[column];
            else if (opaque)
                to[column] = screenColor16[pixel];
            else if (view.isOpenAt(columns.at(column), rows.at(row), pixel))
                to[column] = below[column];
            else
                to[column] = mix(screenColor16[pixel], below[column], mask);
        }
    }
    if (videoIsCollecting()) d3d_AddDirtyRect640({x, y, x + width - 1, y + height - 1});
    return true;
}

int scaledBlit(const uint8_t* source, int pitch, int, int sourceX, int sourceY, int width,
               int height, int x, int y) {
    return !draw(Over::asItIs, source, pitch, sourceX, sourceY, width, height, x, y, noKey);
}
int scaledBlitKeyed(const uint8_t* source, int pitch, int, int sourceX, int sourceY, int width,
                    int height, int x, int y, int key) {
    return !draw(Over::asItIs, source, pitch, sourceX, sourceY, width, height, x, y, key);
}

bool displayIsLarger() {
    return displayWidth() != ScreenRect.width() || displayHeight() != ScreenRect.height();
}

// The scene comes back where the window's pixel is colour 0.
void mainFlipRestoreUnder(const SavedPixels& under, const Rect& drawn, const uint8_t* source,
                          int pitch, int sourceX, int sourceY) {
    const BufferAccess screen(windowSurface());
    if (!screen || !under) return;
    const Rect rect = clipTo(drawn, screen.width(), screen.height());
    for (int y = rect.y1; y <= std::min(rect.y2, rect.y1 + under.height - 1); ++y)
        for (int x = rect.x1; x <= std::min(rect.x2, rect.x1 + under.width - 1); ++x) {
            const uint8_t pixel = source[(sourceY + y - drawn.y1) * pitch + sourceX + x - drawn.x1];
            if (pixel == 0 && blits->flipClip.contains(x, y))
                screen.row(y)[x] = under.row(y - rect.y1)[x - rect.x1];
        }
}

SavedPixels mainFlipSaveUnder(const Rect& rect) {
    const BufferAccess screen(windowSurface());
    return screen ? savePixels(screen, rect) : SavedPixels();
}

}  // namespace

void mainSaveBlits() {
    blits->window = screenBlitWindow;
    blits->plain = screenBlitPlain;
    blits->transparent = screenBlitTransparent;
}

void mainHookWbx() {
    if (!blits->window) return;
    const bool scaled = displayIsLarger();
    const ScreenBlit window = scaled ? scaledBlit : blits->window;
    if (screenBlitWindow == window) return;
    debugPrint("Hooking WBX.\n");
    blits->scene = {};
    screenBlitWindow = window;
    screenBlitPlain = scaled ? scaledBlit : blits->plain;
    screenBlitTransparent = scaled ? scaledBlitKeyed : blits->transparent;
}

void mainHookSrmr() {
    if (screenBlitWindow == mainSrmrBlit) return;
    debugPrint("Hooking SRMR.\n");
    screenBlitWindow = mainSrmrBlit;
    screenBlitPlain = mainSrmrBlit;
    screenBlitTransparent = mainSrmrBlitKeyed;
    if (blits->scene) return;
    const BufferAccess screen(windowSurface());
    if (screen) blits->scene = savePixels(screen, {0, 0, screen.width() - 1, screen.height() - 1});
}

void mainHookFlip() {
    if (screenBlitWindow == mainFlipBlit) return;
    debugPrint("Hooking Flip.\n");
    blits->scene = {};
    screenBlitWindow = mainFlipBlit;
    screenBlitPlain = mainFlipBlitRect;
    screenBlitTransparent = mainFlipBlitKeyed;
}
void mainFlipSetClip(const Rect& clip) { blits->flipClip = clip; }

int mainSrmrBlit(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                 int width, int height, int x, int y) {
    if (draw(Over::halfTransparent, source, pitch, sourceX, sourceY, width, height, x, y, noKey))
        return 0;
    return blits->window(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
}

int mainSrmrBlitKeyed(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                      int width, int height, int x, int y, int key) {
    if (draw(Over::halfTransparent, source, pitch, sourceX, sourceY, width, height, x, y, key))
        return 0;
    return blits->transparent(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y,
                              key);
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

int mainFlipBlitKeyed(const uint8_t* source, int pitch, int sourceRows, int sourceX, int sourceY,
                      int width, int height, int x, int y, int) {
    return mainFlipBlitRect(source, pitch, sourceRows, sourceX, sourceY, width, height, x, y);
}

void mainChooseBlits() {
    if (feMainMenuActive() || !mainHasView() || mainIsMainViewUp())
        blitHookWbxOnly();
    else if (mainIsPaused())
        mainHookSrmr();
    else
        mainHookWbx();
}
