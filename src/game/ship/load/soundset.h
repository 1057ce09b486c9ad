// The sounds that are kept ready while a ship exists, and sounds that come as two files: ".sfx" as
// heard on the player's bridge, ".efx" as heard from outside.
#pragma once

#include "game/names.h"
#include "game/sound/soundlib.h"

#include <string>
#include <string_view>

bool shipHasSilentName(const Ship* ship);  // the camera's, or one that begins with "UNO"
void shipLoadSounds(Ship* ship);           // such a ship is marked silent instead
void shipFreeSounds(Ship* ship);           // releases exactly what was preloaded
void shipPreloadWeaponSounds(Ship* ship);
void shipReleaseWeaponSounds(Ship* ship);

struct SetSoundOptions {
    unsigned modeFlags = 0, formatFlags = 0;
    SoundStopCallback onStop = {};  // for a sound that deletes itself when it is done
    const SoundIoHooks* hooks = nullptr;
    int streamBuffers = -1, streamBufferSize = -1;  // -1: the library's
    bool forceStereo = false;                       // only for the player's
};

std::string shipSoundFileName(const Ship* ship, std::string_view baseName);
// Without a slot the sound deletes itself when it is done. The second also starts it.
bool shipLoadSetSound(std::string_view fileName, SoundSlot* slot, const SetSoundOptions& options);
bool shipPlayPlayerSetSound(std::string_view fileName, SoundSlot* slot,
                            const SetSoundOptions& options);
// Plays it for the player's ship, and only loads it for another. A slot empties by itself.
bool shipPlayOwnSound(const Ship* ship, std::string_view baseName, SoundSlot* slot,
                      const SetSoundOptions& options);
