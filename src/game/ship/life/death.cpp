#include "game/ship/life/death.h"

#include "base/notyet.h"

void shipStartExplosion(Ship*) { NOT_YET(); }

void shipStartExplosionLocal(Ship*) { NOT_YET(); }

bool shipUpdateExplosion(Ship*) {
    NOT_YET();
    return {};
}

void shipDie(Ship*, float) { NOT_YET(); }

void shipDoFinalExplosion(Ship*) { NOT_YET(); }

Ship* shipGetKiller(const Ship*) {
    NOT_YET();
    return {};
}

void shipOnPlayerDied(Ship*, DeathState) { NOT_YET(); }

DeathState shipsGetPlayerDeathState() {
    NOT_YET();
    return {};
}

void shipsSetPlayerDeathState(DeathState) { NOT_YET(); }

void resourceDestroy(Resource*, bool) { NOT_YET(); }
