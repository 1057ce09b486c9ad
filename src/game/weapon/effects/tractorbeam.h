// The look of a tractor beam: a tube along its model's z axis, stretched from the holder to the
// held ship, widening toward the larger of them and fading at both ends.
#pragma once

#include "engine3d/object.h"
#include "game/names.h"

#include <string_view>
#include <vector>

// A model that the caller owns. "trac", and a name that can't be loaded, give a copy of the default
// one; null when that is missing too.
[[nodiscard]] Object3D* tractorLoadBeamObject(std::string_view name);
void tractorFreeDefaultBeamObject();

Vector tractorBeamOrigin(const Ship& holder);  // in the world

// One link's own copy of a model.
class TractorBeamShape {
public:
    TractorBeamShape(const Object3D& model, const Ship& holder, const Ship& held, float length);

    // Lays it between the two ships, and returns its length.
    float stretch(const Ship& holder, const Ship& held);
    Object3D* object() const { return object_.get(); }

private:
    void shape(float length);
    void place(const Ship& holder, const Ship& held);

    ObjectTree object_;
    std::vector<Vector> loaded_;  // the points, with z from 0 to 1
    float loadedLength_ = 1, largestV_ = -1;
    float startRadius_ = 0, growth_ = 0;
};
