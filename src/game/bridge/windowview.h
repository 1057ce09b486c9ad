// A camera over a rectangle of a named window, for the 3D views that stations have of their own.
#pragma once

#include "engine3d/camera.h"
#include "Wbx/rects.h"

struct WinsysWindow;

struct Lens {
    float fov = 0, nearDistance = 0, farDistance = 0, hazeStart = 1, pointHaze = 0;
};

struct ViewPixel {
    int x = 0, y = 0;
    friend bool operator==(const ViewPixel&, const ViewPixel&) = default;
};

class WindowView {
public:
    // In the current named window, cut at its edges. False when nothing of it is left.
    bool open(const Rect& area, const Lens& lens);
    void close();

    // Null while it is closed. A view closes when its window is deleted or sized anew.
    Camera* camera();
    int windowId() const;
    const Rect& area() const { return area_; }  // in the window
    Rect screenArea() const;
    ViewPixel pointer() const;  // the mouse, from the view's upper left corner
    bool contains(ViewPixel pixel) const;
    void fill(int color);  // its part of the window's picture

private:
    Ref<WinsysWindow> window_;
    Rect area_;
    std::unique_ptr<Camera> camera_;
};

// For the time of a picture. The quick clip at 90 degrees relies on the edges of the screen. Around
// a smaller view lies the bridge or a station, which polygons must not reach.
class ClipToView {
public:
    ClipToView(int width, int height);
    ~ClipToView();
    ClipToView(const ClipToView&) = delete;

private:
    bool before_;
};

// Moves an eye around the origin, as far as the mouse takes it over so many pixels.
void eyeOrbit(Object3D* eye, int dx, int dy, float distance);
