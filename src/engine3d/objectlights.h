// The lights that models carry, as their surface names describe them.
//
// Global ones join the lights of the scene and move with the object. Attached ones shine on their
// own model only and are computed once, when it is loaded; one goes out when the part that holds it
// is destroyed.
#pragma once

#include "engine3d/light.h"

#include <cstdint>
#include <vector>

// A lamp on a model. The owner is whoever asks: clones share their lights.
struct AttachedLight {
    int pointIndex = 0;     // where it sits
    int markerPolygon = 0;  // hidden with it
    Vector spotDirection;   // with LightFlag::spot
    uint8_t group = 0;      // association << 4 | group
    float red = 1, green = 1, blue = 1;
    int spotClass = 0;
    float baseIntensity = 0;
    float range = 0, rangeSquared = 0;
    Flags<LightFlag> flags;
    std::vector<Vector> contributions;  // by vertex slot
};

void objectBuildLights(Object3D* object);  // from its surface names
void objectPrelight(Object3D* object);
void lightAddToVertices(const AttachedLight& light, Object3D* object);
float lightAttachedContribution(const Object3D* owner, const Vector& point, const Vector& normal,
                                float scale, const AttachedLight& light, Vector& out);
