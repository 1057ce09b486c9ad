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

// A segment's red rises from pixel to pixel, and begins lower ten times a second: so light runs
// along it.
void drawLeader(const StationScreen& screen, std::span<const Spot> corners) {
    constexpr int redLevels = 32, rise = 3;
    const int tenth = int(std::fmod(clockGetRealTime() * 10, 10));
    const auto colorOf = [first = int(3.1 * (10 - tenth))](int pixel) {
        return colorRgb15ToIndex(((first + rise * pixel) % redLevels) << 10);
    };
    for (size_t i = 1; i < corners.size() && corners[i].x >= 0; ++i)
        screen.drawLine(corners[i - 1], corners[i], colorOf);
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
        if (charge > 0) drawLeader(screen, layout::leaders[facing]);
        ++facing;
    }
    screen.refresh(layout::shields);
}
