// What sound costs: 62 sounds at once, a third of them in a fade, and two streams must take less
// than 2 % of one core, with all that the sound library does for them.
#include "bench/limits.h"
#include "game/sound/soundlib.h"
#include "platform/directsound.h"
#include "platform/fakes.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

constexpr int rate = 22050, frameRate = 60;

// A file of noise, which one reader after another reads from its start.
struct NoiseFile {
    explicit NoiseFile(size_t size) : bytes(size) {
        for (size_t i = 0; i < size; ++i) bytes[i] = static_cast<uint8_t>(i * i * 7 >> 8);
    }
    SoundIoHooks hooks() {
        const auto seek = [this](intptr_t, int offset, int) {
            at = static_cast<size_t>(offset);
            return offset;
        };
        const auto read = [this](intptr_t, std::span<uint8_t> to) {
            const size_t count = std::min(to.size(), bytes.size() - at);
            std::memcpy(to.data(), bytes.data() + at, count);
            at += count;
            return static_cast<int>(count);
        };
        return {.open = [this](std::string_view, int) -> intptr_t { return at = 0, 1; },
                .close = [](intptr_t) {},
                .read = read,
                .write = {},
                .seek = seek,
                .tell = [this](intptr_t) { return static_cast<int>(at); },
                .length = [this](intptr_t) { return static_cast<int>(bytes.size()); }};
    }

    std::vector<uint8_t> bytes;
    size_t at = 0;
};

void start(NoiseFile& file, unsigned mode, int number) {
    Sound* sound = soundAllocate(mode | soundLoopForever, sound16Bit | soundPanControl);
    soundSetIoHooks(sound, file.hooks());
    if (number % 2) soundSetFormat(sound, 3);
    soundLoad(sound, "");
    soundPlay(sound, 0, 600 * number);
    soundPan(sound, 1000 * number);
    if (number % 5 == 0) soundSetFrequency(sound, 20000 + 100 * number);
    if (number % 3 == 0) soundFade(sound, 1'000'000, 20000, false);
}

}  // namespace

int main() {
    bench::Limits limits;
    FakeClock clock;
    const Installed<Clock> installedClock(clock);
    SoundMixer mixer;
    const Installed<DirectSound> installedMixer(mixer);
    limits.require("sound starts", soundInit(-1, 8, 16384, 16384, rate) == 0);
    NoiseFile effect(40000), music(1'000'000), voice(500'000);
    for (int i = 0; i < 62; ++i) start(effect, soundLoadedWhole, i);
    start(music, soundStreamed, 51);
    start(voice, soundStreamed, 52);

    std::vector<int16_t> heard(size_t{2} * rate / frameRate);
    const double time = bench::bestOf(30, [&] {
        for (int frame = 0; frame < frameRate; ++frame) {
            mixer.mix(heard);
            clock.advance(1000 / frameRate);
            soundServiceAll();
        }
    });
    limits.atMost("per cent of one core", time / 10, 2);
    limits.require("something is heard", std::ranges::max(heard) > 0);
    soundClose();
    return limits.exitCode();
}
