#include "game/weapon/effects/tractorbeam.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/ship/record.h"
#include "game/weapon/effects/glowmodel.h"
#include "game/world/viewcamera.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace {

constexpr std::string_view defaultName = "trac";

struct Beams {
    ObjectTree tractorDefaultBeamObject;
    DecorRandom random;
};
MissionState<Beams> beams;

// A model without any length can't be stretched.
ObjectTree load(std::string_view name) {
    ObjectTree model = glowModelLoad(name);
    if (model && glowModelLargestZ(*model) > 0) return model;
    logMissing("model", "objects\\" + std::string(name) + ".lwo");
    return nullptr;
}

float tubeRadius(const Ship& ship) { return 50 * std::sqrt(std::max(ship.radius, 0.0f)); }

// Faint at both ends, 0.4 in the middle.
float opacityAt(float f) {
    return std::clamp(
        0.0625f * (f - 0.5f) * (f - 1) + 1.6f * f * (1 - f) + 0.025625f * f * (f - 0.5f), 0.0f,
        1.0f);
}

}  // namespace

Object3D* tractorLoadBeamObject(std::string_view name) {
    if (!textEqualNoCase(name, defaultName)) {
        if (ObjectTree model = load(name)) return model.release();
        debugPrint("Unable to find %s.\n", std::string(name).c_str());
    }
    ObjectTree& standard = beams->tractorDefaultBeamObject;
    if (!standard) standard = load(defaultName);
    if (standard) return objectCopyTree(standard.get());
    debugPrint("ERROR unable to make default tractor object.\n");
    return nullptr;
}

void tractorFreeDefaultBeamObject() { beams->tractorDefaultBeamObject.reset(); }

TractorBeamShape::TractorBeamShape(const Object3D& model, const Ship& holder, const Ship& held,
                                   float length)
    : object_(objectCopyTree(&model)),
      loaded_(model.points.begin(), model.points.end()),
      loadedLength_(glowModelLargestZ(model)),
      startRadius_(tubeRadius(holder)),
      growth_(tubeRadius(held) - startRadius_) {
    for (Vector& point : loaded_) point.z /= loadedLength_;
    for (const TexCoord& at : model.texCoords) largestV_ = std::max(largestV_, at.v);
    objectPrepareVertexArrays(object_.get());
    std::ranges::fill(object_->vertexColours, Vector{1, 1, 1});
    object_->pointWeights.resize(loaded_.size());
    for (float& weight : object_->pointWeights) weight = beams->random.below(1);
    shape(length);
    place(holder, held);
    glowModelSetRadius(*object_, 2 * length);
}

void TractorBeamShape::shape(float length) {
    std::ranges::transform(loaded_, object_->points.begin(), [&](const Vector& point) {
        const float radius = startRadius_ + point.z * growth_;
        return Vector{radius * point.x, radius * point.y, length * point.z};
    });
}

void TractorBeamShape::place(const Ship& holder, const Ship& held) {
    object_->position = tractorBeamOrigin(holder);
    object_->orientation = holder.object->orientation;
    objectPointAxes(object_.get(), held.object->position, 2, 1, 0, -1);
}

float TractorBeamShape::stretch(const Ship& holder, const Ship& held) {
    place(holder, held);
    const float length = vectorDistance(object_->position, held.object->position);
    glowModelSetRadius(*object_, length);
    shape(length);
    std::ranges::transform(loaded_, object_->pointWeights.begin(),
                           [](const Vector& point) { return opacityAt(point.z); });
    if (object_->texCoords.empty()) return length;
    // The texture repeats along the beam instead of being stretched with it.
    const float repeats = length / loadedLength_;
    for (const Polygon& polygon : object_->polygons) {
        if (!polygon.has(PolygonFlag::axisZ)) continue;
        for (int k = 0; k < polygon.vertexCount; ++k) {
            const float along = loaded_[static_cast<size_t>(object_->pointIndex(polygon, k))].z;
            object_->texCoords[polygon.firstSlot + k].v = along * repeats * largestV_;
        }
    }
    return length;
}

Vector tractorBeamOrigin(const Ship& holder) {
    const Object3D* object = holder.object;
    // Seen from the bridge it comes from right below the eye.
    const Vector offset = cameraIsAttachedTo(object) ? Vector{0, -2, 0} : holder.tractorStart;
    return object->position + object->orientation * offset;
}
