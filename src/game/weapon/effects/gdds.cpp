#include "game/weapon/effects/gdds.h"

#include "base/notyet.h"

void gddsCreate(WeaponMount*) { NOT_YET(); }

void gddsFree(GddsField*) { NOT_YET(); }

GddsField* shipGetGdds(const Ship*) {
    NOT_YET();
    return {};
}

bool gddsIsOn(const GddsField*) {
    NOT_YET();
    return {};
}

double gddsAbsorbDamage(Ship*, double) {
    NOT_YET();
    return {};
}

float gddsGetLevel(const Ship*) {
    NOT_YET();
    return {};
}

bool gddsTick(GddsField*) {
    NOT_YET();
    return {};
}

void gddsTickAll() { NOT_YET(); }

void gddsDrawAll() { NOT_YET(); }
