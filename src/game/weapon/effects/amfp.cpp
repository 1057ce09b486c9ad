#include "game/weapon/effects/amfp.h"

#include "base/notyet.h"

void amfpLaunch(WeaponMount*) { NOT_YET(); }

AmfpEmitter* shipGetAmfp(const Ship*) {
    NOT_YET();
    return {};
}

bool amfpIsExpired(const AmfpEmitter*) {
    NOT_YET();
    return {};
}

void amfpFree(AmfpEmitter*) { NOT_YET(); }

void amfpUpdate() { NOT_YET(); }

void amfpPurgeExpired() { NOT_YET(); }

void amfpDrawAll() { NOT_YET(); }

void amfpFreeFrames() { NOT_YET(); }
