#include "game/weapon/blast.h"

#include "base/notyet.h"

void applyBlastToShips(const Blast&) { NOT_YET(); }

void blastDamageShip(Ship*, const Blast&) { NOT_YET(); }

void shipApplyBlastDamage(Ship*, const Blast&) { NOT_YET(); }
