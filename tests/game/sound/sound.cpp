#include "game/core/clock.h"
#include "game/core/events.h"
#include "game/core/files.h"
#include "game/core/gamestate.h"
#include "game/script/interpret.h"
#include "game/sound/audiofiles.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "game/sound/voiceclip.h"
#include "game/sound/voices.h"
#include "platform/directsound.h"
#include "platform/fakes.h"
#include "tests/support/datafolder.h"
#include "tests/support/script.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

constexpr int ringBuffers = 4, bufferSize = 4096, ringSize = ringBuffers * bufferSize;

std::vector<uint8_t> samples(size_t frames, int16_t first = 1) {
    std::vector<uint8_t> bytes(frames * 2);
    for (size_t i = 0; i < frames; ++i) {
        const auto value = static_cast<int16_t>(first + static_cast<int>(i % 20000));
        std::memcpy(&bytes[2 * i], &value, 2);
    }
    return bytes;
}

// Frames of 735 samples each, a thirtieth of a second.
class Sounds : public testing::Test {
protected:
    Sounds() {
        EXPECT_EQ(soundInit(-1, ringBuffers, bufferSize, bufferSize, 22050), 0);
        dbSetMainDatabase(dbOpen(std::nullopt, "", ""));
        audioFileHooksInstall(soundFileFallback);
    }
    ~Sounds() override {
        soundClose();
        dbCloseAll();
    }

    std::vector<int16_t> frame() {
        std::vector<int16_t> heard(2 * 735);
        mixer.mix(heard);
        clock.advance(33);
        soundServiceAll();
        sfxVoiceService();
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

    DataFolder folder;
    FakeClock clock;
    Installed<Clock> installedClock{clock};
    SoundMixer mixer;
    Installed<DirectSound> installedMixer{mixer};
};

}  // namespace

TEST_F(Sounds, AStreamPlaysEveryByteOnceAndEnds) {
    const size_t length = 30000;  // frames: nearly four rings
    folder.put("long.raw", samples(length));
    Sound* sound = load("long.raw", soundStreamed);
    const Ref<Sound> alive(sound);
    int ends = 0;
    soundSetStopCallback(sound, [&ends](int reason) { ends += reason; });
    soundPlay(sound, 0, soundFullVolume);
    const auto heard = frames(50);
    for (size_t i = 0; i < length; ++i)
        ASSERT_EQ(heard[2 * i], 1 + static_cast<int>(i % 20000)) << i;
    for (size_t i = length; i < heard.size() / 2; ++i) ASSERT_EQ(heard[2 * i], 0) << i;
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(alive && soundIsEnded(sound));
    // It plays again from its start.
    soundPlay(sound, 0, -1);
    EXPECT_EQ(frame()[0], 1);
}

TEST_F(Sounds, APausedStreamGoesOnWhereItWas) {
    folder.put("long.raw", samples(60000));
    Sound* sound = load("long.raw", soundStreamed);
    soundPlay(sound, 0, soundFullVolume);
    frames(20);
    soundPauseAll();
    const auto silent = frames(5);
    EXPECT_EQ(silent.back(), 0);
    soundResumeAll();
    const auto heard = frames(30);
    for (size_t i = 64; i + 1 < heard.size() / 2; ++i)
        ASSERT_EQ(heard[2 * i], 1 + static_cast<int>((20 * 735 + i) % 20000)) << i;
    // And where it is told to go.
    soundSetPosition(sound, 2 * 45000);
    EXPECT_EQ(frame()[200], 1 + (45000 + 100) % 20000);
}

TEST_F(Sounds, FadesReachTheirTargetAndTellTheEnd) {
    folder.put("tone.raw", std::vector<uint8_t>(44100, 10));
    Sound* sound = load("tone.raw", soundLoopForever);
    soundPlay(sound, 0, soundFullVolume);
    EXPECT_EQ(soundFade(sound, 1000, 0, true), 0);
    frames(45);  // 1.5 s
    EXPECT_TRUE(soundIsFading(sound));
    frames(10);
    EXPECT_TRUE(soundIsPaused(sound));
    EXPECT_EQ(soundGetVolume(sound), soundFullVolume);
    soundResume(sound);
    // A small change takes its time, no time is at once.
    soundVolume(sound, 20);
    soundFade(sound, 1000, 0, false);
    frames(40);
    EXPECT_FALSE(soundIsPlaying(sound));
    soundPlay(sound, 0, 1000);
    soundFade(sound, 0, 0, false);
    EXPECT_FALSE(soundIsPlaying(sound));
    // A stop that fades frees a sound that was to go when done.
    const Ref<Sound> once(load("tone.raw", soundLoopForever | soundDeleteWhenDone));
    soundPlay(once.get(), 0, soundFullVolume);
    soundStop(once.get(), 500);
    frames(40);
    EXPECT_FALSE(once);
}

TEST_F(Sounds, OperationsNameWhatIsWrong) {
    EXPECT_EQ(soundPlay(nullptr, 0, -1), 22);
    Sound* sound = soundAllocate(0, 0);
    EXPECT_EQ(soundPlay(sound, 0, -1), 22);
    EXPECT_EQ(soundLoad(sound, "nowhere.raw"), 25);
    EXPECT_EQ(soundGetErrorText(), "sound: file not found");
    folder.put("short.raw", samples(10));
    soundLoad(sound, "short.raw");
    EXPECT_EQ(soundStop(sound, 0), 27);
    EXPECT_EQ(soundResume(sound), 29);
    EXPECT_EQ(soundGetErrorText(40), "sound: unknown error");
    EXPECT_EQ(sfxVolumeToAttenuation(0), -9999);
    EXPECT_EQ(sfxVolumeToAttenuation(99999), 0);
    EXPECT_EQ(sfxAttenuationToVolume(-999), 16352);
    soundClose();
    EXPECT_EQ(soundAllocate(0, 0), nullptr);
    EXPECT_EQ(soundGetErrorText(), "sound: not initialized");
}

TEST_F(Sounds, TheTableChoosesByQualityAndCountsWhatPlays) {
    folder.put("sounds.dat",
               R"(# name:low:med:high:detail:alternate:stream:min:max:number:v1:v2:file:percent
WEAPONS_COW:1:2:4:DETAIL_LOW:NO_ALTERNATE:NOMEMSTREAM:100:4000:3:0.5:0.25:cow:80:calf:50
WEAPONS_TRACTOR:1:1:1:DETAIL_HIGH:WEAPONS_COW:NOMEMSTREAM:1:2:3:4:5:cow:100
WEAPONS_WEB:1:1:1:DETAIL_HIGH:WEAPONS_QCB:NOMEMSTREAM:1:2:3:4:5:cow:100
WEAPONS_QCB:1:1:1:DETAIL_HIGH:WEAPONS_WEB:NOMEMSTREAM:1:2:3:4:5:cow:100
WEAPONS_GDDS:1:1
)");
    folder.put("cow.efx", samples(5000));
    ASSERT_EQ(sfxLoadTables(), sfxDone);
    const int cow = sfxIdFromName("WEAPONS_COW"), tractor = sfxIdFromName("WEAPONS_TRACTOR");
    EXPECT_EQ(cow, 65);
    EXPECT_EQ(sfxIdFromName("weapons_cow"), 72);
    EXPECT_EQ(sfxGetVariantCount(cow), 2);
    EXPECT_EQ(sfxResolveId(tractor), cow);
    EXPECT_EQ(sfxResolveId(sfxIdFromName("WEAPONS_WEB")), sfxNone);  // they name each other

    EXPECT_EQ(sfxPreloadId(tractor, soundLoadedWhole, sound16Bit), sfxAlternate);
    ASSERT_EQ(sfxInstances(cow).size(), 2u);
    sfxSetSetting(sfxSoundVolume, 20000);
    sfxSetSetting(sfxMostSounds, 1);
    Sound* first = sfxPlayAt({}, cow, false);
    ASSERT_NE(first, nullptr);
    EXPECT_EQ(sfxPlayingCount(), 1);
    EXPECT_EQ(sfxStart(first, 0, -1), 0);  // the same sound again is not one more
    EXPECT_EQ(sfxPlayingCount(), 1);
    Sound* second = sfxInstances(cow)[first == sfxInstances(cow)[0].sound.get()].sound.get();
    EXPECT_EQ(second ? sfxStart(second, 0, -1) : 32, 32);
    frames(10);
    EXPECT_EQ(sfxPlayingCount(), 0);
    sfxReleaseId(tractor);
    EXPECT_TRUE(sfxInstances(cow).empty());
}

TEST_F(Sounds, TheCrewInterruptsWaitsAndTellsTheScript) {
    scriptTestStart();
    const Script script(R"(
        var ends  var refused
        proc ended(value) { ends = ends + 1 }
        proc begins(speakers) { return speakers == 1 }
    )");
    const auto say = [&](unsigned type, int speakers, double duration, int priority) {
        VoiceLine line;
        line.type = type;
        line.speakers = speakers;
        line.fileName = "nofile";
        line.duration = duration;
        line.priority = priority;
        line.owner = type == voiceDialogue ? script.program() : nullptr;
        line.endProcedure = script.number("ended");
        line.startProcedure = script.number("begins");
        return sfxQueueVoice(line);
    };
    // Without sound only scripts' lines are taken, and they end all the same.
    EXPECT_EQ(say(voiceReport, crewHelm, 1, 5), -1);
    EXPECT_EQ(say(voiceDialogue, crewCaptain, 1, 0), 0);
    EXPECT_EQ(say(voiceDialogue, crewCaptain, 1, 0), 0);  // waits for the first
    EXPECT_EQ(say(voiceDialogue, crewHelm, 1, 0), 0);     // the script doesn't want it
    frames(40);
    EXPECT_EQ(script.global(0), 1);
    frames(40);
    EXPECT_EQ(script.global(0), 2);
    frames(40);
    EXPECT_EQ(script.global(0), 2);
    interpretFreeAll();
}

TEST_F(Sounds, AClipAlwaysTellsItsEndOnce) {
    folder.put("line.raw", samples(11025));
    voiceInit();
    int ends = 0;
    const auto ended = [&ends] { ++ends; };
    EXPECT_FALSE(voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 5, ended));
    mainBeginMission();
    EXPECT_TRUE(voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 5, ended));
    EXPECT_FALSE(voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 5, ended));
    frames(20);
    EXPECT_EQ(ends, 1);
    // One that can't be found lasts two seconds, and its end may start the next.
    EXPECT_TRUE(voicePlay("none.raw", nullptr, soundStreamed, sound16Bit, 5, [&] {
        ++ends;
        voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 5, ended);
    }));
    for (int i = 0; i < 100; ++i) frame(), eventRunDue();
    EXPECT_EQ(ends, 3);
}
