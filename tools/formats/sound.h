// Sounds: 16-bit samples at 22050 a second, and the files that hold them. Stereo ones alternate
// left, right.
#pragma once

#include "base/reader.h"

namespace make {

constexpr int sampleRate = 22050;

using Samples = std::vector<int16_t>;

// ".acm", ".scm". Loudness is kept, fine detail only to `bits` bits of each short stretch's peak;
// 16 bits keep every sample as it is.
Bytes packCompressed(const Samples&, int channels = 1, int bits = 10);
Bytes packWave(const Samples& stereo);  // ".wav", for other programs

}  // namespace make
