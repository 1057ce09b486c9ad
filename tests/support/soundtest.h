// The game's sound on a mixer that a test listens to, with files of the test's own.
//
//     folder.put("tone.raw", samples(5000));
//     soundPlay(load("tone.raw", 0), 0, soundFullVolume);
//     EXPECT_EQ(frame()[0], 1);
#pragma once

#include "game/core/events.h"
#include "game/core/files.h"
#include "game/sound/audiofiles.h"
#include "game/sound/soundlib.h"
#include "game/sound/voices.h"
#include "platform/directsound.h"
#include "platform/fakes.h"
#include "tests/support/datafolder.h"

#include <cstring>
#include <gtest/gtest.h>
#include <vector>

// 16-bit samples that count up, so that each tells where it comes from.
inline std::vector<uint8_t> samples(size_t frames, int first = 1) {
    std::vector<uint8_t> bytes(frames * 2);
    for (size_t i = 0; i < frames; ++i) {
        const auto value = static_cast<int16_t>(first + static_cast<int>(i % 20000));
        std::memcpy(&bytes[2 * i], &value, 2);
    }
    return bytes;
}

// The same sample again and again.
inline std::vector<uint8_t> tone(int16_t value, size_t frames) {
    std::vector<uint8_t> bytes(frames * 2);
    for (size_t i = 0; i < frames; ++i) std::memcpy(&bytes[2 * i], &value, 2);
    return bytes;
}

class SoundTest : public testing::Test {
protected:
    static constexpr int ringBuffers = 4, bufferSize = 4096, ringSize = ringBuffers * bufferSize;
    static constexpr size_t frameLength = 735;  // samples; a thirtieth of a second

    SoundTest() {
        EXPECT_EQ(soundInit(-1, ringBuffers, bufferSize, bufferSize, 22050), 0);
        dbSetMainDatabase(folder.database);
        soundSetNameHook(mainResolvePathText);
        audioFileHooksInstall(soundFileFallback);
    }
    ~SoundTest() override { soundClose(); }

    // What is heard in one frame of the game, left and right in turn.
    std::vector<int16_t> frame() {
        std::vector<int16_t> heard(2 * frameLength);
        mixer.mix(heard);
        clock.advance(33);
        soundServiceAll();
        sfxVoiceService();
        eventRunDue();
        return heard;
    }
    std::vector<int16_t> frames(int count) {
        std::vector<int16_t> heard;
        for (int i = 0; i < count; ++i) {
            const auto more = frame();
            heard.insert(heard.end(), more.begin(), more.end());
        }
        return heard;
    }
    Sound* load(const char* name, unsigned mode, unsigned format = sound16Bit) {
        Sound* sound = soundAllocate(mode, format);
        EXPECT_EQ(soundLoad(sound, name), 0) << name;
        return sound;
    }

    OpenDataFolder folder;
    FakeClock clock;
    Installed<Clock> installedClock{clock};
    SoundMixer mixer;
    Installed<DirectSound> installedMixer{mixer};
};
