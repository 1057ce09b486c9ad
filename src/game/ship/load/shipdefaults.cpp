#include "game/ship/load/shipdefaults.h"

#include "base/notyet.h"

ShipDefaults& shipDefaults() {
    NOT_YET();
    static ShipDefaults nothing{};
    return nothing;
}

std::span<const RDefaultResourceParameters> defaultResourceParameters() {
    NOT_YET();
    return {};
}

void freeDefaultResourceParameters() { NOT_YET(); }

void readShipDefaultText(std::string_view, std::string_view) { NOT_YET(); }
