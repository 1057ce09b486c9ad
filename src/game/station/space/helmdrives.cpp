#include "game/station/space/helmdrives.h"

#include "game/ai/motion/shipgeometry.h"
#include "game/screen/windowimages.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"
#include "game/station/frame/power.h"
#include "game/weapon/effects/warpdrive.h"

namespace {

namespace layout = stationLayout::helm;
using layout::leverSteps, layout::standstill, layout::Segment;
using stationLayout::Box;

constexpr int page = 40, highestWarp = 10, lastSegment = layout::segmentCount - 1;

double shareOf(double value, double whole) { return whole > 0 ? value / whole : 0; }

// A lever rests at `zero`, and rises toward position 0.
int positionOf(double share, int zero, int lowest) {
    const double position = zero - share * zero + 1e-3;  // what a lever has set reads back the same
    return position > 0 ? int(std::min<double>(position, lowest)) : 0;
}

int segmentAt(int position) { return lastSegment - position * lastSegment / leverSteps; }

void askForPower(Resource* drive, double scale, int position, int zero) {
    if (scale > 0) stationSetDrivePower(drive, scale * (zero - position) / zero);
}

}  // namespace

HelmDrives::HelmDrives(const StationScreen& screen)
    : screen_(screen),
      segments_(imageLoad(screen.file("helmt.gfx"))),
      warpBar_{imageLoad(screen.file("helmw.gfx")), imageLoad(screen.file("helmw2.gfx"))},
      impulseBar_{imageLoad(screen.file("helmi.gfx")), imageLoad(screen.file("helmi2.gfx"))},
      warp_(makeLever(layout::warp, leverSteps, &HelmDrives::setWarp, &HelmDrives::drawWarp)),
      impulse_(makeLever(layout::impulse, leverSteps, &HelmDrives::setImpulse,
                         &HelmDrives::drawImpulse)),
      warpPower_(makeLever(layout::warpPower, leverSteps, &HelmDrives::setWarpPower,
                           &HelmDrives::drawWarpPower)),
      impulsePower_(makeLever(layout::impulsePower, standstill, &HelmDrives::setImpulsePower,
                              &HelmDrives::drawImpulsePower)) {
    scrollDevSetFlags(warpPower_, scrollVertical | scrollTransparent);
    scrollDevSetFlags(impulsePower_, scrollVertical | scrollTransparent);
    placeLevers();
}

double HelmDrives::warpScale() const {
    return std::max(highestWarp * shipWarpPowerFor(&ship(), 1), 0.0);
}

double HelmDrives::impulseScale() const {
    return std::max(shipImpulsePowerForSpeed(&ship(), ship().MaxVelocity), 0.0);
}

ScrollDevicePtr HelmDrives::makeLever(const stationLayout::ScrollBar& place, int steps,
                                      void (HelmDrives::*moved)(int),
                                      void (HelmDrives::*draw)() const) {
    ScrollDevicePtr lever = screen_.makeScrollBar(place);
    scrollDevSetRange(lever, steps, page);
    const auto changed = [this, moved](int position) {
        if (screen_.ship()) (this->*moved)(position);
    };
    const auto erase = [this, draw, track = place.track](int, int, int, int) {
        screen_.clear(track);
        if (screen_.ship()) (this->*draw)();
    };
    scrollDevSetCallbacks(lever, changed, erase, {});
    return lever;
}

void HelmDrives::placeLevers() {
    const Resource* const drive = ship().warp;
    const auto forWarpPower = [this](double power) {
        return positionOf(shareOf(power, warpScale()), leverSteps, leverSteps);
    };
    const int top = forWarpPower(
        resourcePowerForOutput(drive, resourceOutputForPower(drive, resourceGetPowerHigh(drive))));
    if (top > 0 && top < leverSteps) scrollDevSetLimits(warpPower_, top, -1);

    // All are read first: switching a drive runs its script, which may do anything to the ship.
    const std::pair<ScrollDevice*, int> positions[] = {
        {warp_,
         positionOf(shareOf(shipGetWarpSpeed(&ship()), highestWarp), leverSteps, leverSteps)},
        {impulse_,
         positionOf(shareOf(ship().velocity.z, ship().MaxVelocity), standstill, leverSteps)},
        {warpPower_, forWarpPower(stationAskedPower(drive))},
        {impulsePower_, positionOf(shareOf(stationAskedPower(ship().impulse), impulseScale()),
                                   standstill, standstill)}};
    for (const auto& [lever, position] : positions) scrollDevSetPos(lever, position);
}

void HelmDrives::readMouse() {
    for (const ScrollDevicePtr* lever : {&warp_, &impulse_, &warpPower_, &impulsePower_})
        scrollDevMouse(*lever);
}

void HelmDrives::followPower() {
    const double warpShare = shareOf(resourceGetReceivedPower(ship().warp), warpScale());
    scrollDevSetLimits(warp_, positionOf(warpShare, leverSteps, leverSteps), -1);
    scrollDevSetPos(warp_, scrollDevGetPos(warp_));

    const double share = shareOf(resourceGetReceivedPower(ship().impulse), impulseScale());
    const int fastest = positionOf(share, standstill, standstill);
    scrollDevSetLimits(impulse_, fastest, std::min(2 * standstill - fastest, leverSteps));
    scrollDevSetPos(impulse_, scrollDevGetPos(impulse_));

    for (const ScrollDevicePtr* lever : {&warp_, &impulse_, &warpPower_, &impulsePower_})
        scrollDevDraw(*lever);
}

// --- What the levers do

void HelmDrives::setWarp(int position) {
    shipSetWarpSpeed(&ship(), float(leverSteps - position) * highestWarp / leverSteps);
}

void HelmDrives::setImpulse(int position) {
    ship().velocity.z = float(standstill - position) * ship().MaxVelocity / standstill;
}

void HelmDrives::setWarpPower(int position) {
    askForPower(ship().warp, warpScale(), position, leverSteps);
}

void HelmDrives::setImpulsePower(int position) {
    askForPower(ship().impulse, impulseScale(), position, standstill);
}

// --- Their tracks

void HelmDrives::drawSegments(Box track, int from, int to, Segment state) const {
    for (int index = std::min(from, to); index <= std::max(from, to); ++index) {
        const Box box = layout::segment(track, index);
        const auto [x, y] = layout::segmentPicture(state, index);
        if (const uint8_t* const pixels = imageRecPixel(segments_, x, y, box.width, box.height))
            nwinBlitTransparent(pixels, segments_.width, box.height, box.x, box.y, box.width,
                                box.height);
    }
}

void HelmDrives::drawWarp() const {
    const int position = scrollDevGetPos(warp_);
    drawSegments(layout::warp.track, 0, lastSegment, Segment::dark);
    if (position < leverSteps)
        drawSegments(layout::warp.track, 0, segmentAt(position), Segment::reached);
}

void HelmDrives::drawImpulse() const {
    constexpr int zero = layout::standstillSegment, ahead = lastSegment - zero;
    const Box track = layout::impulse.track;
    drawSegments(track, 0, lastSegment, Segment::dark);
    drawSegments(track, zero, segmentAt(scrollDevGetPos(impulse_)), Segment::commanded);
    if (ship().speed == 0) return;
    const int length =
        int(ahead * std::min(shareOf(std::abs(ship().speed), ship().MaxVelocity), 1.0));
    const bool astern = shipVelocityInShipFrame(&ship()).z < 0;
    drawSegments(track, zero, astern ? std::max(zero - 1 - length, 0) : zero + length,
                 Segment::reached);
}

void HelmDrives::drawBar(Box track, const PowerBar& bar, double share) const {
    if (bar.lit.width != track.width || bar.lit.height != track.height) return;
    nwinBlit(bar.lit.pixels.data(), track.width, track.height, track.x, track.y, track.width,
             track.height);
    const int unlit = track.height - int(track.height * std::clamp(share, 0.0, 1.0));
    if (const uint8_t* const pixels = imageRecPixel(bar.unlit, 0, 0, track.width, unlit);
        pixels && unlit > 0)
        nwinBlit(pixels, bar.unlit.width, unlit, track.x, track.y, track.width, unlit);
}

void HelmDrives::drawWarpPower() const {
    drawBar(layout::warpPower.track, warpBar_,
            shareOf(resourceGetReceivedPower(ship().warp), warpScale()));
}

void HelmDrives::drawImpulsePower() const {
    drawBar(layout::impulsePower.track, impulseBar_,
            shareOf(resourceGetReceivedPower(ship().impulse), impulseScale()));
}
