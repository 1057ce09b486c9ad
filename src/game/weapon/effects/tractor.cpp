#include "game/weapon/effects/tractor.h"

#include "base/notyet.h"

void tractorBeamOn(Ship*, WeaponMount*) { NOT_YET(); }

void tractorEngage(Ship*, Ship*, WeaponMount*) { NOT_YET(); }

void tractorRelease(Ship*) { NOT_YET(); }

void tractorSetReleaseVoice(bool) { NOT_YET(); }

void tractorInstallResourceOps(Ship*) { NOT_YET(); }

bool tractorResourceActivate(Resource*, int) {
    NOT_YET();
    return {};
}

TractorLink* shipGetTractorLink(const Ship*) {
    NOT_YET();
    return {};
}

Ship* shipGetTractorTarget(const Ship*) {
    NOT_YET();
    return {};
}

Ship* shipGetTractorHolder(const Ship*) {
    NOT_YET();
    return {};
}

void tractorFreeLink(Ship*) { NOT_YET(); }

void tractorAdjustHoldDistance(Ship*, float) { NOT_YET(); }

bool tractorSetWeaponAndEngage(Ship*, WeaponMount*) {
    NOT_YET();
    return {};
}

void tractorReleaseHolder(Ship*) { NOT_YET(); }

void tractorUpdateAll() { NOT_YET(); }

void tractorUpdateLink(TractorLink*) { NOT_YET(); }

void tractorCheckRange() { NOT_YET(); }

void tractorDrawBeams() { NOT_YET(); }

void tractorDrawLink(const TractorLink*) { NOT_YET(); }

void tractorFreeAll() { NOT_YET(); }
