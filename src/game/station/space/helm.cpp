#include "game/station/space/helm.h"

#include "base/notyet.h"
#include "base/state.h"
#include "game/ai/order/warporders.h"
#include "game/world/galaxy/starsystem.h"

namespace {

struct Helm {
    std::string screenMap = "helmgfd";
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

void helmDrawCourseLine3D(const Vector&, const Vector&) { NOT_YET(); }
