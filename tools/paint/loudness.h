// How loud the ear finds a sound, in LUFS, as ITU-R BS.1770 measures it, and bringing it to that.
//
// One channel counts as both loudspeakers, since that is how the game plays it.
#pragma once

#include "tools/formats/sound.h"

#include <span>

namespace make {

constexpr float inaudible = -70;

std::vector<float> toWave(const Samples&);  // up to 1

// Of 0.4 s each, one every tenth of a second. A shorter sound has one, with silence after it.
std::vector<float> loudnessOverTime(std::span<const float> wave, int channels);
// Of the passages that count: pauses and faint ends don't.
float loudnessOfAll(std::span<const float> overTime);

// Speech and music count as a whole, an effect by its loudest moment.
enum class Heard { asWhole, atItsLoudest };
float loudnessOf(std::span<const float> wave, int channels, Heard);
float loudnessOf(const Samples& samples, int channels, Heard);

// Brings a sound to that loudness. Its peaks are softly bent where they would leave no room.
Samples atLoudness(float lufs, std::vector<float> wave, int channels, Heard);
Samples atLoudness(float lufs, const Samples& samples, int channels, Heard);

}  // namespace make
