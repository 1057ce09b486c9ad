// The flat pictures of the helm's chart: the sector with the course across it, and the zoom between
// that and the system. The system itself is the map's (map.h).
#pragma once

#include "game/station/frame/screen.h"
#include "math/location.h"

class HelmChart {
public:
    HelmChart(const StationScreen& screen, const Location::Triple& here);

    void drawCourseMarker(const Location::Triple& destination, int color) const;

    enum class Zoom { none, in, out };
    void startZoom(Zoom zoom);
    bool isZooming() const { return zoom_ != Zoom::none; }
    void animateZoom();  // once a frame

private:
    void markSector();

    const StationScreen& screen_;
    Location::Triple here_;
    Image sector_, system_;
    Zoom zoom_ = Zoom::none;
    double zoomStart_ = 0;
};
