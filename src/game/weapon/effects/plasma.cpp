#include "game/weapon/effects/plasma.h"

#include "base/notyet.h"
#include "base/state.h"

namespace {
ProgramState<bool> built;
}

PlasmaFrames plasmaReadGraphics(std::string_view, float, float, float) {
    NOT_YET();
    return {};
}

PlasmaFrames plasmaLoadFrames(float, float, float) {
    NOT_YET();
    return {};
}

void plasmaDraw(const BufferAccess&, const PlasmaFrames&, int, int, int) { NOT_YET(); }

bool plasmaBlendTableMissing() { return !*built; }

void plasmaInitBlendTable() { *built = true; }

int plasmaBufferDepth(float) {
    NOT_YET();
    return {};
}
