#include "game/weapon/effects/tractorsounds.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/forcefeedback.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/tractorbeam.h"

#include <algorithm>

namespace {

enum Phase { engage, sustain, release, damage };

constexpr int pullEffect = 8, heldEffect = 5, shakenEffect = 6, shakenGain = 7000;
constexpr int sustainFade = 100;

struct Sets {
    std::vector<TractorSoundSet> all;
};
MissionState<Sets> sets;

const TractorSoundSet* findSet(int key) {
    const auto found = std::ranges::find(sets->all, key, &TractorSoundSet::key);
    return found == sets->all.end() ? nullptr : &*found;
}

bool has(const WeaponMount* mount, Flags<WeaponFlag> any) {
    return mount && mount->group->flags.hasAny(any);
}

bool hasOwnSounds(const WeaponMount* mount) {
    return has(mount, {WeaponFlag::tractor, WeaponFlag::gdds});
}

// Its target may have changed since it took hold, and those of other machines' ships are unknown.
bool holdsPlayer(const Ship* ship) {
    const TractorLink* const link = shipGetTractorLink(ship);
    const Ship* const held = link ? link->held.get() : shipTargetShip(ship);
    return held && held == shipGetPlayer();
}

SfxTarget placeOf(Ship* ship, const WeaponMount* mount) {
    return hasOwnSounds(mount) ? mountSoundTarget(mount, true) : shipSoundTarget(ship, true);
}

int soundOf(const Ship* ship, const WeaponMount* mount, Phase phase) {
    return hasOwnSounds(mount) ? ship->tractorWeaponSounds[phase] : ship->tractorSounds[phase];
}

void play(Ship* ship, const WeaponMount* mount, Phase phase) {
    sfxPlayAt(placeOf(ship, mount), soundOf(ship, mount, phase), true);
}

}  // namespace

std::vector<TractorSoundSet> tractorParseSounds(std::string_view text) {
    std::vector<TractorSoundSet> parsed;
    LineReader lines(text);
    while (const auto line = lines.next()) {
        const std::vector<std::string_view> words = textTokens(*line, " :\t\r\n");
        if (words.empty() || line->starts_with('#')) continue;
        const auto id = [&](size_t i) {
            return i < words.size() ? sfxIdFromName(words[i]) : sfxNone;
        };
        parsed.push_back({id(0), id(1), id(2), id(3), id(4)});
    }
    std::ranges::reverse(parsed);
    return parsed;
}

void tractorReadSounds() {
    tractorFreeDefaultBeamObject();
    if (const std::optional<Bytes> text = fileLoadWhole(GamePath("tracsnd.dat"))) {
        sets->all = tractorParseSounds(textOf(*text));
    } else {
        debugPrint("Unable to open tracsnd.dat.");
        logMissing("tractor sounds", "tracsnd.dat");
    }
}

void tractorFreeSounds() { sets->all.clear(); }

const TractorSoundSet* tractorFindSounds(const Ship* ship, const WeaponGroup* group) {
    if (group) {
        if (const TractorSoundSet* set = findSet(group->sound)) return set;
        debugPrint("No tractor sounds found for weapon %s.\n", group->name.c_str());
    }
    if (!ship) return nullptr;
    const TractorSoundSet* set = findSet(ship->TractorBeamSoundSet);
    if (!set) debugPrint("No tractor sounds found for ship %s.\n", ship->name.c_str());
    return set;
}

void tractorEngageEffects(Ship* ship, const WeaponMount* mount) {
    if (ship->tractorHolder) return;
    if (FFIsActive() && ship == shipGetPlayer()) FFPlayEffect(pullEffect);
    if (FFIsActive() && holdsPlayer(ship)) FFPlayEffect(heldEffect);
    play(ship, mount, engage);
    play(ship, mount, sustain);
    if (!holdsPlayer(ship)) return;
    if (has(mount, WeaponFlag::cage))
        // The same words stand in data/voices/lines.txt.
        crewReport(crewWeapons, crewLine::caughtInWeb,
                   {"Weapons", "We are caught in a web! No guns and no drive until it fades."});
    else if (!has(mount, WeaponFlag::gdds))
        crewReport(crewWeapons, crewLine::caughtInBeam);
}

void tractorDamageEffects(const Ship* holder, Ship* held, const WeaponMount* mount) {
    if (hasOwnSounds(mount))
        sfxPlayAt(shipSoundTarget(held, true), holder->tractorWeaponSounds[damage], true);
    if (FFIsActive() && holdsPlayer(holder)) FFPlayEffectGain(shakenEffect, shakenGain);
}

void tractorSilence(Ship* ship, const WeaponMount* mount) {
    if (FFIsActive() && ship == shipGetPlayer()) FFStopEffect(pullEffect);
    if (FFIsActive() && holdsPlayer(ship)) FFStopEffect(heldEffect);
    sfxStopAt(placeOf(ship, mount), soundOf(ship, mount, sustain), sustainFade);
}

void tractorStopEffects(Ship* ship, const WeaponMount* mount) {
    tractorSilence(ship, mount);
    play(ship, mount, release);
    // A cage outlasts its beam.
    if (holdsPlayer(ship) && !has(mount, {WeaponFlag::gdds, WeaponFlag::cage}))
        crewReport(crewWeapons, crewLine::freeAgain);
}
