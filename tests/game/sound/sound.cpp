#include "tools/formats/sound.h"

#include "game/core/bridge.h"
#include "game/core/gamestate.h"
#include "game/script/interpret.h"
#include "game/sound/attenuation.h"
#include "game/sound/sfx.h"
#include "game/sound/voiceclip.h"
#include "tests/support/script.h"
#include "tests/support/soundtest.h"
#include "tools/formats/archive.h"

#include <algorithm>

namespace {

using Sounds = SoundTest;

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
    soundDeleteAll();  // which calls back, while there is still something to count with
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

TEST_F(Sounds, WhatIsStartedInTheMiddleOfAFadeIsHeard) {
    folder.put("tone.raw", tone(10000, 5000));
    Sound* sound = load("tone.raw", soundLoopForever);
    const auto levelNow = [this] { return frame().back(); };
    soundPlay(sound, 0, soundFullVolume);
    soundStop(sound, 1000);
    frames(20);
    EXPECT_LT(levelNow(), 7000);
    soundPlay(sound, 0, -1);
    frames(60);
    EXPECT_EQ(levelNow(), 10000);
    // Stopped while it comes up, it is whole the next time.
    soundPlay(sound, 1000, 32767);
    frames(5);
    soundStop(sound, 0);
    soundPlay(sound, 0, -1);
    frame();
    EXPECT_EQ(levelNow(), 10000);
    // Paused while it falls silent, it doesn't come back.
    soundStop(sound, 500);
    soundPauseAll();
    frames(40);
    soundResumeAll();
    EXPECT_FALSE(soundIsPlaying(sound) || soundIsPaused(sound));
}

TEST_F(Sounds, NothingIsCutOffWithAClick) {
    folder.put("tone.raw", tone(10000, 5000));
    const auto expectSmooth = [this](const char* what, const auto& change) {
        const Ref<Sound> sound(load("tone.raw", soundLoopForever));
        soundPlay(sound.get(), 0, soundFullVolume);
        auto heard = frames(2);
        change(sound.get());
        const auto after = frames(2);
        heard.insert(heard.end(), after.begin(), after.end());
        for (size_t i = 2; i < heard.size(); ++i)
            ASSERT_LT(std::abs(heard[i] - heard[i - 2]), 400) << what << " " << i;
        if (sound) soundDelete(sound.get());
        frame();
    };
    expectSmooth("deleted", soundDelete);
    expectSmooth("stopped", [](Sound* sound) { soundStop(sound, 0); });
    expectSmooth("stopped and resumed", [](Sound* sound) {
        soundPause(sound);
        soundResume(sound);
    });
    expectSmooth("faded out and paused", [](Sound* sound) { soundFade(sound, 0, 0, true); });
}

TEST_F(Sounds, StreamsLoopAsOftenAsTheyShall) {
    folder.put("long.raw", samples(20000));
    const struct {
        int count, start, length;
        int begun;     // how often it began anew
        size_t heard;  // samples
    } cases[] = {
        {2, 100, 10000, 2, 20000 + 2 * 10000},
        {0, 0, 15000, 0, 20000},
        {1, 30000, 100, 1, 20000},  // behind the end
        {-1, 5000, 0, 1, 5000},     // an empty loop, which nobody could play
    };
    for (const auto& row : cases) {
        Sound* sound = soundAllocate(soundStreamed, sound16Bit);
        int begun = 0, ended = 0;
        soundSetStopCallback(sound, [&](int reason) { ++(reason == 1024 ? begun : ended); });
        soundSetLoopPoints(sound, row.count, row.start, row.length);
        ASSERT_EQ(soundLoad(sound, "long.raw"), 0);
        soundPlay(sound, 0, soundFullVolume);
        const auto heard = frames(60);
        const auto sounding =
            static_cast<size_t>(std::ranges::count_if(heard, std::identity())) / 2;
        EXPECT_EQ(begun, row.begun) << row.start;
        EXPECT_EQ(sounding, row.heard) << row.start;
        EXPECT_EQ(ended, 1) << row.start;
        soundDelete(sound);
    }
}

TEST_F(Sounds, AStreamOfUnknownLengthPlaysToItsLastSample) {
    int left = 20000;
    SoundIoHooks hooks;
    hooks.open = [](std::string_view, int) -> intptr_t { return 1; };
    hooks.close = [](intptr_t) {};
    hooks.length = [](intptr_t) { return 0x7FFFFFFF; };
    hooks.read = [&left](intptr_t, std::span<uint8_t> to) {
        const int count = std::min(left, static_cast<int>(to.size() / 2));
        left -= count;
        std::ranges::copy(samples(static_cast<size_t>(count), 5), to.begin());
        return 2 * count;
    };
    const Ref<Sound> sound(
        soundAllocate(soundStreamed | soundDeleteWhenDone | soundEndsWithData, sound16Bit));
    soundSetIoHooks(sound.get(), hooks);
    ASSERT_EQ(soundLoad(sound.get(), "music"), 0);
    soundPlay(sound.get(), 0, soundFullVolume);
    const auto heard = frames(40);
    EXPECT_EQ(std::ranges::count_if(heard, std::identity()), 2 * 20000);
    EXPECT_FALSE(sound);
}

TEST_F(Sounds, OwnersMayDeleteASoundFromItsCallbacks) {
    folder.put("long.raw", samples(20000));
    folder.put("short.raw", samples(500));
    for (const char* name : {"short.raw", "long.raw"}) {
        for (const bool isStopped : {false, true}) {
            const Ref<Sound> sound(load(name, soundStreamed));
            soundSetLoop(sound.get(), isStopped ? -1 : 0);
            int calls = 0;
            soundSetStopCallback(sound.get(), [&](int) {
                ++calls;
                soundDelete(sound.get());
            });
            soundSetDeleteCallback(sound.get(), [&] { soundDelete(sound.get()); });
            soundPlay(sound.get(), 0, soundFullVolume);
            if (isStopped) soundDelete(sound.get());
            frames(60);
            EXPECT_FALSE(sound) << name;
            EXPECT_EQ(calls, 1) << name;
        }
    }
}

TEST_F(Sounds, CompressedFilesPlayWithTheirLeadIn) {
    make::Samples wave(12000);
    for (size_t i = 0; i < wave.size(); ++i) wave[i] = static_cast<int16_t>(1000 + i % 500);
    ByteWriter file;
    file.text("QELD");
    file.u32be(200);
    for (int i = 0; i < 100; ++i) file.u16le(7);
    file.bytes(make::packCompressed(wave, 1, 16));
    folder.put("sounds/voice.acm", file.data);

    // A file that is cut off, or that says it is far longer than it is, ends all the same.
    std::vector<uint8_t> broken = make::packCompressed(wave, 1, 16);
    broken[7] = 0x20;  // the highest byte of its length
    folder.put("sounds/broken.acm", broken);

    folder.put("sounds.dat", "");
    ASSERT_EQ(sfxLoadTables(), sfxDone);
    constexpr unsigned inMemory = soundLoadedWhole | soundStreamed;
    for (const unsigned mode : {unsigned{soundStreamed}, inMemory, unsigned{soundLoadedWhole}}) {
        const int before = sfxLoadedBytes();
        SoundSlot slot;
        ASSERT_EQ(sfxOpenFile(slot, "voice", mode, sound16Bit, sfxEffect), sfxDone) << mode;
        for (int repeat = 0; repeat < 2; ++repeat) {
            soundPlay(slot.sound.get(), 0, soundFullVolume);
            const auto heard = frames(20);
            for (size_t i = 0; i < wave.size(); ++i)
                ASSERT_EQ(heard[2 * i], i < 100 ? 7 : wave[i]) << mode << " " << i;
            EXPECT_TRUE(soundIsEnded(slot.sound.get()));
        }
        soundDelete(slot.sound.get());
        EXPECT_EQ(sfxLoadedBytes(), before);
    }
    SoundSlot slot;
    ASSERT_EQ(sfxOpenFile(slot, "broken", soundStreamed, sound16Bit, sfxEffect), sfxDone);
    soundPlay(slot.sound.get(), 0, soundFullVolume);
    int seconds = 0;
    for (; soundIsPlaying(slot.sound.get()) && seconds < 100; ++seconds) frames(30);
    EXPECT_LT(seconds, 100);
    EXPECT_EQ(sfxOpenFile(slot, "broken", soundLoadedWhole, sound16Bit, sfxEffect), sfxNotLoaded);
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
    folder.put("sounds/cow.raw", samples(5000));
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
    // What scripts start counts as well.
    folder.put("script.raw", samples(5000));
    sfxStart(load("script.raw", soundDeleteWhenDone), 0, -1);
    EXPECT_EQ(sfxPlayingCount(), 1);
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
    // While scripts stand still nobody is asked, and nothing is lost.
    interpretSetEnabled(0);
    EXPECT_EQ(say(voiceDialogue, crewCaptain, 1, 0), 0);
    frames(40);
    interpretSetEnabled(1);
    frames(40);
    EXPECT_EQ(script.global(0), 3);
    interpretFreeAll();
}

TEST_F(Sounds, ALineNeedsNoSpeakerToBeShown) {
    struct Display : Bridge {
        int hudAddSpokenMessage(std::string_view speaker, std::string_view text) override {
            shown += std::string(speaker) + "/" + std::string(text) + " ";
            return 1;
        }
        std::string shown;
    } display;
    bridgeInstall(&display);
    const auto say = [](const char* speaker, const char* text) {
        VoiceLine line;
        line.type = voiceDialogue;
        line.hudText = speaker;
        line.hudName = text;
        sfxQueueVoice(line);
    };
    say("Helm", "Aye");
    say("", "Three days later");
    say("", "");
    frames(2);
    bridgeInstall(nullptr);
    EXPECT_EQ(display.shown, "Helm/Aye /Three days later ");
}

TEST_F(Sounds, WhoWaitsSpeaksAfterAConversation) {
    struct Display : Bridge {
        int hudAddSpokenMessage(std::string_view speaker, std::string_view) override {
            shown += std::string(speaker) + ' ';
            return 1;
        }
        std::string shown;
    } display;
    bridgeInstall(&display);
    folder.put("sounds.dat", "");
    ASSERT_EQ(sfxLoadTables(), sfxDone);
    const auto say = [](unsigned type, const char* speaker) {
        VoiceLine line;
        line.type = type;
        line.speakers = crewHelm;
        line.hudText = speaker;
        line.duration = 1;
        sfxQueueVoice(line);
    };
    say(voiceDialogue, "Helm");
    frames(2);
    for (const char* const speaker : {"Science", "Medical"}) say(voiceDialogue, speaker);
    say(voiceReport, "Engineer");
    say(voiceAcknowledge, "Weapons");  // of an order that is forgotten by then
    {
        const CrewSilence talk;
        clock.advance(60000);  // in which the game stands still
        const CrewSilence talkInside;
    }
    EXPECT_EQ(display.shown, "Helm ");
    frames(100);
    EXPECT_EQ(display.shown, "Helm Science Medical Engineer ");

    // In a network game everything goes on, and a report grows old.
    {
        const CrewSilence talk;
        say(voiceReport, "Late");
        say(voiceAcknowledge, "Weapons");
        say(voiceDialogue, "Patient");
        frames(200);
    }
    frames(100);
    bridgeInstall(nullptr);
    EXPECT_EQ(display.shown, "Helm Science Medical Engineer Patient ");
}

TEST_F(Sounds, SwitchingSoundOffAndOnLeavesNobodyWaiting) {
    folder.put("sounds.dat",
               "WEAPONS_COW:1:1:1:DETAIL_LOW:NO_ALTERNATE:NOMEMSTREAM:1:2:3:4:5:cow:100\n");
    folder.put("sounds/cow.raw", samples(5000));
    folder.put("voice/line.raw", samples(60000));
    folder.put("clip.raw", samples(60000));
    static int owners;
    owners = 0;
    sfxSetHooks({.loadOwners = [] { ++owners; }, .releaseOwners = [] { --owners; }});
    ASSERT_EQ(sfxLoadTables(), sfxDone);
    const int cow = sfxIdFromName("WEAPONS_COW");
    const auto playInSlot = [cow](int slot) {
        sfxPlayInSlot(sfxSlot(slot), cow, soundLoadedWhole, sound16Bit, sfxEffect, 0, 0, false);
        return sfxSlot(slot).sound;
    };
    // Another quality loads anew what was chosen by it, but not what ships keep for themselves.
    const Ref<Sound> alarm = playInSlot(3), wind = playInSlot(22);
    sfxSetSetting(sfxDetail, 2);
    EXPECT_TRUE(alarm && !wind);
    EXPECT_EQ(owners, 0);

    scriptTestStart();
    const Script script("var ends  proc ended(value) { ends = ends + 1 }");
    VoiceLine line;
    line.type = voiceDialogue;
    line.speakers = crewHelm;
    line.fileName = "line";
    line.owner = script.program();
    line.endProcedure = script.number("ended");
    sfxQueueVoice(line);  // speaks
    sfxQueueVoice(line);  // waits
    int clips = 0;
    voiceInit();
    mainBeginMission();
    // Its end starts the next one, even if sound is just being switched off.
    voicePlay("clip.raw", nullptr, soundStreamed, sound16Bit, 1, [&clips] {
        ++clips;
        voicePlay("clip.raw", nullptr, soundStreamed, sound16Bit, 1, [&clips] { ++clips; });
    });
    frames(5);
    sfxSetSetting(sfxSoundEnabled, 0);
    EXPECT_FALSE(alarm || sfxTablesLoaded());
    EXPECT_EQ(owners, -1);
    EXPECT_EQ(clips, 1);
    frames(5);
    EXPECT_EQ(script.global(0), 1);
    frames(150);
    EXPECT_EQ(script.global(0), 2);
    EXPECT_EQ(clips, 2);

    sfxSetSetting(sfxSoundEnabled, 1);
    EXPECT_EQ(owners, 0);
    EXPECT_TRUE(sfxTablesLoaded() && playInSlot(3));
    interpretFreeAll();
}

TEST_F(Sounds, AConversationSparesTheBridgeUnlessAScriptWantsItSilent) {
    folder.put("sounds.dat",
               "WEAPONS_COW:1:1:1:DETAIL_LOW:NO_ALTERNATE:NOMEMSTREAM:1:2:3:4:5:cow:100\n");
    folder.put("sounds/cow.raw", samples(20000));
    ASSERT_EQ(sfxLoadTables(), sfxDone);
    constexpr int engine = 0, alarm = 3, conversation = 2;
    for (const int slot : {engine, alarm})
        sfxPlayInSlot(sfxSlot(slot), sfxIdFromName("WEAPONS_COW"), soundLoadedWhole, sound16Bit,
                      sfxEffect, 0, 0, false);
    for (const bool silent : {false, true, false}) {
        if (silent) sfxBridgeWaitsForMovie(true);  // once
        sfxPauseLoops(conversation);
        EXPECT_EQ(soundIsPaused(sfxSlot(engine).sound.get()), silent);
        EXPECT_TRUE(soundIsPaused(sfxSlot(alarm).sound.get()));
        sfxPauseLoops(0);
        EXPECT_TRUE(soundIsPlaying(sfxSlot(engine).sound.get()));
    }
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
    frames(100);
    EXPECT_EQ(ends, 3);

    // Of two that begin at the end of a third, the more important one is heard, and no end is lost.
    const auto startsNext = [&](int priority) {
        return [&, priority] {
            ++ends;
            voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, priority, ended);
        };
    };
    ends = 0;
    voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 5, startsNext(4));
    EXPECT_TRUE(voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 3, startsNext(1)));
    EXPECT_FALSE(voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 2, ended));
    EXPECT_EQ(ends, 2);
    voiceStop();
    EXPECT_EQ(ends, 3);

    // With speech switched off a clip takes its time all the same, half a second here.
    struct : Bridge {
        bool dialogSpeechIsOff() override { return true; }
    } mute;
    bridgeInstall(&mute);
    voicePlay("line.raw", nullptr, soundStreamed, sound16Bit, 5, ended);
    frames(14);
    EXPECT_EQ(ends, 3);
    frames(3);
    EXPECT_EQ(ends, 4);
    // Also one that lies in its mission's own database: a quarter of a second.
    make::Archive mission;
    ASSERT_TRUE(mission.add("voice/m01line.raw", samples(5512)));
    folder.put("mission.dat", mission.pack());
    dbSetMissionDatabase(dbOpen("mission.dat", "", std::nullopt));
    voicePlay("m01line.msf", nullptr, soundStreamed, sound16Bit, 5, ended);
    frames(10);
    EXPECT_EQ(ends, 5);
}
