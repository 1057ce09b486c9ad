#include "game/ship/load/damageareas.h"

#include "base/notyet.h"

void setupDamageAreas(Ship*) { NOT_YET(); }

void shipReadDamageAreas(Ship*, std::string_view, std::string_view) { NOT_YET(); }

bool shipSaveDamageAreas(const Ship*, std::span<const DamageArea>) {
    NOT_YET();
    return {};
}

void shipCollectDamageAreaNodes(Ship*) { NOT_YET(); }

bool shipHasDamageArea(const Ship*, int) {
    NOT_YET();
    return {};
}

void shipDamageAreaHit(Ship*, int, const AreaHit&, bool) { NOT_YET(); }

void shipDamageBothAreas(Ship*, const Object3D*, int, const AreaHit&) { NOT_YET(); }

void shipDamageAtPolygon(Ship*, const Object3D*, int, const AreaHit&) { NOT_YET(); }
