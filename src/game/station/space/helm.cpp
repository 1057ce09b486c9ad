#include "game/station/space/helm.h"

#include "base/state.h"
#include "engine3d/polyline.h"
#include "game/ai/order/warporders.h"
#include "game/core/clock.h"
#include "game/ship/flight/commands.h"
#include "game/ship/record.h"
#include "game/world/galaxy/starsystem.h"
#include "Wbx/color.h"

#include <algorithm>

namespace {

struct Helm {
    std::string screenMap = "helmgfd";
    Ref<Ship> ship;
};
ProgramState<Helm> helm;

}  // namespace

void helmSetScreenMap(std::string_view name) { helm->screenMap = name.substr(0, 7); }
const std::string& helmGetScreenMap() { return helm->screenMap; }

bool helmWarpToLocation(Ship* ship, const StarSystem* record, const Location& location) {
    if (record && record->defaultWarpBody == -1 && record->defaultWarpOffset != Vector())
        return shipWarpToLocationInSystem(ship, location, record->defaultWarpOffset);
    return shipWarpToPlanetInSystem(ship, location, record ? record->defaultWarpBody : -1);
}

void helmSetShip(Ship* ship) { helm->ship = ship; }

uint8_t helmCourseColor(int step) {
    const double warp = helm->ship ? std::max(shipGetWarpSpeed(helm->ship.get()), 0.0f) : 0;
    const int phase = int(std::fmod(warp * clockGetRealTime() * 2, 10));
    const int grey = (31 * (10 - phase) / 10 + step) & 31;
    return colorRgb15ToIndex(grey << 10 | grey << 5 | grey);
}

void helmDrawCourseLine3D(const Vector& from, const Vector& to) {
    constexpr float piece = 250000;
    constexpr int mostPieces = 2000;  // across the widest system; a script's point may lie anywhere
    if (!helm->ship) return;
    Vector way = to - from;
    const float length = vectorNormalize(way);
    for (int i = 0; i < mostPieces && float(i + 1) * piece < length; ++i)
        polyDrawLine3D(from + way * (float(i) * piece), from + way * (float(i + 1) * piece),
                       helmCourseColor(i));
}
