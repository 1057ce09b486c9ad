// What is heard and felt of a tractor beam or a field, and the sets of sounds in "tracsnd.dat".
#pragma once

#include "game/names.h"

#include <string_view>
#include <vector>

struct WeaponGroup;

struct TractorSoundSet {
    int key = -1;  // all are sound ids; -1: none
    int engage = -1, sustain = -1, release = -1, damage = -1;
};

void tractorReadSounds();
void tractorFreeSounds();
std::vector<TractorSoundSet> tractorParseSounds(std::string_view text);  // the last line first

// The set of the weapon group, when one is given and has one, else the ship's own, else null.
const TractorSoundSet* tractorFindSounds(const Ship* ship, const WeaponGroup* group);

void tractorEngageEffects(Ship* ship, const WeaponMount* mount);
void tractorDamageEffects(const Ship* holder, Ship* held, const WeaponMount* mount);
void tractorStopEffects(Ship* ship, const WeaponMount* mount);
void tractorSilence(Ship* ship, const WeaponMount* mount);  // only ends what lasts
