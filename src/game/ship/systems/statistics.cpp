#include "game/ship/systems/statistics.h"

#include "base/notyet.h"

void damageStatsSetSource(const Ship*, bool) { NOT_YET(); }

void damageStatsSetTarget(const Ship*) { NOT_YET(); }

void damageStatsSetKind(CasualtyKind) { NOT_YET(); }

Ship* damageStatsGetSource() {
    NOT_YET();
    return {};
}

void damageStatsAddDamage(double) { NOT_YET(); }

void damageStatsMarkKilled() { NOT_YET(); }

void damageStatsMarkDisabled() { NOT_YET(); }

void damageStatsCountSystemDestroyed() { NOT_YET(); }

void damageStatsAddCasualties(PeopleKind, int) { NOT_YET(); }

void damageStatsReplay(const DamageReport&) { NOT_YET(); }

double GetDamageInfo(const DamageTally&, uint32_t) {
    NOT_YET();
    return {};
}

double damageStatsSum(const Ship*, const Ship*, uint32_t) {
    NOT_YET();
    return {};
}
