#include "game/world/puffs.h"

#include "base/notyet.h"

std::shared_ptr<PuffSet> puffsLoadSet(std::string_view) {
    NOT_YET();
    return {};
}

void puffsSelectSet(const std::shared_ptr<PuffSet>&) { NOT_YET(); }

void puffsInit() { NOT_YET(); }

void puffsFree() { NOT_YET(); }

void puffsNearPoint(const Vector&, int) { NOT_YET(); }

void atmosphereDebugOn() { NOT_YET(); }

void atmosphereDebugOff() { NOT_YET(); }
