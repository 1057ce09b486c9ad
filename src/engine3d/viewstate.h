// What the drawing modules share: the view of the frame, and where its pixels lie.
//
// For engine3d itself; others ask viewspace.h and poly.h.
#pragma once

#include "math/vector.h"

#include <algorithm>
#include <cstdint>

struct Camera;

struct FrameView {
    Vector position;
    Matrix rotation;            // world directions into the view's
    float farLimit = 0;         // beyond it a point's clip code has clipFar
    bool ninetyDegrees = true;  // the sides are cut as in a view 90 degrees wide
};
FrameView& polyFrameView();

// 0 at distance 128, negative nearer, toward 32767 far away.
float depthValue(float viewZ);

// As the depth images of the cameras and the screen keep it: x 65536, and 0 to 65535.
inline uint32_t depthFixed(float depth) {
    return static_cast<uint32_t>(std::clamp(depth, 0.0f, 32767.99f) * 65536);
}
inline int depthOnScreen(float depth) {
    return static_cast<int>(std::clamp(depth, 0.0f, 32767.5f) * 2);
}

// The camera's pixels: those of the real screen in a 3D frame, else those of its 8-bit buffer.
struct ViewPixels {
    explicit ViewPixels(const Camera&);

    bool onScreen;
    int width, height;
    int left, top;  // of the view on the screen
    float scaleX, scaleY, centreX, centreY;

    // x and y within the view, and the depth value. The point has to lie before the eye.
    Vector project(const Vector& viewPoint) const;
};
