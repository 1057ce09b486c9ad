#include "game/station/space/helmchart.h"

#include "game/core/clock.h"
#include "game/station/layout/helm.h"
#include "game/station/space/helm.h"
#include "game/station/space/map.h"
#include "game/station/space/minimaps.h"
#include "Wbx/draw.h"

#include <utility>

namespace {

using stationLayout::Box;
using stationLayout::helm::cellSize, stationLayout::helm::chart;

constexpr int zoomFrameRole = 3, frameRole = 20, markRole = 21;
constexpr double zoomSeconds = 0.5;

Image loadChart(const std::string& file) {
    Image picture = imageLoad(file);
    if (picture.width == chart.width && picture.height == chart.height && !picture.pixels.empty())
        return picture;
    picture = {};
    picture.width = chart.width;
    picture.height = chart.height;
    picture.pixels.resize(size_t(chart.width * chart.height));
    return picture;
}

// In the chart's own pixels.
Box squareOf(const Location::Triple& cell) {
    return {cellSize * cell[0] + 1, cellSize * cell[1] + 1, cellSize - 1, cellSize - 1};
}

// On the screen.
stationLayout::Spot middleOf(const Location::Triple& cell) {
    return {chart.x + cellSize * cell[0] + cellSize / 2,
            chart.y + cellSize * cell[1] + cellSize / 2};
}

void outline(uint8_t* pixels, int pitch, Box box, int color) {
    drawRectangle(pixels, pitch, box.x, box.y, box.right() - 1, box.bottom() - 1, uint8_t(color));
}

// Null when the window is too small to hold it.
uint8_t* chartInWindow() {
    if (nwinGetWidth() < chart.right() || nwinGetHeight() < chart.bottom()) return nullptr;
    return nwinGetBuffer() + chart.y * nwinGetWidth() + chart.x;
}

}  // namespace

HelmChart::HelmChart(const StationScreen& screen, const Location::Triple& here)
    : screen_(screen),
      here_(here),
      sector_(loadChart(screen.file(helmGetScreenMap() + ".gfx"))),
      system_(loadChart(screen.file("helms.gfx"))) {
    markSector();
}

void HelmChart::markSector() {
    uint8_t* const pixels = sector_.pixels.data();
    outline(pixels, chart.width, {0, 0, chart.width, chart.height}, screen_.color(frameRole));
    spaceDrawSectorSystems({pixels, chart.width, chart.height, chart.width});
    outline(pixels, chart.width, squareOf(here_), screen_.color(markRole));
}

void HelmChart::drawCourseMarker(const Location::Triple& destination, int color) const {
    if (!chartInWindow()) return;
    screen_.drawPicture(sector_, chart);
    outline(chartInWindow(), nwinGetWidth(), squareOf(destination), color);
    if (destination[0] != here_[0] || destination[1] != here_[1])
        screen_.drawLine(middleOf(here_), middleOf(destination), helmCourseColor);
    screen_.refresh(chart);
}

void HelmChart::startZoom(Zoom zoom) {
    zoom_ = zoom;
    zoomStart_ = clockGetRealTime();
    if (zoom == Zoom::out) screen_.drawPicture(system_, chart);
}

void HelmChart::animateZoom() {
    if (!isZooming() || !chartInWindow()) return;
    const double done = (clockGetRealTime() - zoomStart_) / zoomSeconds;
    if (done > 1) {
        screen_.drawPicture(std::exchange(zoom_, Zoom::none) == Zoom::in ? system_ : sector_,
                            chart);
        mapSeedTwinkle();
        return screen_.refresh(chart);
    }
    if (zoom_ == Zoom::out) screen_.drawPicture(sector_, chart);
    const double grown = zoom_ == Zoom::in ? done : 1 - done;
    const auto between = [grown](int small, int large) {
        return int(std::lerp(small, large, grown));
    };
    const Box cell = squareOf(here_);
    const int x = between(cell.x, 0), y = between(cell.y, 0);
    const Box frame{x, y, between(cell.right() - 1, chart.width) - x,
                    between(cell.bottom() - 1, chart.height) - y};
    outline(chartInWindow(), nwinGetWidth(), frame, screen_.color(zoomFrameRole));
    screen_.drawPicture(system_, frame.inset(1).moved(chart.x, chart.y));
    screen_.refresh(chart);
}
