// Rectangles with inclusive corners, and the lists of them with which the windows and the screen
// find out what is left to draw.
//
// A list never holds overlapping rectangles as long as it is only cut: rectListSubtract takes an
// area out of it, rectDifference makes one from what a rectangle has beyond another.
#pragma once

#include <algorithm>
#include <vector>

struct Rect {
    int x1 = 0, y1 = 0, x2 = -1, y2 = -1;

    int width() const { return x2 - x1 + 1; }
    int height() const { return y2 - y1 + 1; }
    bool empty() const { return x2 < x1 || y2 < y1; }
    bool contains(int x, int y) const { return x >= x1 && x <= x2 && y >= y1 && y <= y2; }
    bool meets(const Rect& other) const {
        return x1 <= other.x2 && y1 <= other.y2 && x2 >= other.x1 && y2 >= other.y1;
    }
    bool operator==(const Rect&) const = default;
};

inline Rect rectOf(int x, int y, int width, int height) {
    return {x, y, x + width - 1, y + height - 1};
}

using RectList = std::vector<Rect>;

void rectListSubtract(RectList& list, const Rect& area);
RectList rectDifference(const Rect& a, const Rect& b);

// 0 and the common part, or -1 and a itself when they do not meet.
int rectIntersect(const Rect& a, const Rect& b, Rect& out);
void rectUnion(const Rect& a, const Rect& b, Rect& out);
