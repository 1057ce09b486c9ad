#include "tools/stage/recorder.h"

#include "base/text.h"
#include "game/core/paths.h"
#include "game/sound/soundlib.h"
#include "platform/clock.h"
#include "tools/paint/loudness.h"

#include <algorithm>
#include <cmath>

bool Recorder::open(int) {
    if (start_ == 0) start_ = Clock::get().microseconds();
    for (SoundMixer& mixer : mixers_) mixer.open(make::sampleRate);
    soundSetNameHook([this](std::string_view name) { return loaded_ = mainResolvePathText(name); });
    return true;
}

std::unique_ptr<SoundVoice> Recorder::createVoice(const VoiceFormat& format, size_t bytes) {
    const Track track = loaded_.starts_with("voice\\") ? voices
                        : loaded_ == "empty"           ? music  // which finds its files by itself
                                                       : effects;
    return mixers_[track].createVoice(format, bytes);
}

void Recorder::listen() {
    if (start_ == 0) return;
    const uint64_t passed = Clock::get().microseconds() - start_;
    const auto until = 2 * static_cast<size_t>(passed * make::sampleRate / 1'000'000);
    for (size_t track = 0; track < trackCount; ++track) {
        const size_t from = tracks_[track].size();
        if (from >= until) continue;
        tracks_[track].resize(until);
        mixers_[track].mix(std::span(tracks_[track]).subspan(from));
    }
}

make::Samples Recorder::mixed() const {
    make::Samples sum = tracks_[voices];
    for (size_t i = 0; i < sum.size(); ++i)
        sum[i] = static_cast<int16_t>(
            std::clamp(sum[i] + tracks_[music][i] + tracks_[effects][i], -32768, 32767));
    return sum;
}

std::string Recorder::describe() const {
    constexpr float speaking = -30, playing = -50, aim = 10;
    std::array<std::vector<float>, trackCount> loudness;
    std::string text;
    for (size_t track = 0; track < trackCount; ++track) {
        loudness[track] = make::loudnessOverTime(make::toWave(tracks_[track]), 2);
        constexpr const char* names[] = {"voices", "music", "effects"};
        text += textFormat("%s %.1f LUFS\n", names[track],
                           double{make::loudnessOfAll(loudness[track])});
    }
    std::vector<float> lead;  // of the voices before all else
    int musicPlays = 0, musicIsHeard = 0;
    for (size_t i = 0; i < loudness[voices].size(); ++i) {
        const float voice = loudness[voices][i], song = loudness[music][i],
                    rest = loudness[effects][i];
        if (voice > speaking) lead.push_back(voice - std::max(song, rest));
        if (song <= playing) continue;
        ++musicPlays;
        musicIsHeard += song > rest - aim;
    }
    if (!lead.empty()) {
        std::ranges::nth_element(lead, lead.begin() + std::ssize(lead) / 2);
        text += textFormat("voices lead by %.1f LU\n", double{lead[lead.size() / 2]});
    }
    if (musicPlays > 0)
        text += textFormat(
            "music plays for %d s, and lies less than %.0f LU under the effects for "
            "%d %% of it\n",
            musicPlays / 10, double{aim}, 100 * musicIsHeard / musicPlays);
    return text;
}
