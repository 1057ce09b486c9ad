// Sounds as our tools make them, heard through the game's decoder.
#include "tools/paint/synth.h"
#include "Wbx/audiostream.h"

#include <gtest/gtest.h>

namespace {

make::Samples decode(const Bytes& packed) {
    ByteReader reader(packed);
    AudioStreamHeader header;
    const AudioStreamPtr stream = audioStreamOpen(
        [&](void* buffer, size_t count) {
            const auto bytes = reader.bytes(std::min(count, reader.remaining()));
            std::copy(bytes.begin(), bytes.end(), static_cast<uint8_t*>(buffer));
            return bytes.size();
        },
        header);
    make::Samples samples(header.sampleCount);
    const size_t bytes = samples.size() * 2;
    EXPECT_EQ(audioStreamRead(stream.get(), samples.data(), bytes), bytes);
    return samples;
}

int largestStep(const make::Samples& samples) {
    int largest = 0;
    for (size_t i = 1; i < samples.size(); i++)
        largest = std::max(largest, std::abs(samples[i] - samples[i - 1]));
    return largest;
}

}  // namespace

TEST(PackCompressed, LosesLittleAndNeverWraps) {
    // The loudest samples, next to silence and a whisper.
    make::Samples samples(1500);
    for (size_t i = 0; i < 512; i++) samples[i] = i % 2 ? 32767 : -32768;
    for (size_t i = 1024; i < samples.size(); i++) samples[i] = static_cast<int16_t>(i % 5);
    const make::Samples heard = decode(make::packCompressed(samples, 1, 8));
    ASSERT_EQ(heard.size(), samples.size());
    for (size_t i = 0; i < samples.size(); i++) {
        const int allowed = i < 512 ? 32768 / 127 : 0;
        ASSERT_NEAR(heard[i], samples[i], allowed) << i;
    }
}

TEST(Synth, HeldSoundsLoopWithoutAClickAndNothingClips) {
    for (const make::Recipe& recipe : make::recipes()) {
        const make::Samples samples = make::play(recipe, 1);
        const auto [quietest, loudest] = std::ranges::minmax(samples);
        EXPECT_LT(std::max(-quietest, int{loudest}), 32767) << recipe.name;
        EXPECT_GT(loudest, 4000) << recipe.name;
        if (recipe.fall > 0) {
            EXPECT_LT(std::abs(samples.back()), 200) << recipe.name;
        } else {
            EXPECT_LE(std::abs(samples.back() - samples.front()), largestStep(samples))
                << recipe.name;
        }
    }
}
