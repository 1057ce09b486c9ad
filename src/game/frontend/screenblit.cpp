#include "game/frontend/screenblit.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "game/core/debug.h"
#include "game/frontend/displayspan.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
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

// What a line of the display shows between two of the shadow screen's: pixel `first`, with so many
// 32nds of the one behind it.
struct Blend {
    int first, share;
};

// For the places from `from` to `to`, which lies outside. At whole multiples all shares are 0.
std::vector<Blend> blendsOf(int from, int to, int shadowSize, int displaySize, int last) {
    std::vector<Blend> blends;
    for (int place = from; place < to; ++place) {
        const int first = place * shadowSize / displaySize;
        const int behind = (place + 1) * shadowSize - (first + 1) * displaySize;
        blends.push_back({first, first < last && behind > 0 ? behind * 32 / shadowSize : 0});
    }
    return blends;
}

uint16_t mixed(uint16_t a, uint16_t b, int share) {
    if (a == b || share == 0) return a;
    constexpr uint32_t channels = 0x07E0F81F;  // apart, so that none runs into the next
    const auto spread = [](uint32_t color) { return (color | color << 16) & channels; };
    const auto part = static_cast<uint32_t>(share);
    const uint32_t sum = (spread(a) * (32 - part) + spread(b) * part) >> 5 & channels;
    return static_cast<uint16_t>(sum | sum >> 16);
}

// Between whole multiples of the shadow screen's size letters would have strokes of one pixel and
// of two, so neighbours are mixed, as far as they lie within `area`.
void copySmoothly(const BufferAccess& target, const Rect& part, const Rect& area) {
    const DisplaySpan rows(part.y1, part.y2, shadowHeight, target.height());
    const DisplaySpan columns(part.x1, part.x2, shadowWidth, target.width());
    const auto across = blendsOf(columns.from, columns.to, shadowWidth, target.width(), area.x2);
    const auto down = blendsOf(rows.from, rows.to, shadowHeight, target.height(), area.y2);
    std::array<uint16_t, shadowWidth + 1> line{};
    for (int y = rows.from; const Blend& row : down) {
        const uint16_t* const above = &blits->shadow[static_cast<size_t>(row.first) * shadowWidth];
        const uint16_t* const below = row.share ? above + shadowWidth : above;
        for (int x = part.x1; x <= std::min(part.x2 + 1, shadowWidth - 1); ++x)
            line[static_cast<size_t>(x)] = mixed(above[x], below[x], row.share);
        uint16_t* destination = target.row(y++) + columns.from;
        for (const Blend& column : across) {
            const uint16_t* const pixel = &line[static_cast<size_t>(column.first)];
            *destination++ = mixed(pixel[0], pixel[1], column.share);
        }
    }
}

// Over the 3D picture, which stays where the shadow screen holds the key.
void copyKeyed(const BufferAccess& target, const Rect& part) {
    const DisplaySpan rows(part.y1, part.y2, shadowHeight, target.height());
    const DisplaySpan columns(part.x1, part.x2, shadowWidth, target.width());
    const uint16_t key = screenColor16[1];
    std::vector<int> shown;
    for (int x = columns.from; x < columns.to; ++x) shown.push_back(columns.at(x));
    for (int y = rows.from; y < rows.to; ++y) {
        const uint16_t* source = &blits->shadow[static_cast<size_t>(rows.at(y)) * shadowWidth];
        uint16_t* destination = target.row(y) + columns.from;
        for (const int x : shown) {
            if (source[x] != key) *destination = source[x];
            ++destination;
        }
    }
}

// Shows a part of the shadow screen in its place on the display.
void copyToDisplay(const Rect& part, int lockMode, bool keyed) {
    Rect area;
    if (part.empty() || rectIntersect(part, wholeShadow, area) != 0) return;
    const BufferAccess target(lockMode);
    if (!target) {
        debugPrint("Unable to lock %d.\n", lockMode);
        return;
    }
    if (keyed) return copyKeyed(target, area);
    // The pixels before the part hold a share of it. Beside a 3D picture they are not ours.
    Rect around;
    rectIntersect({area.x1 - 1, area.y1 - 1, area.x2 + 1, area.y2 + 1}, wholeShadow, around);
    const Rect& view = blits->view;
    const bool alone = view.empty() ? !d3d_GetDirtyRectMode() : !around.meets(view);
    if (alone)
        copySmoothly(target, {around.x1, around.y1, area.x2, area.y2}, wholeShadow);
    else
        copySmoothly(target, area, area);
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
