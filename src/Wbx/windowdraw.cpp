#include "Wbx/windowdraw.h"

#include "Wbx/draw.h"
#include "Wbx/font.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <cmath>

namespace {

// The part of an area inside the window's picture; false when there is none.
bool clipArea(const WinsysWindow& window, int x, int y, int width, int height, Rect& area) {
    if (!window.buffer || width < 1 || height < 1) return false;
    const auto last = [](int start, int count, int limit) {
        return static_cast<int>(std::min<int64_t>(int64_t{start} + count, limit)) - 1;
    };
    area = {std::max(x, 0), std::max(y, 0), last(x, width, window.width),
            last(y, height, window.height)};
    return !area.empty();
}

// The part of a line inside the window's picture; false when there is none.
bool clipLine(const Rect& area, int& x1, int& y1, int& x2, int& y2) {
    const double dx = double(x2) - x1, dy = double(y2) - y1;
    double from = 0, to = 1;
    const auto cut = [&](double direction, double distance) {
        if (direction == 0) return distance >= 0;
        const double at = distance / direction;
        if (direction < 0)
            from = std::max(from, at);
        else
            to = std::min(to, at);
        return from <= to;
    };
    if (!cut(-dx, double(x1) - area.x1) || !cut(dx, double(area.x2) - x1) ||
        !cut(-dy, double(y1) - area.y1) || !cut(dy, double(area.y2) - y1))
        return false;
    const double startX = x1, startY = y1;
    const auto at = [](double start, double delta, double share, int low, int high) {
        return std::clamp(static_cast<int>(std::lround(start + delta * share)), low, high);
    };
    if (to < 1) {
        x2 = at(startX, dx, to, area.x1, area.x2);
        y2 = at(startY, dy, to, area.y1, area.y2);
    }
    if (from > 0) {
        x1 = at(startX, dx, from, area.x1, area.x2);
        y1 = at(startY, dy, from, area.y1, area.y2);
    }
    return true;
}

void lineInWindow(WinsysWindow& window, int x1, int y1, int x2, int y2, int color) {
    if (window.buffer && clipLine(rectOf(0, 0, window.width, window.height), x1, y1, x2, y2))
        drawLine(window.buffer.get(), window.width, x1, y1, x2, y2,
                 static_cast<uint8_t>(winsysColorIndex(color)));
}

}  // namespace

void winsysWindowFillRect(int id, int x, int y, int width, int height, int color) {
    WinsysWindow* window = winsysWindowFind(id);
    Rect area;
    if (!window || !clipArea(*window, x, y, width, height, area)) return;
    uint8_t* first =
        window->buffer.get() + static_cast<ptrdiff_t>(area.y1) * window->width + area.x1;
    const int index = winsysColorIndex(color);
    if ((index & 0xFFFF) == colorFill)
        drawTextureFill(first, area.width(), area.height(), window->width, *winsysFillTexture(),
                        area.x1 + window->textureX, area.y1 + window->textureY);
    else
        drawFill(first, area.width(), area.height(), window->width, static_cast<uint8_t>(index));
}

void winsysWindowPrint(int id, std::string_view text, int width, int x, int y, int flags) {
    WinsysWindow* window = winsysWindowFind(id);
    if (!window || !window->buffer) return;
    const FontFunctions& font = fontCurrent();
    const bool clip = (flags & textClip) != 0;
    if (width == 0)
        width = (flags & textMonospaced) ? font.monoWidth(text) : font.stringWidth(text);
    const int height = font.lineHeight();
    if (y < 0 || y > window->height - height || (x < 0 && !clip)) return;
    if (const int64_t room = int64_t{window->width} - x; width > room) {
        if (!clip) return;
        width = static_cast<int>(room);
    }
    if (width < 1) return;
    if (!(flags & textNoBackground))
        winsysWindowFillRect(id, x, y, width, height, window->fillColor);
    font.print({window->buffer.get(), window->width, window->height, window->width, x, y}, text,
               width, winsysColorIndex(flags));
    if (flags & textRefresh) winsysWindowDrawRect(id, {x, y, x + width, y + height});
}

void winsysWindowPrintList(int id, std::span<const std::string> texts, int width, int x, int y,
                           int flags) {
    const int height = fontCurrent().lineHeight();
    for (const std::string& text : texts) {
        if (text.empty() && width != 0) {
            const int middle = y + height / 2;
            winsysWindowDrawLine(id, x, middle, x + width - 1, middle, colorDark);
            winsysWindowDrawLine(id, x, middle + 1, x + width - 1, middle + 1, colorLight);
        } else {
            winsysWindowPrint(id, text, width, x, y, flags);
        }
        y += height;
    }
}

void winsysWindowDrawLine(int id, int x1, int y1, int x2, int y2, int color) {
    if (WinsysWindow* window = winsysWindowFind(id)) lineInWindow(*window, x1, y1, x2, y2, color);
}

void winsysWindowDrawRectangle(int id, int x1, int y1, int x2, int y2, int color) {
    winsysWindowDrawBevel(id, x1, y1, x2, y2, color, color);
}

void winsysWindowDrawBevel(int id, int x1, int y1, int x2, int y2, int light, int dark) {
    WinsysWindow* window = winsysWindowFind(id);
    if (!window) return;
    lineInWindow(*window, x1, y1, x2, y1, light);
    lineInWindow(*window, x1, y2, x2, y2, dark);
    lineInWindow(*window, x1, y1, x1, y2, light);
    lineInWindow(*window, x2, y1, x2, y2, dark);
}

void winsysWindowBrighten(int id, int x, int y, int width, int height) {
    WinsysWindow* window = winsysWindowFind(id);
    Rect area;
    if (!window || !clipArea(*window, x, y, width, height, area)) return;
    drawBrighten(window->buffer.get() + static_cast<ptrdiff_t>(area.y1) * window->width + area.x1,
                 area.width(), area.height(), window->width);
}

void winsysWindowDrawBorder(int id) {
    const WinsysWindow* window = winsysWindowFind(id);
    if (!window) return;
    constexpr int edge = 5;
    const int right = window->width - 1, bottom = window->height - 1;
    winsysWindowBrighten(id, 0, 0, window->width, edge);
    winsysWindowBrighten(id, 0, window->height - edge, window->width, edge);
    winsysWindowBrighten(id, 0, edge, edge, window->height - 2 * edge);
    winsysWindowBrighten(id, window->width - edge, edge, edge, window->height - 2 * edge);
    winsysWindowDrawRectangle(id, 0, 0, right, bottom, winsysBlackIndex());
    winsysWindowDrawBevel(id, 1, 1, right - 1, bottom - 1, colorLight, colorDark);
    winsysWindowDrawBevel(id, edge, edge, right - edge, bottom - edge, colorDark, colorLight);
}
