#include "game/station/science/scopes.h"

#include "game/bridge/blips.h"
#include "game/core/teams.h"
#include "game/hud/hudoptions.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/station/frame/targetpanel.h"
#include "game/station/layout/science.h"
#include "game/world/galaxy/locations.h"
#include "Wbx/color.h"

namespace {

namespace layout = stationLayout::science;
using stationLayout::Box;

constexpr int white = 0x7FFF, blue = 0x001F, red = 0x7C00, grey = 0x6318;
constexpr float fullIntensity = 0x10000;

bool areFriends(const Ship& own, const Ship& other) {
    return teamGetRelationship(own.team, other.team) == teamFriend;
}

bool isPlotted(Ship& own, Ship& other) {
    if (&other == &own || !other.object || shipIsExternalCamera(&other)) return false;
    if (!spaceIsCurrentLocation(other.location) ||
        other.flags.hasAny({ShipState::hidden, ShipState::unscannable}))
        return false;
    return areFriends(own, other) || shipCanTarget(&own, &other);
}

int colorOf(const Ship& own, const Ship& other) {
    if (!other.flags.has(ShipState::identified)) return grey;
    if (shipHasCelestialFlag(&other)) return white;
    return other.flags.has(ShipState::friendly) || areFriends(own, other) ? blue : red;
}

void drawDot(const ScopeDot& dot, float level) {
    const int width = nwinGetWidth();
    if (dot.x + 1 >= width || dot.y + 1 >= nwinGetHeight()) return;
    const uint8_t color = colorRgb15ToIndex(dot.color);
    uint8_t* const centre = nwinGetBuffer() + dot.y * width + dot.x;
    for (const int beside : {-1, 1, -width, width})
        centre[beside] = colorIntensity(uint32_t(fullIntensity / 2), color);
    *centre = level < 1 ? colorIntensity(uint32_t(fullIntensity * level), color) : color;
}

}  // namespace

std::vector<ScopeDot> scienceScopeDots(Ship& own) {
    std::vector<ScopeDot> dots;
    if (!own.object) return dots;
    for (Ship& other : ships()) {
        if (!isPlotted(own, other)) continue;
        const Vector away = other.object->position - own.object->position;
        const float distance = vectorLength(away);
        if (!(distance < shipGetScanRange(&own))) continue;
        const auto along = [&](int axis) {
            return distance > 0 ? vectorDot(away, own.object->orientation.column(axis)) / distance
                                : 0;
        };
        const Box scope = along(2) > 0 ? layout::foreScope : layout::aftScope;
        dots.push_back({&other, scope.x + scope.width / 2 + int(layout::scopeRadius * along(0)),
                        scope.y + scope.height / 2 - int(layout::scopeRadius * along(1)),
                        colorOf(own, other)});
    }
    return dots;
}

ScienceScopes::ScienceScopes(const StationScreen& screen)
    : screen_(screen),
      fore_(imageLoad(screen.file("scir1.gfx"))),
      aft_(imageLoad(screen.file("scir2.gfx"))) {}

void ScienceScopes::draw() const {
    screen_.drawPicture(fore_, layout::foreScope);
    screen_.drawPicture(aft_, layout::aftScope);
    const Ship* const target = shipTargetShip(screen_.ship());
    for (const ScopeDot& dot : scienceScopeDots(*screen_.ship()))
        drawDot(dot, dot.ship == target ? hudPulseLevel() : 1);
    screen_.clear(layout::rangeName);
    stationPrintScanRange(screen_, layout::rangeName);
    for (const Box box : {layout::rangeName, layout::foreScope, layout::aftScope})
        screen_.refresh(box);
}
