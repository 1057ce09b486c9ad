#include "game/world/galaxy/loading.h"

#include "base/notyet.h"
#include "game/world/galaxy/locations.h"

void spaceLoadSystem(const Location& location) { spaceStoreLocation(location); }

bool spaceSetPositionByName(std::string_view) {
    NOT_YET();
    return {};
}

void spaceResetLocation() { spaceStoreLocation({}); }

void spaceClearLocation() { NOT_YET(); }

void spaceLoadExtrasAt(const Location&) { NOT_YET(); }

void spaceLoadSystemRelative(const Location::Triple&, Location&) { NOT_YET(); }

void systemLoadExtras(int) { NOT_YET(); }

void spaceUnloadSystem() { NOT_YET(); }

void spaceForgetShip(Ship*) { NOT_YET(); }

void spaceSetSystemEnterScript(std::string_view, ProcRef) { NOT_YET(); }

void spaceSetSystemLeaveScript(std::string_view, ProcRef) { NOT_YET(); }

void spaceSetDefaultEnterScript(ProcRef) { NOT_YET(); }

void spaceSetDefaultLeaveScript(ProcRef) { NOT_YET(); }

void systemSetEncountersAllowed(const Ship*, bool) { NOT_YET(); }

int spaceGetSunPlanetCount() {
    NOT_YET();
    return {};
}
