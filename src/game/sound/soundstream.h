// How a sound gets its samples: all at once, or through a ring of buffers that is filled while it
// plays.
#pragma once

#include "game/sound/soundrecord.h"

// Of the sound's file, which is open. These give 0 or an error code.
int soundReadFirstData(SoundRecord& sound);  // all of it, or a ring full
int soundFillRing(SoundRecord& sound);       // the whole ring, to be played from its start
void soundCloseFile(SoundRecord& sound);

// Once a frame for a stream that plays.
void soundRefill(SoundRecord& sound);
void soundTellLoops(SoundRecord& sound);  // its owner may do anything then, even delete it
