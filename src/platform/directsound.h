// The sound card: voices that play sample data once or in a ring, mixed by ourselves.
//
// Positions are bytes of the voice's own data, which may be rewritten while the voice plays.
// Volume is 0 down to -10000, pan -10000 (left) to 10000 (right), in hundredths of a decibel.
//
// Without a sound card everything goes on as usual, unheard: positions follow the clock.
#pragma once

#include "platform/device.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct VoiceFormat {
    int channels = 1;
    int bits = 16;  // 8: unsigned, 16: signed
    int rate = 22050;

    size_t frameBytes() const { return static_cast<size_t>(channels * bits / 8); }
    bool operator==(const VoiceFormat&) const = default;
};

constexpr int soundSilent = -10000;

class SoundVoice {
public:
    virtual ~SoundVoice() = default;

    virtual VoiceFormat format() const = 0;
    virtual size_t size() const = 0;  // bytes

    virtual bool play(bool looping) = 0;  // on from the play position
    virtual void stop() = 0;              // the play position stays
    virtual bool isPlaying() const = 0;

    virtual size_t playPosition() const = 0;
    virtual void setPlayPosition(size_t bytes) = 0;  // taken down to a whole sample frame

    virtual void setVolume(int volume) = 0;
    virtual int volume() const = 0;
    virtual void setPan(int pan) = 0;
    virtual void setFrequency(int rate) = 0;  // 0: the format's own; else 100 to 100000

    // Both go round the end of the ring, and handle at most size() bytes.
    virtual void write(size_t position, std::span<const uint8_t> data) = 0;
    virtual void read(size_t position, std::span<uint8_t> data) const = 0;

    // Another voice over the same sample data, with settings of its own. Null when there is none.
    virtual std::unique_ptr<SoundVoice> duplicate() = 0;
};

class DirectSound : public MachineDevice<DirectSound> {
public:
    static DirectSound& real();
    virtual ~DirectSound() = default;

    // Opens the card at this rate. False: there is none, and what is played goes unheard.
    virtual bool open(int rate) = 0;
    virtual void close() = 0;
    // Null for a size of 0 or a format that no card plays.
    virtual std::unique_ptr<SoundVoice> createVoice(const VoiceFormat& format, size_t bytes) = 0;
};

// The mixer behind the card. Tests ask it for sound themselves, or let the clock do so.
class SoundMixer : public DirectSound {
public:
    explicit SoundMixer(int rate = 22050);
    ~SoundMixer() override;

    bool open(int rate) override;
    void close() override {}
    std::unique_ptr<SoundVoice> createVoice(const VoiceFormat& format, size_t bytes) override;

    // Writes left and right samples in turn. Call it from one thread only.
    void mix(std::span<int16_t> samples);

    // From now on positions follow the clock, and nobody hears a thing.
    void runSilently();

protected:
    int rate() const;

private:
    class Voice;
    struct Shared;
    std::shared_ptr<Shared> shared_;
};
