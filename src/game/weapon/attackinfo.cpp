#include "game/weapon/attackinfo.h"

#include "base/notyet.h"

std::span<const AttackInfo> shipGetAttackInfo(const Ship*) {
    NOT_YET();
    return {};
}

void shipLoadAttackInfo(const Ship*) { NOT_YET(); }

void attackFilesFreeAll() { NOT_YET(); }

DVector AttackInfo::WorldPoint(const Ship*) const {
    NOT_YET();
    return {};
}
