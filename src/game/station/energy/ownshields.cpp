#include "game/station/energy/ownshields.h"

#include "game/core/clock.h"
#include "game/hud/sensing.h"
#include "game/station/frame/targetpanel.h"
#include "game/station/layout/weapons.h"
#include "game/text/langstring.h"
#include "Wbx/color.h"

#include <cmath>

namespace {

namespace layout = stationLayout::weapons;
using stationLayout::Spot;

constexpr const char* facingNames[] = {"Forward", "Aft", "Port", "Starboard", "Dorsal", "Ventral"};

// Its red rises from pixel to pixel, and begins lower ten times a second: so light runs along it.
void drawSegment(Spot from, Spot to) {
    constexpr int redLevels = 32, rise = 3;
    const int tenth = int(std::fmod(clockGetRealTime() * 10, 10));
    int red = int(3.1 * (10 - tenth));
    const int dx = to.x - from.x, dy = to.y - from.y;
    const int steps = std::max({std::abs(dx), std::abs(dy), 1});
    const int width = nwinGetWidth(), height = nwinGetHeight();
    uint8_t* const pixels = nwinGetBuffer();
    for (int step = 0; step <= steps; ++step, red = (red + rise) % redLevels) {
        const int x = from.x + int(std::lround(double(dx * step) / steps));
        const int y = from.y + int(std::lround(double(dy * step) / steps));
        if (pixels && x < width && y < height) pixels[y * width + x] = colorRgb15ToIndex(red << 10);
    }
}

void drawLeader(std::span<const Spot> corners) {
    for (size_t i = 1; i < corners.size() && corners[i].x >= 0; ++i)
        drawSegment(corners[i - 1], corners[i]);
}

}  // namespace

void weaponsDrawOwnShields(const StationScreen& screen) {
    screen.clear(layout::shields);
    stationDrawOwnShip(screen, layout::shieldsFromAbove, layout::shieldsFromAside);
    for (int facing = 0; const char* const name : facingNames) {
        const float charge = stationFacingCharge(*screen.ship(), facing);
        screen.print(layout::facingLine(facing), langTranslate(name), {});
        screen.print(layout::facingLine(facing),
                     charge > 0 ? hudPercentText(charge) + '%' : langTranslate("Offline"),
                     {stationFont10, 6, justifyRight});
        if (charge > 0) drawLeader(layout::leaders[facing]);
        ++facing;
    }
    screen.refresh(layout::shields);
}
