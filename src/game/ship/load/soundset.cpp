#include "game/ship/load/soundset.h"

#include "base/notyet.h"

void shipLoadSounds(Ship*) { NOT_YET(); }

void shipFreeSounds(Ship*) { NOT_YET(); }

void shipPreloadWeaponSounds(Ship*) { NOT_YET(); }

void shipReleaseWeaponSounds(Ship*) { NOT_YET(); }

std::string shipSoundFileName(const Ship*, std::string_view) {
    NOT_YET();
    return {};
}

bool shipLoadSetSound(std::string_view, SoundSlot*, const SetSoundOptions&) {
    NOT_YET();
    return {};
}

bool shipPlayPlayerSetSound(std::string_view, SoundSlot*, const SetSoundOptions&) {
    NOT_YET();
    return {};
}

bool shipPlayOwnSound(const Ship*, std::string_view, SoundSlot*, const SetSoundOptions&) {
    NOT_YET();
    return {};
}
