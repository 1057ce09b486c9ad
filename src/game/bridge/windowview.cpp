#include "game/bridge/windowview.h"

#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "game/screen/namedwindows.h"
#include "math/rotation.h"
#include "Wbx/mouse.h"

bool WindowView::open(const Rect& area, const Lens& lens) {
    close();
    WinsysWindow* const window = winsysWindowFind(nwinGetWbxId());
    uint8_t* const buffer = nwinGetBuffer();
    if (!window || !buffer || area.empty() ||
        rectIntersect(area, rectOf(0, 0, window->width, window->height), area_) != 0)
        return false;
    window_ = window;

    const Rect onScreen = screenArea();
    const auto present = [this](int, int, int, int, int) {
        winsysWindowDrawRect(windowId(), area_);
        return 1;
    };
    const float aspect = 640.0f / static_cast<float>(nwinScreenWidth()) *
                         static_cast<float>(nwinScreenHeight()) / 480.0f;
    camera_ = cameraCreate({buffer + area_.y1 * window->width + area_.x1, onScreen.x1, onScreen.y1,
                            area_.width(), area_.height(), window->width, present},
                           lens.fov, aspect, lens.nearDistance, lens.farDistance, lens.hazeStart,
                           lens.pointHaze);
    return true;
}

void WindowView::close() {
    cameraFree(camera_);
    window_.reset();
    area_ = {};
}

Camera* WindowView::camera() {
    if (!window_) close();
    return camera_.get();
}

int WindowView::windowId() const { return window_ ? window_->id : -1; }

Rect WindowView::screenArea() const {
    if (!window_) return {};
    return rectOf(window_->rect.x1 + area_.x1, window_->rect.y1 + area_.y1, area_.width(),
                  area_.height());
}

ViewPixel WindowView::pointer() const {
    int x = 0, y = 0;
    mouseGetPosition(x, y);
    const Rect onScreen = screenArea();
    return {x - onScreen.x1, y - onScreen.y1};
}

bool WindowView::contains(ViewPixel pixel) const {
    return rectOf(0, 0, area_.width(), area_.height()).contains(pixel.x, pixel.y);
}

void WindowView::fill(int color) {
    if (const Camera* const view = camera())
        drawFill(view->buffer, view->width, view->height, view->pitch, static_cast<uint8_t>(color));
}

ClipToView::ClipToView(int width, int height) : before_(polyNinetyDegreeClip()) {
    if (width < nwinScreenWidth() || height < nwinScreenHeight()) polySetNinetyDegreeClip(false);
}

ClipToView::~ClipToView() { polySetNinetyDegreeClip(before_); }

void eyeOrbit(Object3D* eye, int dx, int dy, float distance) {
    Vector axis{2.0f * static_cast<float>(dy) / static_cast<float>(nwinScreenHeight()),
                2.0f * static_cast<float>(dx) / static_cast<float>(nwinScreenWidth()), 0};
    const float angle = vectorNormalize(axis);
    if (angle == 0) return;
    Matrix turn;
    matrixFromAxisAngle(turn, axis, angle);
    matrixMultiply(turn, eye->orientation, eye->orientation);
    matrixOrthonormalize(eye->orientation);  // it may go on turning for hours
    objectSetPositionVector(eye, eye->orientation * Vector{0, 0, -distance});
}
