#include "game/station/space/chart.h"

#include "engine3d/polyline.h"
#include "engine3d/sprite.h"
#include "engine3d/viewspace.h"
#include "game/screen/racecolors.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

#include <utility>

namespace {

constexpr int innerLineRole = 5, outerLineRole = 6, dropLineRole = 8, captionRole = 9;
constexpr int captionFont = 8;
constexpr float beforeLines = 64;  // in depth values

bool isOpaqueAt(const ChartItem& item, ViewPixel pixel) {
    if (!item.picture || item.picture->pixels.empty()) return true;
    const ObjectImage& picture = *item.picture;
    const int x = (pixel.x - item.whole.x1) * picture.width / item.whole.width();
    const int y = (pixel.y - item.whole.y1) * picture.height / item.whole.height();
    return picture.pixels[static_cast<size_t>(y * picture.width + x)] != 0;
}

// Beside the span, on the side of the view's nearer edge, but in the view.
int besideSpan(int from, int to, int length, int room) {
    return std::max(std::min(from < room / 2 ? from - length : to + 1, room - length), 0);
}

}  // namespace

void Chart::drawFace(int axis, float offset, bool withInnerLines) const {
    const int inner = stationPlayerColorIndex(innerLineRole);
    const int outer = stationPlayerColorIndex(outerLineRole);
    for (const int turn : {1, 2}) {
        const int along = (axis + turn) % 3, across = (axis + 3 - turn) % 3;
        for (int n = 0; n <= chartCells; ++n) {
            const bool isEdge = n == 0 || n == chartCells;
            if (!isEdge && !withInnerLines) continue;
            Vector from;
            from[axis] = offset;
            from[across] = -size_ + static_cast<float>(n) * 2 * size_ / chartCells;
            from[along] = -size_;
            Vector to = from;
            to[along] = size_;
            polyDrawLine3D(from, to, isEdge ? outer : inner);
        }
    }
}

void Chart::drawGrid() const {
    Vector eye;
    polyGetViewPosition(eye);
    for (int axis = 0; const MapFlag pair : {MapFlag::gridX, MapFlag::gridY, MapFlag::gridZ}) {
        if (flags_.hasAll({pair, MapFlag::flat})) {
            drawFace(axis, 0, true);
        } else if (flags_.has(pair)) {
            drawFace(axis, -size_, eye[axis] >= -size_);
            drawFace(axis, size_, eye[axis] <= size_);
        }
        ++axis;
    }
}

void Chart::drawBox(const Vector& centre, float edge, int color) const {
    const auto corner = [&](int bits) {
        Vector point = centre;
        for (int axis = 0; axis < 3; ++axis) point[axis] += bits >> axis & 1 ? edge / 2 : -edge / 2;
        return point;
    };
    for (int bits = 0; bits < 8; ++bits)
        for (const int axis : {1, 2, 4})
            if (!(bits & axis)) polyDrawLine3D(corner(bits), corner(bits | axis), color);
}

void Chart::drawCross(const Vector& centre, int color) const {
    for (int axis = 0; axis < 3; ++axis) {
        Vector arm;
        arm[axis] = size_ * zoom_ / chartCells;
        polyDrawLine3D(centre - arm, centre + arm, color);
    }
}

void Chart::drawDropLine(const Vector& from) const {
    if (!flags_.has(MapFlag::dropLines)) return;
    const float floor = flags_.has(MapFlag::flat) ? 0 : -size_;
    polyDrawLine3D(from, {from.x, floor, from.z}, stationPlayerColorIndex(dropLineRole));
}

ChartItem* Chart::drawIcon(SpriteInstance& icon, const Vector& position, bool byPixels) {
    // At once and not queued: a shot's sprite is needed in its own place again.
    const Vector home = std::exchange(icon.position, position);
    spriteSetDirect();
    const bool seen =
        spriteDrawScaled(icon, beforeLines, size_ * zoom_ / cameraGetCurrent()->scaleX);
    spriteSetQueued();
    icon.position = home;
    if (!seen) return nullptr;

    const SpriteDrawRecord& drawn = spriteGetLastDrawRecord();
    Vector viewPoint;
    spriteGetLastViewPosition(viewPoint);
    ChartItem item{rectOf(drawn.x, drawn.y, drawn.width, drawn.height), viewPoint.z};
    item.whole = rectOf(drawn.fullX, drawn.fullY, drawn.fullWidth, drawn.fullHeight);
    for (const SpriteFrame& frame : icon.frames)
        if (byPixels && frame.image.get() == drawn.image) item.picture = frame.image;
    return &items_.emplace_back(std::move(item));
}

ChartItem* Chart::addPoint(const Vector& position) {
    const Camera& camera = *cameraGetCurrent();
    Vector seen;
    worldToView(position, seen);
    if (seen.z < camera.nearDist || std::abs(seen.x) > seen.z * camera.tanHalfX ||
        std::abs(seen.y) > seen.z * camera.tanHalfY)
        return nullptr;
    const int x = camera.halfWidth + static_cast<int>(std::lround(seen.x / seen.z * camera.scaleX));
    const int y =
        camera.halfHeight - static_cast<int>(std::lround(seen.y / seen.z * camera.scaleY));
    items_.push_back({{x - chartReach, y - chartReach, x + chartReach, y + chartReach}, seen.z});
    return &items_.back();
}

void Chart::setCaption(const ChartItem& item, std::string text) {
    captioned_ = item.area;
    caption_ = std::move(text);
}

void Chart::drawCaption() const {
    if (caption_.empty()) return;
    const Camera& camera = *cameraGetCurrent();
    const SelectedFont selected(captionFont);
    const FontFunctions& font = fontCurrent();
    const int x =
        besideSpan(captioned_.x1, captioned_.x2, font.stringWidth(caption_), camera.width);
    const int y = besideSpan(captioned_.y1, captioned_.y2, font.lineHeight(), camera.height);
    font.print({camera.buffer, camera.width, camera.height, camera.pitch, x, y}, caption_,
               camera.width - x, stationPlayerColorIndex(captionRole) | textNoBackground);
}

const ChartItem* Chart::itemAt(ViewPixel pixel) const {
    const ChartItem* nearest = nullptr;
    for (const ChartItem& item : items_)
        if (item.area.contains(pixel.x, pixel.y) && isOpaqueAt(item, pixel) &&
            (!nearest || item.depth < nearest->depth))
            nearest = &item;
    return nearest;
}
