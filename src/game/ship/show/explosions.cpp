#include "game/ship/show/explosions.h"

#include "base/notyet.h"

void explosionsInit() { NOT_YET(); }

void explosionsFree() { NOT_YET(); }

void explosionsWorldStub() { NOT_YET(); }

void explosionsRead(std::string_view) { NOT_YET(); }

void explosionSoundsPreload() { NOT_YET(); }

void explosionSoundsRelease() { NOT_YET(); }

const ExplosionGraphic* explosionFind(std::string_view) {
    NOT_YET();
    return {};
}

const ExplosionGraphic* explosionPick(ExplosionClass) {
    NOT_YET();
    return {};
}

const Vector& explosionLightColour() {
    NOT_YET();
    static Vector nothing{};
    return nothing;
}
