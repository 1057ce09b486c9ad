// A sound that is decoded from a compressed file in memory while it plays.
//
// The file may begin with "QELD", a length and so many bytes: these stand in for the beginning of
// the decoded sound. No sound of the game is played this way at present.
#pragma once

#include "game/sound/soundlib.h"

#include <string_view>

// 0, or an error of the sound library; the sound is then empty.
int streamSoundStart(Ref<Sound>& sound, std::string_view fileName, unsigned modeFlags,
                     unsigned formatFlags, bool stereo);

// Its functions for the sound library.
SoundIoHooks streamSoundHooks();
