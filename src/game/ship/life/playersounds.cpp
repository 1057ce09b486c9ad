#include "game/ship/life/playersounds.h"

#include "base/notyet.h"
#include "game/sound/sfxtable.h"

SoundSlot& shipPlayerSound(PlayerSound) {
    NOT_YET();
    static SoundSlot nothing{};
    return nothing;
}

void shipPlayPlayerSound(PlayerSound, int) { NOT_YET(); }

void shipLoadPlayerSounds(const Ship*) { NOT_YET(); }

void shipFreePlayerSounds(const Ship*) { NOT_YET(); }

void shipUpdateEngineSounds(const Ship*) { NOT_YET(); }
