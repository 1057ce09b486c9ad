#include "game/bridge/highlightset.h"

#include <algorithm>

namespace {

Object3D* counterpart(const Object3D* part, const Object3D* source, Object3D* copy) {
    for (; source && copy; source = source->nextSibling, copy = copy->nextSibling) {
        if (source == part) return copy;
        if (Object3D* const found = counterpart(part, source->firstChild, copy->firstChild))
            return found;
    }
    return nullptr;
}

}  // namespace

void viewerRemapSets(HighlightSets sets, const Object3D* source, Object3D* copy) {
    for (HighlightSet* const set : sets) {
        if (!set) continue;
        for (HighlightSet::Entry& entry : set->entries)
            entry.copy = counterpart(entry.source.get(), source, copy);
    }
}

void highlightPaint(const HighlightSet& set, int color) {
    for (const HighlightSet::Entry& entry : set.entries) {
        if (!entry.copy) continue;
        for (const int polygon : entry.polygons)
            if (polygon >= 0 && polygon < entry.copy->polygons.size())
                entry.copy->polygons[polygon].colour = static_cast<uint8_t>(color);
    }
}

bool highlightHolds(const HighlightSet& set, const Object3D* copy, int polygon) {
    return std::ranges::any_of(set.entries, [&](const HighlightSet::Entry& entry) {
        return entry.copy == copy && std::ranges::count(entry.polygons, polygon) > 0;
    });
}
