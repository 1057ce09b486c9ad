// Groups of a model's polygons that the object viewer colors and selects as one, such as the damage
// areas of a ship's system.
#pragma once

#include "engine3d/object.h"

#include <span>

struct Scene;

struct HighlightSet : Referable {
    struct Entry {
        Ref<Object3D> source;  // a part of the ship's model
        std::vector<int> polygons;
        Ref<Object3D> copy = {};  // the same part in the viewer, while that shows it
    };
    intptr_t key = 0;  // the owner's
    std::vector<Entry> entries;
    Scene* scene = nullptr;  // the owner's: its first object is a camera that flies to the set
};

using HighlightSets = std::span<HighlightSet* const>;  // an element may be null

// Tells the entries where their parts are in a copy of the tree; a null copy takes that back.
void viewerRemapSets(HighlightSets sets, const Object3D* source, Object3D* copy);
void highlightPaint(const HighlightSet& set, int color);
bool highlightHolds(const HighlightSet& set, const Object3D* copy, int polygon);
