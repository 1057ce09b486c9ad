#include "game/ship/show/starfield.h"

#include "base/notyet.h"

void effectsInitTables() { NOT_YET(); }

void effectsFreeTables() { NOT_YET(); }

std::span<const uint16_t> effectsScreenToTexture() {
    NOT_YET();
    return {};
}

void effectsSetViewport(int, int, int, int) { NOT_YET(); }

void effectBuildFadeTable(float, float, float, float) { NOT_YET(); }

void effectsDrawFrame() { NOT_YET(); }
