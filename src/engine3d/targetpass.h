// The second drawing of an object, into the HUD's target view. For engine3d itself.
#pragma once

#include <cstdint>

struct Object3D;

struct TargetPass {
    bool active = false;
    float depthBias = 0;  // taken off every depth value: brings the nearest point to 0
};
const TargetPass& polyTargetPass();

// Draws the object into the target view when there is one.
void polyDrawTargetView(Object3D* object, uint32_t flags);
