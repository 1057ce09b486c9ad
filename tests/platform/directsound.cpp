#include "platform/directsound.h"

#include "platform/fakes.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

std::unique_ptr<SoundVoice> voiceOf(DirectSound& card, const std::vector<int16_t>& samples,
                                    VoiceFormat format = {}) {
    auto voice = card.createVoice(format, samples.size() * 2);
    voice->write(0, {reinterpret_cast<const uint8_t*>(samples.data()), samples.size() * 2});
    return voice;
}

std::vector<int16_t> mixed(SoundMixer& mixer, size_t frames) {
    std::vector<int16_t> samples(2 * frames);
    mixer.mix(samples);
    return samples;
}

}  // namespace

TEST(SoundMixer, PlaysOnceToTheEndAndStopsAtTheStart) {
    SoundMixer mixer;
    const auto voice = voiceOf(mixer, {100, 200, 300, 400});
    voice->play(false);
    EXPECT_EQ(mixed(mixer, 3), (std::vector<int16_t>{100, 100, 200, 200, 300, 300}));
    EXPECT_EQ(voice->playPosition(), 6u);
    EXPECT_EQ(mixed(mixer, 3), (std::vector<int16_t>{400, 400, 0, 0, 0, 0}));
    EXPECT_FALSE(voice->isPlaying());
    EXPECT_EQ(voice->playPosition(), 0u);
}

TEST(SoundMixer, ARingGoesRoundAndTakesNewDataBehindThePlayPosition) {
    SoundMixer mixer;
    const auto voice = voiceOf(mixer, {1, 2, 3, 4});
    voice->play(true);
    EXPECT_EQ(mixed(mixer, 6)[10], 2);
    const int16_t fresh[] = {30, 10};
    voice->write(4, {reinterpret_cast<const uint8_t*>(fresh), 2});
    voice->write(6, {reinterpret_cast<const uint8_t*>(fresh), 4});  // round the end
    EXPECT_EQ(mixed(mixer, 4), (std::vector<int16_t>{30, 30, 30, 30, 10, 10, 2, 2}));
    voice->setPlayPosition(5);
    EXPECT_EQ(voice->playPosition(), 4u);
}

TEST(SoundMixer, VolumePanAndFrequencyAreHeard) {
    SoundMixer mixer;
    const std::vector<int16_t> tone(4000, 10000);
    const struct {
        int volume, pan, left, right;
    } cases[] = {{0, 0, 10000, 10000},    {-600, 0, 5012, 5012}, {soundSilent, 0, 0, 0},
                 {0, -10000, 10000, 0},   {0, 10000, 0, 10000},  {0, 600, 5012, 10000},
                 {-600, -2000, 5012, 501}};
    for (const auto& row : cases) {
        const auto voice = voiceOf(mixer, tone);
        voice->setVolume(row.volume);
        voice->setPan(row.pan);
        voice->play(false);
        const auto heard = mixed(mixer, 100);
        EXPECT_NEAR(heard[198], row.left, 1) << row.volume << " " << row.pan;
        EXPECT_NEAR(heard[199], row.right, 1) << row.volume << " " << row.pan;
    }
    const auto voice = voiceOf(mixer, tone);
    voice->play(false);
    voice->setFrequency(44100);
    mixed(mixer, 1000);
    EXPECT_EQ(voice->playPosition(), 4000u);
    const auto stereo = voiceOf(mixer, {1000, 2000, 1000, 2000}, {2, 16, 22050});
    voice->stop();
    mixed(mixer, 100);
    stereo->play(true);
    EXPECT_EQ(mixed(mixer, 1), (std::vector<int16_t>{1000, 2000}));
}

TEST(SoundMixer, NeitherClicksNorClips) {
    SoundMixer mixer;
    std::vector<int16_t> wave(22050);
    for (size_t i = 0; i < wave.size(); ++i)
        wave[i] = static_cast<int16_t>(20000 * std::sin(static_cast<double>(i) * 0.01));
    const auto voice = voiceOf(mixer, wave);
    voice->play(true);
    auto all = mixed(mixer, 600);
    const auto goOn = [&](size_t frames) {
        const auto more = mixed(mixer, frames);
        all.insert(all.end(), more.begin(), more.end());
    };
    voice->setVolume(-3000), goOn(300);
    voice->setVolume(0), goOn(300);
    voice->stop(), goOn(300);
    voice->play(true), goOn(300);
    for (size_t i = 2; i < all.size(); ++i) ASSERT_LT(std::abs(all[i] - all[i - 2]), 600) << i;

    const auto loud = voiceOf(mixer, std::vector<int16_t>(500, 30000));
    const auto louder = loud->duplicate();
    voice->stop(), mixed(mixer, 100);
    loud->play(true), louder->play(true);
    for (const int16_t sample : mixed(mixer, 100)) ASSERT_GT(sample, 20000);
}

TEST(SoundMixer, WithoutACardPositionsFollowTheClock) {
    FakeClock clock;
    const Installed<Clock> installed(clock);
    SoundMixer mixer;
    mixer.runSilently();
    const auto voice = voiceOf(mixer, std::vector<int16_t>(22050, 1));
    voice->play(false);
    clock.advance(500);
    EXPECT_NEAR(static_cast<double>(voice->playPosition()), 22050, 4);
    clock.advance(600);
    EXPECT_FALSE(voice->isPlaying());
    EXPECT_EQ(mixer.createVoice({1, 12, 22050}, 100), nullptr);
    EXPECT_EQ(mixer.createVoice({}, 0), nullptr);
}
