// One frame of the galaxy map while it is drawn: the cube with its grid, icons, captions, and what
// a click can meet. It draws through the current camera, into that camera's 8-bit picture.
#pragma once

#include "game/bridge/windowview.h"
#include "game/station/space/map.h"

struct ObjectImage;

constexpr int chartCells = 16;  // along an edge of the cube
constexpr int chartReach = 3;   // pixels around a star in which a click meets it

struct ChartItem {
    Rect area;  // in the view
    float depth = 0;
    int index = -1;  // of a body, a star or a sector
    MapTarget target = {};
    // With a picture, only its opaque pixels can be met. It fills the whole, of which the view may
    // cut something off.
    std::shared_ptr<const ObjectImage> picture = {};
    Rect whole = {};
};

class Chart {
public:
    // The cube reaches from -size to size. The zoom is the camera's distance over its usual one.
    Chart(MapFlags flags, float size, float zoom) : flags_(flags), size_(size), zoom_(zoom) {}

    MapFlags flags() const { return flags_; }
    float size() const { return size_; }

    void drawGrid() const;
    void drawBox(const Vector& centre, float edge, int color) const;
    void drawCross(const Vector& centre, int color) const;
    void drawDropLine(const Vector& from) const;  // when the flags ask for them

    // Both give the item that a click can meet from now on, or null when nothing of it is seen.
    ChartItem* drawIcon(SpriteInstance& icon, const Vector& position, bool byPixels = false);
    ChartItem* addPoint(const Vector& position);

    void setCaption(const ChartItem& item, std::string text);
    void drawCaption() const;

    const ChartItem* itemAt(ViewPixel pixel) const;  // the nearest

private:
    void drawFace(int axis, float offset, bool withInnerLines) const;

    MapFlags flags_;
    float size_, zoom_;
    std::vector<ChartItem> items_;
    std::string caption_;
    Rect captioned_;
};
