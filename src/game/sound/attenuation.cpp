#include "game/sound/attenuation.h"

#include "base/state.h"
#include "game/sound/soundlib.h"
#include "platform/directsound.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

ProgramState<std::vector<int>> table;

}  // namespace

void sfxBuildAttenuationTable() {
    constexpr double hundredthDecibels = 3321.92809;
    table->clear();
    double fraction = 0;
    for (int i = 0; i < 1024; ++i) {
        fraction += 0.0009765625;
        table->push_back(static_cast<int>(hundredthDecibels * std::log10(fraction)));
    }
}

int sfxVolumeToAttenuation(int volume) {
    if (table->empty()) sfxBuildAttenuationTable();
    return (*table)[static_cast<size_t>(std::clamp(volume, 0, soundFullVolume) >> 5)];
}

int sfxAttenuationToVolume(int attenuation) {
    if (table->empty()) sfxBuildAttenuationTable();
    const auto entry = std::ranges::lower_bound(*table, attenuation);
    return static_cast<int>(entry - table->begin()) * 32;
}

int soundVolumeToAttenuation(int volume) {
    if (volume <= 0) return soundSilent;
    if (volume >= soundFullVolume) return 0;
    const double halvings = std::log2(static_cast<double>(soundFullVolume) / volume);
    return std::clamp(static_cast<int>(-1000 * halvings), soundSilent, 0);
}
