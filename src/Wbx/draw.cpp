#include "Wbx/draw.h"

#include "Wbx/color.h"
#include "Wbx/video.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

constexpr int brightenLevel = 147;  // 128 leaves a colour as it is

uint8_t* at(uint8_t* buffer, int pitch, int x, int y) {
    return buffer + static_cast<ptrdiff_t>(y) * pitch + x;
}

// Calls put(column from, column to, source column) for each source column that covers any of the
// destination. The last one ends at the edge, whatever the step leaves over.
template <class Put>
void eachSpan(int source, int destination, Put put) {
    if (source <= 0 || destination <= 0) return;
    const int64_t step = (int64_t{destination} << 16) / source;
    for (int i = 0; i < source; ++i) {
        const int from = static_cast<int>((i * step) >> 16);
        const int to = i + 1 == source ? destination : static_cast<int>(((i + 1) * step) >> 16);
        if (from < to) put(from, to, i);
    }
}

template <class Set>
void scaled(const uint8_t* source, int sourceWidth, int sourceHeight, int sourcePitch,
            uint8_t* destination, int width, int height, int pitch, Set set) {
    eachSpan(sourceHeight, height, [&](int top, int bottom, int sourceY) {
        const uint8_t* from = source + static_cast<ptrdiff_t>(sourceY) * sourcePitch;
        eachSpan(sourceWidth, width, [&](int left, int right, int sourceX) {
            for (int y = top; y < bottom; ++y)
                set(at(destination, pitch, left, y), right - left, from[sourceX]);
        });
    });
}

// Walks along one row or column and outlines what is not 0 there.
void outlineRun(uint8_t* first, int count, ptrdiff_t step, uint8_t color) {
    bool inside = false;
    for (int i = 0; i < count; ++i) {
        uint8_t& pixel = first[i * step];
        if (!inside && pixel != 0) {
            if (i > 0) first[(i - 1) * step] = color;
            inside = true;
        } else if (inside && pixel == 0) {
            pixel = color;
            inside = false;
        }
    }
}

}  // namespace

void drawLine(uint8_t* buffer, int pitch, int x1, int y1, int x2, int y2, uint8_t color) {
    if (x1 == x2) {
        for (int y = std::min(y1, y2); y <= std::max(y1, y2); ++y)
            *at(buffer, pitch, x1, y) = color;
        return;
    }
    if (x1 > x2) std::swap(x1, x2), std::swap(y1, y2);
    if (y1 == y2) {
        std::memset(at(buffer, pitch, x1, y1), color, static_cast<size_t>(x2 - x1 + 1));
        return;
    }
    const int dx = x2 - x1, dy = std::abs(y2 - y1);
    const ptrdiff_t down = y2 > y1 ? pitch : -pitch;
    const bool steep = dy >= dx;
    const int major = steep ? dy : dx, minor = steep ? dx : dy;
    const ptrdiff_t along = steep ? down : 1, across = steep ? 1 : down;

    // Four runs at once: from both ends inward and from the middle outward, until they meet.
    uint8_t* const start = at(buffer, pitch, x1, y1);
    uint8_t* const middle = start + dx / 2 + down * (dy / 2);
    uint8_t* const end = start + dx + down * dy;
    const int half = major / 2;
    int decision = minor - half;
    ptrdiff_t offset = 0;
    for (int i = 0; half + i <= major - i; ++i) {
        if (i < half - i) start[offset] = color;
        if (i <= half - i) middle[-offset] = color;
        middle[offset] = color;
        if (major - i > half + i) end[-offset] = color;
        offset += along;
        if (decision >= 0) {
            offset += across;
            decision -= major;
        }
        decision += minor;
    }
}

void drawRectangle(uint8_t* buffer, int pitch, int x1, int y1, int x2, int y2, uint8_t color) {
    drawBevel(buffer, pitch, x1, y1, x2, y2, color, color);
}

void drawBevel(uint8_t* buffer, int pitch, int x1, int y1, int x2, int y2, uint8_t light,
               uint8_t dark) {
    drawLine(buffer, pitch, x1, y1, x2, y1, light);
    drawLine(buffer, pitch, x1, y2, x2, y2, dark);
    drawLine(buffer, pitch, x1, y1, x1, y2, light);
    drawLine(buffer, pitch, x2, y1, x2, y2, dark);
}

void drawCircle(uint8_t* buffer, int pitch, int x, int y, int radius, uint8_t color) {
    int i = 0, j = radius;
    int decision = 2 - 2 * radius;
    while (j >= 0) {
        *at(buffer, pitch, x - i, y + j) = color;
        *at(buffer, pitch, x - i, y - j) = color;
        *at(buffer, pitch, x + i, y + j) = color;
        *at(buffer, pitch, x + i, y - j) = color;
        if (decision < 0 && 2 * decision + 2 * j - 1 <= 0) {
            ++i;
            decision += 2 * i + 1;
        } else if (decision > 0 && 2 * decision - 2 * i - 1 > 0) {
            --j;
            decision += 1 - 2 * j;
        } else {
            ++i, --j;
            decision += 2 * (i - j) + 2;
        }
    }
}

void drawFill(uint8_t* destination, int width, int height, int pitch, uint8_t color) {
    if (width <= 0) return;
    for (; height > 0; --height, destination += pitch)
        std::memset(destination, color, static_cast<size_t>(width));
}

void drawTextureFill(uint8_t* destination, int width, int height, int pitch,
                     const FillTexture& texture, int originX, int originY) {
    if (texture.width <= 0 || texture.height <= 0) return;
    for (int y = 0; y < height; ++y, destination += pitch) {
        const uint8_t* row = texture.pixels.data() +
                             static_cast<ptrdiff_t>((originY + y) % texture.height) * texture.width;
        int from = originX % texture.width;
        for (int x = 0; x < width;) {
            const int count = std::min(texture.width - from, width - x);
            std::memcpy(destination + x, row + from, static_cast<size_t>(count));
            x += count;
            from = 0;
        }
    }
}

void drawScaled(const uint8_t* source, int sourceWidth, int sourceHeight, int sourcePitch,
                uint8_t* destination, int width, int height, int pitch) {
    scaled(source, sourceWidth, sourceHeight, sourcePitch, destination, width, height, pitch,
           [](uint8_t* to, int count, uint8_t pixel) {
               std::memset(to, pixel, static_cast<size_t>(count));
           });
}

void drawScaledTransparent(const uint8_t* source, int sourceWidth, int sourceHeight,
                           int sourcePitch, uint8_t* destination, int width, int height,
                           int pitch) {
    scaled(source, sourceWidth, sourceHeight, sourcePitch, destination, width, height, pitch,
           [](uint8_t* to, int count, uint8_t pixel) {
               if (pixel != 0) std::memset(to, pixel, static_cast<size_t>(count));
           });
}

void drawCopy(const uint8_t* source, int width, int height, int sourcePitch, uint8_t* destination,
              int pitch) {
    copyRect(destination, pitch, source, sourcePitch, width, height);
}

void drawCopyTransparent(const uint8_t* source, int width, int height, int sourcePitch,
                         uint8_t* destination, int pitch) {
    copyRectTransparent(destination, pitch, source, sourcePitch, width, height);
}

void drawCopyMasked(const uint8_t* source, int width, int height, int sourcePitch,
                    const uint8_t* mask, int maskPitch, uint8_t* destination, int pitch) {
    for (; height > 0; --height, source += sourcePitch, mask += maskPitch, destination += pitch)
        for (int x = 0; x < width; ++x)
            if (mask[x] != 0) destination[x] = source[x];
}

void drawCopyMaskedTransparent(const uint8_t* source, int width, int height, int sourcePitch,
                               const uint8_t* mask, int maskPitch, uint8_t* destination,
                               int pitch) {
    for (; height > 0; --height, source += sourcePitch, mask += maskPitch, destination += pitch)
        for (int x = 0; x < width; ++x)
            if (mask[x] != 0 && source[x] != 0) destination[x] = source[x];
}

void drawCopyMirrored(const uint8_t* source, int width, int height, int sourcePitch,
                      uint8_t* destination, int pitch) {
    for (; height > 0; --height, source += sourcePitch, destination += pitch)
        for (int x = 0; x < width; ++x)
            if (const uint8_t pixel = source[width - 1 - x]) destination[x] = pixel;
}

void drawBrighten(uint8_t* buffer, int width, int height, int pitch) {
    const auto& intensity = colorTables().intensity;
    for (; height > 0; --height, buffer += pitch)
        for (int x = 0; x < width; ++x) buffer[x] = intensity[buffer[x] * 256u + brightenLevel];
}

void drawSwapColors(uint8_t* buffer, int width, int height, int pitch, uint8_t a, uint8_t b) {
    for (; height > 0; --height, buffer += pitch) {
        for (int x = 0; x < width; ++x) {
            if (buffer[x] == a)
                buffer[x] = b;
            else if (buffer[x] == b)
                buffer[x] = a;
        }
    }
}

void drawOutline(uint8_t* image, int width, int height, int pitch, uint8_t color) {
    for (int y = 1; y < height - 1; ++y) outlineRun(at(image, pitch, 0, y), width, 1, color);
    for (int x = 0; x < width; ++x) outlineRun(image + x, height, pitch, color);
}

void copyRect(uint8_t* destination, int pitch, const uint8_t* source, int sourcePitch, int width,
              int height) {
    if (width <= 0) return;
    for (; height > 0; --height, source += sourcePitch, destination += pitch)
        std::memmove(destination, source, static_cast<size_t>(width));
}

void copyRectTransparent(uint8_t* destination, int pitch, const uint8_t* source, int sourcePitch,
                         int width, int height) {
    const int wide = videoUseMmx ? width & ~7 : 0;
    for (; height > 0; --height, source += sourcePitch, destination += pitch) {
        for (int x = 0; x < wide; x += 8) {
            uint64_t from, to;
            std::memcpy(&from, source + x, 8);
            if (from == 0) continue;
            // Every byte of the source that is not 0 becomes 0xFF in the mask.
            constexpr uint64_t low = 0x7F7F7F7F7F7F7F7F;
            const uint64_t mask = ((((from & low) + low) | from) >> 7 & 0x0101010101010101) * 0xFF;
            std::memcpy(&to, destination + x, 8);
            to = (to & ~mask) | from;
            std::memcpy(destination + x, &to, 8);
        }
        for (int x = wide; x < width; ++x)
            if (source[x] != 0) destination[x] = source[x];
    }
}

int cpuHasMmx() { return __builtin_cpu_supports("mmx") ? 1 : 0; }
