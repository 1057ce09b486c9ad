#include "Wbx/rects.h"

void rectListSubtract(RectList& list, const Rect& area) {
    RectList left;
    left.reserve(list.size() + 4);
    for (const Rect& r : list) {
        if (!r.meets(area)) {
            left.push_back(r);
            continue;
        }
        const int top = std::max(r.y1, area.y1), bottom = std::min(r.y2, area.y2);
        if (r.y1 < area.y1) left.push_back({r.x1, r.y1, r.x2, area.y1 - 1});
        if (area.y2 < r.y2) left.push_back({r.x1, area.y2 + 1, r.x2, r.y2});
        if (r.x1 < area.x1) left.push_back({r.x1, top, area.x1 - 1, bottom});
        if (area.x2 < r.x2) left.push_back({area.x2 + 1, top, r.x2, bottom});
    }
    list.swap(left);
}

RectList rectDifference(const Rect& a, const Rect& b) {
    Rect common;
    if (rectIntersect(a, b, common) != 0) return {a};
    RectList parts;
    for (const Rect& part :
         {Rect{a.x1, a.y1, a.x2, common.y1 - 1}, Rect{a.x1, common.y1, common.x1 - 1, common.y2},
          Rect{common.x2 + 1, common.y1, a.x2, common.y2}, Rect{a.x1, common.y2 + 1, a.x2, a.y2}}) {
        if (!part.empty()) parts.push_back(part);
    }
    return parts;
}

int rectIntersect(const Rect& a, const Rect& b, Rect& out) {
    if (!a.meets(b)) {
        out = a;
        return -1;
    }
    out = {std::max(a.x1, b.x1), std::max(a.y1, b.y1), std::min(a.x2, b.x2), std::min(a.y2, b.y2)};
    return 0;
}

void rectUnion(const Rect& a, const Rect& b, Rect& out) {
    out = {std::min(a.x1, b.x1), std::min(a.y1, b.y1), std::max(a.x2, b.x2), std::max(a.y2, b.y2)};
}
