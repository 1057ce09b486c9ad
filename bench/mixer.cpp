// What sound costs: 64 voices of all kinds must take less than 2 % of one core.
#include "platform/directsound.h"

#include <benchmark/benchmark.h>

#include <vector>

static void mixer64Voices(benchmark::State& state) {
    SoundMixer mixer;
    std::vector<std::unique_ptr<SoundVoice>> voices;
    for (int i = 0; i < 64; ++i) {
        const VoiceFormat format{1 + i % 2, i % 4 == 3 ? 8 : 16, i % 3 == 0 ? 11025 : 22050};
        voices.push_back(mixer.createVoice(format, 40000));
        std::vector<uint8_t> data(40000);
        for (size_t at = 0; at < data.size(); ++at) data[at] = static_cast<uint8_t>(at * 7);
        voices.back()->write(0, data);
        voices.back()->setVolume(-100 * i);
        voices.back()->setPan(300 * (i - 32));
        if (i % 5 == 0) voices.back()->setFrequency(20000 + 100 * i);
        voices.back()->play(true);
    }
    std::vector<int16_t> tenthOfASecond(2 * 2205);
    for (auto _ : state) mixer.mix(tenthOfASecond);
    state.counters["percent of a core"] = benchmark::Counter(
        10.0, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(mixer64Voices)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
