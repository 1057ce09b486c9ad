#include "engine3d/viewspace.h"

#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/renderer.h"
#include "engine3d/viewstate.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

ProgramState<FrameView> frameView;

constexpr float depthScale = 32767.0f * 128;

int32_t toFixed(double value) {
    // Points near the eye leave the range of 16.16: they keep to its end.
    constexpr double lowest = std::numeric_limits<int32_t>::min();
    constexpr double highest = std::numeric_limits<int32_t>::max();
    return static_cast<int32_t>(std::clamp(std::nearbyint(value), lowest, highest));
}

bool isBehindEye(const Vector& viewPoint) { return std::signbit(viewPoint.z) || viewPoint.z == 0; }

}  // namespace

FrameView& polyFrameView() { return *frameView; }

float depthValue(float viewZ) { return 32767.0f - depthScale / viewZ; }

ViewPixels::ViewPixels(const Camera& camera) : onScreen(d3d_IsActive() != 0) {
    const ScreenResolution screen = cameraGetResolution();
    width = onScreen ? screen.scaledX(camera.width) : camera.width;
    height = onScreen ? screen.scaledY(camera.height) : camera.height;
    left = onScreen ? screen.scaledX(camera.screenX) : camera.screenX;
    top = onScreen ? screen.scaledY(camera.screenY) : camera.screenY;
    scaleX = onScreen ? camera.scaleXScaled : camera.scaleX;
    scaleY = onScreen ? camera.scaleYScaled : camera.scaleY;
    centreX = static_cast<float>(onScreen ? camera.halfWidthScaled : camera.halfWidth);
    centreY = static_cast<float>(onScreen ? camera.halfHeightScaled : camera.halfHeight);
}

Vector ViewPixels::project(const Vector& viewPoint) const {
    return {viewPoint.x / viewPoint.z * scaleX + centreX,
            centreY - viewPoint.y / viewPoint.z * scaleY, depthValue(viewPoint.z)};
}

const Matrix& polyGetViewMatrix() { return frameView->rotation; }
void polyGetViewPosition(Vector& out) { out = frameView->position; }
void polyGetViewDirection(Vector& out) { out = frameView->rotation.row(2); }

void worldToView(const Vector& point, Vector& out) {
    out = frameView->rotation * (point - frameView->position);
}
void viewRotate(const Vector& direction, Vector& out) { out = frameView->rotation * direction; }
void viewToWorld(const Vector& point, Vector& out) {
    viewRotateInverse(point, out);
    out += frameView->position;
}
void viewRotateInverse(const Vector& direction, Vector& out) {
    matrixTransposeTransformVector(direction, frameView->rotation, out);
}

void screenToViewDirection(int32_t x, int32_t y, Vector& out) {
    const Camera* camera = cameraGetCurrent();
    if (!camera) return;
    const float px = static_cast<float>(x) / 65536, py = static_cast<float>(y) / 65536;
    out = {(px - static_cast<float>(camera->halfWidthScaled)) / camera->scaleXScaled,
           -(py - static_cast<float>(camera->halfHeightScaled)) / camera->scaleYScaled, 1};
}

void screenToViewRay(int32_t x, int32_t y, Vector& out) {
    screenToViewDirection(x, y, out);
    viewRotateInverse(out, out);
}

void viewProjectPoint(const Vector& viewPoint, ScreenPoint& out) {
    const Camera* camera = cameraGetCurrent();
    if (!camera || isBehindEye(viewPoint)) {
        out.depth = 0;
        return;
    }
    const double scale = 65536.0 / viewPoint.z;
    out.x = toFixed(viewPoint.x * scale * camera->scaleXScaled + camera->halfWidthScaled * 65536.0);
    out.y =
        toFixed(camera->halfHeightScaled * 65536.0 - viewPoint.y * scale * camera->scaleYScaled);
    out.depth = toFixed(2147483648.0 - depthScale * scale);
}

void viewProjectPointZ(const Vector& viewPoint, Vector& out) {
    const Camera* camera = cameraGetCurrent();
    if (!camera || isBehindEye(viewPoint)) {
        out.z = 0;
        return;
    }
    const float x = viewPoint.x / viewPoint.z, y = viewPoint.y / viewPoint.z;
    out = {x * camera->scaleXScaled + static_cast<float>(camera->halfWidthScaled),
           static_cast<float>(camera->halfHeightScaled) - y * camera->scaleYScaled,
           depthValue(viewPoint.z)};
}

void viewProjectToViewPixels(const Vector& viewPoint, Vector& out) {
    const Camera* camera = cameraGetCurrent();
    if (!camera) return;
    const float x = viewPoint.x / viewPoint.z, y = viewPoint.y / viewPoint.z;
    out = {x * camera->scaleX + static_cast<float>(camera->halfWidth),
           static_cast<float>(camera->halfHeight) - y * camera->scaleY, depthValue(viewPoint.z)};
}

void viewProjectValues(std::span<const float> values, std::span<int32_t> out, float z) {
    const Camera* camera = cameraGetCurrent();
    if (!camera) return;
    for (size_t i = 0; i < std::min(values.size(), out.size()); ++i) {
        const double value = values[i] / z;
        const double pixel = i % 2 ? camera->halfHeightScaled - value * camera->scaleYScaled
                                   : camera->halfWidthScaled + value * camera->scaleXScaled;
        out[i] = toFixed(std::trunc(pixel * 65536));
    }
}

void worldProjectPoint(const Vector& world, ScreenPoint& out) {
    Vector view;
    worldToView(world, view);
    viewProjectPoint(view, out);
}

void worldProjectPointZ(const Vector& world, Vector& out) {
    Vector view;
    worldToView(world, view);
    viewProjectPointZ(view, out);
}
