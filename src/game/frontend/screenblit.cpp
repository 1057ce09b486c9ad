#include "game/frontend/screenblit.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "game/core/debug.h"
#include "game/frontend/displayspan.h"
#include "Wbx/video.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int shadowWidth = 640, shadowHeight = 480;
constexpr Rect wholeShadow{0, 0, shadowWidth - 1, shadowHeight - 1};

struct ScreenBlits {
    std::vector<uint16_t> shadow =
        std::vector<uint16_t>(static_cast<size_t>(shadowWidth) * shadowHeight);
    Rect view;   // of the 3D picture; empty: there is none
    Rect clamp;  // empty: off
    bool enabled = true;
};
ProgramState<ScreenBlits> blits;

// Moves a span into a range, its end first.
int movedInto(int start, int count, int from, int to) {
    return std::max(std::min(start, to + 1 - count), from);
}

// Shows a part of the shadow screen; with `keyed` the 3D picture stays where it holds the key.
void copyToDisplay(const Rect& part, int lockMode, bool keyed) {
    Rect area;
    if (part.empty() || rectIntersect(part, wholeShadow, area) != 0) return;
    const BufferAccess target(lockMode);
    if (!target) {
        debugPrint("Unable to lock %d.\n", lockMode);
        return;
    }
    const DisplaySpan rows(area.y1, area.y2, shadowHeight, target.height());
    const DisplaySpan columns(area.x1, area.x2, shadowWidth, target.width());
    const uint16_t key = screenColor16[1];
    std::vector<int> shown;
    for (int x = columns.from; x < columns.to; ++x) shown.push_back(columns.at(x));
    for (int y = rows.from; y < rows.to; ++y) {
        const uint16_t* source = &blits->shadow[static_cast<size_t>(rows.at(y)) * shadowWidth];
        uint16_t* destination = target.row(y) + columns.from;
        for (const int x : shown) {
            if (!keyed || source[x] != key) *destination = source[x];
            ++destination;
        }
    }
}

void copyAroundView(const Rect& part, int lockMode) {
    for (const Rect& outside : rectDifference(part, blits->view))
        copyToDisplay(outside, lockMode, false);
    Rect inside;
    if (lockMode != lockFrontBuffer && rectIntersect(part, blits->view, inside) == 0)
        copyToDisplay(inside, lockMode, true);
}

// No colour is below 0, so that key leaves out nothing.
constexpr int noKey = -1;

int blit(const uint8_t* source, int pitch, int sourceX, int sourceY, int width, int height, int x,
         int y, int key) {
    if (!blits->enabled) return 0;
    if (const Rect& clamp = blits->clamp; !clamp.empty()) {
        x = movedInto(x, width, clamp.x1, clamp.x2);
        y = movedInto(y, height, clamp.y1, clamp.y2);
    }
    Rect area;
    if (width < 1 || height < 1 || rectIntersect(rectOf(x, y, width, height), wholeShadow, area))
        return 0;
    for (int row = area.y1; row <= area.y2; ++row) {
        const uint8_t* from =
            source + static_cast<ptrdiff_t>(sourceY + row - y) * pitch + (sourceX + area.x1 - x);
        uint16_t* to =
            &blits->shadow[static_cast<size_t>(row) * shadowWidth + static_cast<size_t>(area.x1)];
        for (int i = 0; i < area.width(); ++i)
            if (from[i] != key) to[i] = screenColor16[from[i]];
    }

    const bool drawing = d3d_GetDirtyRectMode() != 0;
    if (drawing && !blits->view.empty()) {
        copyAroundView(area, lockColour);
        copyAroundView(area, lockFrontBuffer);
        return 0;
    }
    if (drawing) copyToDisplay(area, lockColour, false);
    copyToDisplay(area, lockFrontBuffer, false);
    return 0;
}

int blitWindow(const uint8_t* source, int pitch, int, int sourceX, int sourceY, int width,
               int height, int x, int y) {
    return blit(source, pitch, sourceX, sourceY, width, height, x, y, noKey);
}

int blitKeyed(const uint8_t* source, int pitch, int, int sourceX, int sourceY, int width,
              int height, int x, int y, int key) {
    return blit(source, pitch, sourceX, sourceY, width, height, x, y, key);
}

}  // namespace

void blitHookWbxOnly() {
    if (screenBlitWindow == blitWindow) return;
    debugPrint("Hooking WBXOnly.\n");
    screenBlitWindow = screenBlitPlain = blitWindow;
    screenBlitTransparent = blitKeyed;
}

void blitSetViewRect(int x, int y, int width, int height) {
    blits->view = rectOf(x, y, width, height);
}

void blitSetClampRect(int x, int y, int width, int height) {
    blits->clamp = rectOf(x, y, width, height);
}

void blitClearClampRect() { blits->clamp = {}; }
std::span<const uint16_t> movieFrameBuffer() { return blits->shadow; }
void blitEnable() { blits->enabled = true; }
void blitDisable() { blits->enabled = false; }
