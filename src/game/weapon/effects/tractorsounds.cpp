#include "game/weapon/effects/tractorsounds.h"

#include "base/notyet.h"

void tractorReadSounds() { NOT_YET(); }

void tractorFreeSounds() { NOT_YET(); }

std::vector<TractorSoundSet> tractorParseSounds(std::string_view) {
    NOT_YET();
    return {};
}

const TractorSoundSet* tractorFindSounds(const Ship*, const WeaponGroup*) {
    NOT_YET();
    return {};
}

void tractorEngageEffects(Ship*, const WeaponMount*) { NOT_YET(); }

void tractorStopEffects(Ship*, const WeaponMount*) { NOT_YET(); }

void weaponsOfficerSays(std::string_view) { NOT_YET(); }
