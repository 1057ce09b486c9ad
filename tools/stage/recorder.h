// A sound card that keeps what is played, as long as its clock runs: the crew's voices, the music
// and all else apart.
#pragma once

#include "platform/directsound.h"
#include "tools/formats/sound.h"

#include <array>
#include <string>

class Recorder final : public DirectSound {
public:
    enum Track { voices, music, effects, trackCount };

    bool open(int rate) override;
    void close() override {}
    std::unique_ptr<SoundVoice> createVoice(const VoiceFormat& format, size_t bytes) override;

    void listen();  // to what has been played since the last time

    make::Samples mixed() const;  // in stereo
    // How the tracks stand to each other, in LUFS, for the ear of who adjusts them.
    std::string describe() const;

private:
    std::array<SoundMixer, trackCount> mixers_;
    std::array<make::Samples, trackCount> tracks_;
    uint64_t start_ = 0;
    std::string loaded_;  // the file that is on its way into a voice
};
