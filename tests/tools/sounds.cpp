// Sounds as our tools make them, heard through the game's decoder.
#include "tools/formats/files.h"
#include "tools/paint/loudness.h"
#include "tools/paint/score.h"
#include "tools/paint/speech.h"
#include "tools/paint/synth.h"
#include "Wbx/audiostream.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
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

TEST(Loudness, IsThatOfTheStandardsTone) {
    const struct {
        float hertz, lufs;
    } cases[] = {{997, -3.0f}, {60, -6.6f}, {3000, 0.1f}};  // of one loudspeaker's full scale
    for (const auto& row : cases) {
        std::vector<float> wave;
        for (int i = 0; i < 3 * make::sampleRate; i++) {
            wave.push_back(std::sin(6.2831853f * row.hertz * float(i) / make::sampleRate));
            wave.push_back(0);
        }
        EXPECT_NEAR(make::loudnessOf(wave, 2, make::Heard::asWhole), row.lufs, 0.15f) << row.hertz;
        // A pause changes nothing.
        wave.resize(wave.size() * 2);
        EXPECT_NEAR(make::loudnessOf(wave, 2, make::Heard::asWhole), row.lufs, 0.5f) << row.hertz;
    }
}

TEST(Synth, EverySoundIsAsLoudAsItsRecipeSaysAndLoopsDoNotClick) {
    for (const make::Recipe& recipe : make::recipes())
        for (int take = 0; take < make::takesOf(recipe); take++)
            for (const int channels : {1, 2}) {
                const std::string name = make::takeName(recipe, take);
                const make::Samples samples =
                    decode(make::packCompressed(make::play(recipe, channels, take), channels));
                EXPECT_NEAR(make::loudnessOf(samples, channels, make::Heard::atItsLoudest),
                            recipe.lufs, 0.3f)
                    << name;
                const auto [lowest, highest] = std::ranges::minmax(samples);
                EXPECT_LT(std::max(-lowest, int{highest}), 32600) << name;
                // It starts and ends next to silence.
                EXPECT_LT(std::abs(samples.front()), highest / 8 + 50) << name;
                EXPECT_LT(std::abs(samples.back()), highest / 4 + 50) << name;
            }
}

TEST(Synth, HitsAreHeardAboveBeamsAndBeamsAboveBeeps) {
    constexpr std::string_view hits[] = {"hitfield", "hithull", "hitfieli", "hithulli",
                                         "blasts",   "blastm",  "blastl"};
    constexpr std::string_view beams[] = {"phasera", "phaserc", "phaserd", "phaserm", "assault"};
    constexpr std::string_view beeps[] = {"beep", "click", "tick", "press", "choose"};
    constexpr float clearly = 2.5f;
    const auto loudness = [](std::string_view name) {
        const auto recipe = std::ranges::find(make::recipes(), name, &make::Recipe::name);
        return make::loudnessOf(make::play(*recipe, 1), 1, make::Heard::atItsLoudest);
    };
    const auto quietest = [&](auto& names) {
        return loudness(std::ranges::min(names, {}, loudness));
    };
    const auto loudest = [&](auto& names) {
        return loudness(std::ranges::max(names, {}, loudness));
    };
    EXPECT_GT(quietest(hits), loudest(beams) + clearly);
    EXPECT_GT(quietest(beams), loudest(beeps) + clearly);
}

// The rest hears what the build made beside these tests.

TEST(Music, EverySongIsAsLoudAsItsScoreSaysAndLiesUnderTheVoices) {
    if (!std::filesystem::exists("data/music")) GTEST_SKIP() << "the world isn't built";
    for (const make::Song& song : make::composeSongs()) {
        make::Samples heard;
        for (int part = 0; part < song.parts; part++) {
            const std::string name = std::string(song.name) + static_cast<char>('a' + part);
            const auto samples =
                decode(make::toBytes(make::readText("data/music/" + name + ".scm")));
            heard.insert(heard.end(), samples.begin(), samples.end());
        }
        const float lufs = make::loudnessOf(heard, 2, make::Heard::asWhole);
        EXPECT_NEAR(lufs, song.lufs, 0.3f) << song.name;
        EXPECT_LT(lufs, make::spokenLufs - 1) << song.name;
    }
}

TEST(Speech, EveryLineIsAsLoudAsTheOthers) {
    if (!std::filesystem::exists("data/voice")) GTEST_SKIP() << "made without a synthesiser";
    for (const auto& file : std::filesystem::directory_iterator("data/voice")) {
        const std::string packed = make::readText(file.path());
        EXPECT_NEAR(make::loudnessOf(decode(make::toBytes(packed)), 1, make::Heard::asWhole),
                    make::spokenLufs, 0.3f)
            << file.path();
    }
}
