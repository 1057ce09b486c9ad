#include "game/world/nebula.h"

#include "base/notyet.h"

void nebulaLoadDefinitions() { NOT_YET(); }

Nebula* nebulaParseFile(std::string_view) {
    NOT_YET();
    return {};
}

void nebulaUpdateAll(float) { NOT_YET(); }

void nebulaAffectShipAll(Ship*, float) { NOT_YET(); }

void nebulaDrawAll() { NOT_YET(); }
