#include "platform/directsound.h"

#include "platform/clock.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <mutex>
#include <SDL.h>

namespace {

// A change of volume or pan, a stop and a start in the middle take so many samples, or they would
// click.
constexpr int rampLength = 64;
constexpr int chunkLength = 256;

float amplitude(int hundredthDecibels) {
    if (hundredthDecibels <= soundSilent) return 0;
    return std::pow(10.0f, static_cast<float>(hundredthDecibels) / 2000.0f);
}

// Leaves quiet passages as they are and bends what would clip.
int16_t limited(float sample) {
    constexpr float knee = 28000, room = 32767 - knee;
    const float size = std::fabs(sample);
    if (size > knee) {
        const float excess = (size - knee) / room;
        sample = std::copysign(knee + room * excess / (1 + excess), sample);
    }
    return static_cast<int16_t>(std::lrintf(sample));
}

struct Gain {
    float left = 0, right = 0;
    bool operator==(const Gain&) const = default;
};

}  // namespace

struct SoundMixer::Shared {
    void followClock();
    void mix(std::span<int16_t> samples);
    void advance(size_t frames);
    void addTails();

    std::mutex mutex;
    std::vector<Voice*> voices;
    int rate = 22050;
    bool silent = false;
    uint64_t mixedUntil = 0;  // microseconds, while running silently
    std::vector<float> sums;
    std::vector<float> tails;  // what voices that were cut off still have to say
};

class SoundMixer::Voice final : public SoundVoice {
public:
    using Data = std::shared_ptr<std::vector<uint8_t>>;

    Voice(std::shared_ptr<Shared> shared, const VoiceFormat& format, Data data)
        : shared_(std::move(shared)),
          format_(format),
          data_(std::move(data)),
          frequency_(format.rate) {
        const std::lock_guard lock(shared_->mutex);
        shared_->voices.push_back(this);
    }
    ~Voice() override {
        const std::lock_guard lock(shared_->mutex);
        leaveTail();
        std::erase(shared_->voices, this);
    }

    VoiceFormat format() const override { return format_; }
    size_t size() const override { return data_->size(); }

    bool play(bool looping) override {
        const auto lock = lockNow();
        looping_ = looping;
        if (playing_) return true;
        playing_ = true;
        begin();
        return true;
    }
    void stop() override {
        const auto lock = lockNow();
        leaveTail();
        playing_ = false;
    }
    bool isPlaying() const override {
        const auto lock = lockNow();
        return playing_;
    }

    size_t playPosition() const override {
        const auto lock = lockNow();
        return frame_ * format_.frameBytes();
    }
    void setPlayPosition(size_t bytes) override {
        const auto lock = lockNow();
        leaveTail();
        frame_ = bytes / format_.frameBytes() % frames();
        fraction_ = 0;
        begin();
    }

    void setVolume(int volume) override {
        const auto lock = lockNow();
        volume_ = std::clamp(volume, soundSilent, 0);
        updateGain();
    }
    int volume() const override {
        const auto lock = lockNow();
        return volume_;
    }
    void setPan(int pan) override {
        const auto lock = lockNow();
        pan_ = std::clamp(pan, -10000, 10000);
        updateGain();
    }
    void setFrequency(int rate) override {
        const auto lock = lockNow();
        frequency_ = rate == 0 ? format_.rate : std::clamp(rate, 100, 100000);
    }

    void write(size_t position, std::span<const uint8_t> data) override {
        const auto lock = lockNow();
        data = data.first(std::min(data.size(), size()));
        position %= size();
        const size_t first = std::min(data.size(), size() - position);
        std::copy_n(data.begin(), first, data_->begin() + static_cast<std::ptrdiff_t>(position));
        std::copy(data.begin() + static_cast<std::ptrdiff_t>(first), data.end(), data_->begin());
    }
    void read(size_t position, std::span<uint8_t> data) const override {
        const auto lock = lockNow();
        data = data.first(std::min(data.size(), size()));
        position %= size();
        const size_t first = std::min(data.size(), size() - position);
        std::copy_n(data_->begin() + static_cast<std::ptrdiff_t>(position), first, data.begin());
        std::copy_n(data_->begin(), data.size() - first,
                    data.begin() + static_cast<std::ptrdiff_t>(first));
    }

    std::unique_ptr<SoundVoice> duplicate() override {
        auto copy = std::make_unique<Voice>(shared_, format_, data_);
        copy->setVolume(volume_);
        copy->setPan(pan_);
        copy->setFrequency(frequency_);
        return copy;
    }

    // The mixer's side, with the lock held.
    void addTo(std::span<float> sums) {
        if (playing_) render(sums, heard_, target_);
    }
    void advance(size_t outputFrames);

private:
    std::unique_lock<std::mutex> lockNow() const {
        std::unique_lock lock(shared_->mutex);
        if (shared_->silent) shared_->followClock();
        return lock;
    }
    size_t frames() const { return data_->size() / format_.frameBytes(); }

    void updateGain() {
        const float loudness = amplitude(volume_);
        target_ = {loudness * amplitude(std::min(0, -pan_)),
                   loudness * amplitude(std::min(0, pan_))};
        if (!playing_) heard_ = target_;
    }

    // In the middle of a sound it comes up from silence.
    void begin() { heard_ = frame_ == 0 ? target_ : Gain{}; }
    // What is cut off goes down to silence, also when the voice goes on elsewhere or is no more.
    void leaveTail() const {
        if (!playing_ || shared_->silent) return;
        shared_->tails.resize(size_t{2} * rampLength);
        Gain heard = heard_;
        render(shared_->tails, heard, {});
    }

    uint64_t step() const {
        return (static_cast<uint64_t>(frequency_) << 32) / static_cast<uint64_t>(shared_->rate);
    }
    // Adds what follows the play position, while its loudness goes from one gain to the other.
    void render(std::span<float> sums, Gain& heard, Gain goal) const;
    template <class Sample, int channels>
    void renderAs(std::span<float> sums, Gain& heard, Gain goal) const;

    std::shared_ptr<Shared> shared_;
    VoiceFormat format_;
    Data data_;
    int volume_ = 0, pan_ = 0, frequency_;
    bool playing_ = false, looping_ = false;
    size_t frame_ = 0;
    uint32_t fraction_ = 0;  // of the way to the next frame, in 1/2^32
    Gain target_{1, 1}, heard_{1, 1};
};

template <class Sample, int channels>
void SoundMixer::Voice::renderAs(std::span<float> sums, Gain& heard, Gain goal) const {
    const size_t last = frames();
    const uint64_t eachStep = step();
    const auto value = [bytes = data_->data()](size_t frame, size_t channel) {
        Sample sample;
        std::memcpy(&sample, bytes + (frame * channels + channel) * sizeof sample, sizeof sample);
        if constexpr (sizeof sample == 1) return static_cast<float>((sample - 128) * 256);
        return static_cast<float>(sample);
    };
    const Gain change{(goal.left - heard.left) / rampLength,
                      (goal.right - heard.right) / rampLength};
    int ramping = goal == heard ? 0 : rampLength;

    size_t frame = frame_;
    uint32_t fraction = fraction_;
    for (size_t i = 0; i < sums.size(); i += 2) {
        if (frame >= last) {
            if (!looping_) break;
            frame %= last;
        }
        if (ramping > 0) {
            heard.left += change.left, heard.right += change.right;
            if (--ramping == 0) heard = goal;
        }
        const size_t after = frame + 1 < last ? frame + 1 : looping_ ? 0 : frame;
        const float way = static_cast<float>(fraction) * 0x1p-32f;
        const float left = value(frame, 0) + (value(after, 0) - value(frame, 0)) * way;
        float right = left;
        if constexpr (channels == 2)
            right = value(frame, 1) + (value(after, 1) - value(frame, 1)) * way;
        sums[i] += left * heard.left;
        sums[i + 1] += right * heard.right;
        const uint64_t sum = fraction + eachStep;
        fraction = static_cast<uint32_t>(sum);
        frame += static_cast<size_t>(sum >> 32);
    }
}

void SoundMixer::Voice::render(std::span<float> sums, Gain& heard, Gain goal) const {
    if (format_.bits == 16)
        return format_.channels == 2 ? renderAs<int16_t, 2>(sums, heard, goal)
                                     : renderAs<int16_t, 1>(sums, heard, goal);
    return format_.channels == 2 ? renderAs<uint8_t, 2>(sums, heard, goal)
                                 : renderAs<uint8_t, 1>(sums, heard, goal);
}

void SoundMixer::Voice::advance(size_t outputFrames) {
    if (!playing_) return;
    const uint64_t eachStep = step();
    const uint64_t partial = (eachStep & 0xFFFFFFFF) * outputFrames + fraction_;
    frame_ += static_cast<size_t>((eachStep >> 32) * outputFrames + (partial >> 32));
    fraction_ = static_cast<uint32_t>(partial);
    if (frame_ < frames()) return;
    if (looping_) {
        frame_ %= frames();
    } else {
        playing_ = false;
        frame_ = 0, fraction_ = 0;
    }
}

void SoundMixer::Shared::advance(size_t frames) {
    for (Voice* voice : voices) voice->advance(frames);
}

void SoundMixer::Shared::followClock() {
    const uint64_t now = Clock::get().microseconds();
    if (now <= mixedUntil) return;
    const uint64_t frames = (now - mixedUntil) * static_cast<uint64_t>(rate) / 1'000'000;
    if (frames == 0) return;
    mixedUntil += frames * 1'000'000 / static_cast<uint64_t>(rate);
    advance(frames);
}

void SoundMixer::Shared::addTails() {
    const auto count = static_cast<std::ptrdiff_t>(std::min(tails.size(), sums.size()));
    std::transform(tails.begin(), tails.begin() + count, sums.begin(), sums.begin(), std::plus());
    tails.erase(tails.begin(), tails.begin() + count);
}

void SoundMixer::Shared::mix(std::span<int16_t> samples) {
    while (!samples.empty()) {
        const size_t count = std::min<size_t>(samples.size(), 2 * chunkLength);
        sums.assign(count, 0);
        addTails();
        for (Voice* voice : voices) voice->addTo(sums);
        advance(count / 2);
        std::transform(sums.begin(), sums.end(), samples.begin(), limited);
        samples = samples.subspan(count);
    }
}

SoundMixer::SoundMixer(int rate) : shared_(std::make_shared<Shared>()) { shared_->rate = rate; }
SoundMixer::~SoundMixer() = default;

int SoundMixer::rate() const { return shared_->rate; }

bool SoundMixer::open(int rate) {
    const std::lock_guard lock(shared_->mutex);
    shared_->rate = std::clamp(rate, 8000, 48000);
    shared_->silent = false;
    return true;
}

std::unique_ptr<SoundVoice> SoundMixer::createVoice(const VoiceFormat& format, size_t bytes) {
    const bool known = (format.channels == 1 || format.channels == 2) &&
                       (format.bits == 8 || format.bits == 16) && format.rate >= 100 &&
                       format.rate <= 100000;
    if (!known || bytes < format.frameBytes()) return nullptr;
    bytes -= bytes % format.frameBytes();
    const uint8_t silence = format.bits == 8 ? 128 : 0;
    return std::make_unique<Voice>(shared_, format,
                                   std::make_shared<std::vector<uint8_t>>(bytes, silence));
}

void SoundMixer::mix(std::span<int16_t> samples) {
    const std::lock_guard lock(shared_->mutex);
    shared_->mix(samples);
}

void SoundMixer::runSilently() {
    const std::lock_guard lock(shared_->mutex);
    if (!shared_->silent) shared_->mixedUntil = Clock::get().microseconds();
    shared_->silent = true;
}

namespace {

class SdlSound final : public SoundMixer {
public:
    ~SdlSound() override { close(); }

    bool open(int wanted) override {
        close();
        SoundMixer::open(wanted);
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
            SDL_AudioSpec spec{};
            spec.freq = rate();
            spec.format = AUDIO_S16SYS;
            spec.channels = 2;
            spec.samples = 512;
            spec.userdata = this;
            spec.callback = [](void* self, Uint8* bytes, int count) {
                static_cast<SdlSound*>(self)->mix(
                    {reinterpret_cast<int16_t*>(bytes), static_cast<size_t>(count) / 2});
            };
            card_ = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
            if (card_ == 0) SDL_QuitSubSystem(SDL_INIT_AUDIO);
        }
        if (card_ == 0) {
            runSilently();
            return false;
        }
        SDL_PauseAudioDevice(card_, 0);
        return true;
    }

    void close() override {
        if (card_ == 0) return;
        SDL_CloseAudioDevice(card_);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        card_ = 0;
    }

private:
    SDL_AudioDeviceID card_ = 0;
};

}  // namespace

DirectSound& DirectSound::real() {
    // Exit hooks may still stop sounds: it is never destroyed.
    static SdlSound& card = *new SdlSound;
    return card;
}
