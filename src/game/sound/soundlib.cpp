#include "game/sound/soundlib.h"

#include "base/handletable.h"
#include "base/log.h"
#include "base/state.h"
#include "base/sweeplist.h"
#include "game/core/files.h"
#include "game/sound/attenuation.h"
#include "game/sound/sfx.h"
#include "game/sound/soundstream.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "Wbx/debug.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <list>
#include <memory>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace {

constexpr std::array<const char*, 33> errorTexts{
    "sound: No error",
    "sound: SOS driver not loaded",
    "sound: SOS invalid pointer",
    "sound: SOS detect initialized",
    "sound: SOS fail on file open",
    "sound: SOS memory fail",
    "sound: SOS invalid driver ID",
    "sound: SOS no driver found",
    "sound: SOS detection failure",
    "sound: SOS driver loaded",
    "sound: SOS invalid handle",
    "sound: SOS no handles",
    "sound: SOS paused",
    "sound: SOS not paused",
    "sound: SOS invalid data",
    "sound: SOS drv file fail",
    "sound: SOS invalid port",
    "sound: SOS invalid IRQ",
    "sound: SOS invalid DMA",
    "sound: SOS invalid DMA IRQ",
    "sound: no device",
    "sound: not initialized",
    "sound: no sound",
    "sound: function not supported",
    "sound: no buffers available",
    "sound: file not found",
    "sound: already playing",
    "sound: not playing",
    "sound: already paused",
    "sound: not paused",
    "sound: invalid handle",
    "sound: no memory available",
    "sound: unknown error",
};

constexpr uint32_t fadePeriod = 40;
// The timer's thread only moves the volume of a fading voice. What the end of a fade brings is done
// by soundServiceAll.
struct Fade {
    SoundRecord* sound;
    int step, target, start, current;
    bool pauseAtEnd;
    bool reached = false;
};

struct Library {
    bool initialised = false;
    int rate = 22050, streamBuffers = 8, streamBufferSize = 16384;
    int lastError = 0;
    bool allPaused = false, hardware3D = false;
    SoundIoHooks defaultIo;
    std::function<std::string(std::string_view)> mapName;

    std::mutex fadeLock;
    std::list<Fade> fades;
    std::unique_ptr<PeriodicTimer> fadeTimer;

    SweepList<std::unique_ptr<SoundRecord>> sounds;  // newest first
};

ProgramState<Library> state;

int result(int code) { return state->lastError = code; }

SoundRecord* record(Sound* sound) { return static_cast<SoundRecord*>(sound); }

// The error with which an operation on this sound fails, or none.
int check(const Sound* sound, bool needsVoice = true) {
    if (!state->initialised) return result(errorNotInitialised);
    const auto* entry = static_cast<const SoundRecord*>(sound);
    if (!entry || (needsVoice && !entry->voice)) return result(errorNoSound);
    return result(errorNone);
}

// --- Reading --------------------------------------------------------------------------------

// Without hooks of the game a sound is read from a plain file.
struct PlainFiles {
    HandleTable<FileStream> open;
};
ProgramState<PlainFiles> plainFiles;

FileStream& plainFile(intptr_t file) { return *plainFiles->open.find(file); }

SoundIoHooks plainHooks() {
    SoundIoHooks hooks;
    hooks.open = [](std::string_view name, int) -> intptr_t {
        auto file = Files::get().open(name, "rb");
        return file ? plainFiles->open.add(std::move(file)) : noSoundFile;
    };
    hooks.close = [](intptr_t file) { plainFiles->open.remove(file); };
    hooks.read = [](intptr_t file, std::span<uint8_t> destination) {
        return static_cast<int>(plainFile(file).read(destination.data(), destination.size()));
    };
    hooks.seek = [](intptr_t file, int offset, int origin) {
        plainFile(file).seek(offset, static_cast<SeekFrom>(origin));
        return static_cast<int>(plainFile(file).tell());
    };
    hooks.tell = [](intptr_t file) { return static_cast<int>(plainFile(file).tell()); };
    hooks.length = [](intptr_t file) { return static_cast<int>(plainFile(file).length()); };
    return hooks;
}

void mergeHooks(SoundIoHooks& into, const SoundIoHooks& hooks) {
    if (hooks.open) into.open = hooks.open;
    if (hooks.close) into.close = hooks.close;
    if (hooks.read) into.read = hooks.read;
    if (hooks.write) into.write = hooks.write;
    if (hooks.seek) into.seek = hooks.seek;
    if (hooks.tell) into.tell = hooks.tell;
    if (hooks.length) into.length = hooks.length;
}

// --- Playing --------------------------------------------------------------------------------

void applyVolume(SoundRecord& sound) {
    if (sound.voice) sound.voice->setVolume(sfxVolumeToAttenuation(sound.volume));
}

// A sound has one fade at most.
std::optional<Fade> dropFade(const SoundRecord& sound) {
    const std::lock_guard lock(state->fadeLock);
    const auto found = std::ranges::find(state->fades, &sound, &Fade::sound);
    if (found == state->fades.end()) return {};
    const Fade fade = *found;
    state->fades.erase(found);
    return fade;
}

// A sound that is started or stopped in the middle of a fade is as loud, now or the next time, as
// it was to become, or as it was before it began to fall silent.
void leaveFade(SoundRecord& sound) {
    const auto fade = dropFade(sound);
    if (!fade) return;
    sound.volume = fade->target != 0 ? fade->target : fade->start;
    applyVolume(sound);
}

bool isFading(const SoundRecord& sound) {
    const std::lock_guard lock(state->fadeLock);
    return std::ranges::find(state->fades, &sound, &Fade::sound) != state->fades.end();
}

int startVoice(SoundRecord& sound) {
    if (sound.ended) soundRewind(&sound);
    return result(sound.startVoice() ? errorNone : errorUnknown);
}

void pauseVoice(SoundRecord& sound) {
    sound.pausePosition = sound.voice->playPosition();
    sound.paused = true;
    sound.stopVoice();
}

// The order in which a sound goes. Callbacks may look at it, and even delete it once more.
void freeSound(SoundRecord& sound) {
    if (std::exchange(sound.leaving, true)) return;
    soundCloseFile(sound);
    dropFade(sound);
    if (sound.voice) {
        if (sound.playing) {
            sound.stopVoice();
            if (const auto callback = std::exchange(sound.stopCallback, nullptr))
                callback(reasonEnded);
        }
        sfxAddLoadedBytes(-static_cast<int>(sound.voice->size()));
        sound.voice.reset();
    }
    if (const auto callback = std::exchange(sound.deleteCallback, nullptr)) callback();
    sound.dropRefs();
    state->sounds.removeIf([&sound](const auto& other) { return other.get() == &sound; });
}

// --- Fades ----------------------------------------------------------------------------------

void stepFades() {
    const std::lock_guard lock(state->fadeLock);
    for (Fade& fade : state->fades) {
        if (fade.reached) continue;
        const int next = fade.current + fade.step;
        fade.reached = fade.step >= 0 ? next >= fade.target : next <= fade.target;
        if (!fade.reached) fade.current = next;
        if (fade.reached && fade.target == 0) fade.current = 0;
        if (fade.sound->voice) fade.sound->voice->setVolume(sfxVolumeToAttenuation(fade.current));
    }
}

void finishFade(const Fade& fade) {
    SoundRecord& sound = *fade.sound;
    sound.volume = fade.current;
    if (fade.target != 0) return;
    if (fade.pauseAtEnd) {
        if (sound.playing && !sound.paused) pauseVoice(sound);
        soundVolume(&sound, fade.start);
        return;
    }
    // A sound that was paused meanwhile must not come back.
    sound.paused = false;
    if (sound.playing) sound.stopVoice();
    if (sound.modeFlags & soundDeleteWhenDone) freeSound(sound);
}

void serviceFades() {
    for (;;) {
        Fade ended;
        {
            const std::lock_guard lock(state->fadeLock);
            const auto reached = std::ranges::find_if(state->fades, &Fade::reached);
            if (reached == state->fades.end()) {
                if (state->fades.empty()) state->fadeTimer.reset();
                return;
            }
            ended = *reached;
            state->fades.erase(reached);
        }
        finishFade(ended);
    }
}

}  // namespace

// --- Start and end ----------------------------------------------------------------------------

int soundInit(int, int streamBuffers, int, int streamBufferSize, int sampleRate) {
    sfxBuildAttenuationTable();
    if (!state->defaultIo.open) state->defaultIo = plainHooks();
    state->rate = std::clamp(sampleRate, 8000, 48000);
    state->streamBuffers = std::max(streamBuffers, 2);
    state->streamBufferSize = std::max(streamBufferSize, 1024);
    // Without a card the game plays on, and nobody hears it.
    (void)DirectSound::get().open(state->rate);
    state->initialised = true;
    return soundSetMasterVolume(soundFullVolume);
}

void soundClose() {
    if (!state->initialised) return;
    // First of all: who hears of a sound's end may want to start the next one.
    state->initialised = false;
    soundDeleteAll();
    state->fadeTimer.reset();
    {
        const std::lock_guard lock(state->fadeLock);
        state->fades.clear();
    }
    DirectSound::get().close();
}

void soundSetHardware3D(bool on) { state->hardware3D = on; }
bool soundHardware3D() { return state->hardware3D; }

std::string soundGetErrorText(int code) {
    if (code == -1) code = state->lastError;
    const bool known = code >= 0 && code < static_cast<int>(errorTexts.size());
    return errorTexts[static_cast<size_t>(known ? code : int{errorUnknown})];
}

// --- Sounds -----------------------------------------------------------------------------------

Sound* soundAllocate(unsigned modeFlags, unsigned formatFlags) {
    if (!state->initialised) {
        result(errorNotInitialised);
        return nullptr;
    }
    auto sound = std::make_unique<SoundRecord>();
    // There is no 3D card: the game places its sounds itself.
    sound->modeFlags = modeFlags & ~unsigned{sound3D};
    sound->formatFlags = formatFlags | soundVolumeControl;
    if (modeFlags & soundLoopForever) {
        sound->loopsLeft = -1;
        sound->formatFlags |= soundLooping;
    }
    sound->io = state->defaultIo;
    sound->streamBufferCount = state->streamBuffers;
    sound->streamBufferSize = state->streamBufferSize;
    sound->streamBytes = static_cast<int>(sound->ringSize());
    result(errorNone);
    return state->sounds.addFirst(std::move(sound)).get();
}

int soundLoad(Sound* sound, std::string_view fileName) {
    if (const int code = check(sound, false)) return code;
    SoundRecord& entry = *record(sound);
    const std::string name = state->mapName ? state->mapName(fileName) : std::string(fileName);
    soundCloseFile(entry);
    entry.file = entry.io.open(name, fileBinary);
    if (entry.file == noSoundFile) {
        logMissing("sound", name);
        return result(errorFileNotFound);
    }
    return result(soundReadFirstData(entry));
}

int soundSetData(Sound* sound, std::span<const uint8_t> samples) {
    if (const int code = check(sound, false)) return code;
    SoundRecord& entry = *record(sound);
    if (!entry.voice) {
        const VoiceFormat format{entry.channels, entry.formatFlags & sound16Bit ? 16 : 8,
                                 state->rate};
        entry.voice = DirectSound::get().createVoice(format, samples.size());
        if (!entry.voice) return result(errorUnknown);
        sfxAddLoadedBytes(static_cast<int>(entry.voice->size()));
        applyVolume(entry);
    }
    entry.voice->write(0, samples);
    return result(errorNone);
}

Sound* soundDuplicate(Sound* sound) {
    if (check(sound) != errorNone) return nullptr;
    const SoundRecord& original = *record(sound);
    // A stream has one file behind it, and can't be read twice.
    auto voice = original.isStream() ? nullptr : original.voice->duplicate();
    if (!voice) {
        result(errorUnknown);
        return nullptr;
    }
    SoundRecord* copy = record(soundAllocate(original.modeFlags, original.formatFlags));
    copy->voice = std::move(voice);
    copy->channels = original.channels;
    copy->io = original.io;
    static_cast<Sound&>(*copy) = original;
    copy->counted = false;
    sfxAddLoadedBytes(static_cast<int>(copy->voice->size()));
    return copy;
}

int soundPlay(Sound* sound, int fadeTime, int volume) {
    if (const int code = check(sound)) return code;
    SoundRecord& entry = *record(sound);
    leaveFade(entry);
    if (fadeTime != 0) {
        const int target = volume == -1 ? entry.volume : volume;
        soundVolume(sound, 0);
        return soundFade(sound, fadeTime, target, false);
    }
    if (volume != -1) soundVolume(sound, volume);
    return startVoice(entry);
}

int soundStop(Sound* sound, int fadeTime) {
    if (const int code = check(sound)) return code;
    SoundRecord& entry = *record(sound);
    if (!entry.playing) return result(errorNotPlaying);
    if (fadeTime != 0) return soundFade(sound, fadeTime, 0, false);
    entry.stopVoice();
    leaveFade(entry);
    return result(errorNone);
}

int soundRewind(Sound* sound) {
    if (const int code = check(sound)) return code;
    SoundRecord& entry = *record(sound);
    entry.ended = false;
    if (!entry.isStream()) {
        entry.voice->setPlayPosition(0);
        return result(errorNone);
    }
    entry.io.seek(entry.file, 0, 0);
    entry.bytesPlayed = 0;
    return result(soundReadFirstData(entry));
}

int soundDelete(Sound* sound) {
    if (const int code = check(sound, false)) return code;
    freeSound(*record(sound));
    return result(errorNone);
}

void soundDeleteAll() {
    state->sounds.forEach([](const std::unique_ptr<SoundRecord>& sound) { freeSound(*sound); });
}

int soundServiceAll() {
    serviceFades();
    int code = errorNone;
    state->sounds.forEach(
        [&code](const std::unique_ptr<SoundRecord>& sound) { code = soundContinue(sound.get()); });
    return code;
}

int soundContinue(Sound* sound) {
    if (const int code = check(sound)) return code;
    SoundRecord& entry = *record(sound);
    if (!entry.playing || entry.paused) return result(errorNotPlaying);
    if (entry.ended) return result(errorUnknown);
    if (!(entry.formatFlags & soundStreamFinished) && entry.voice->isPlaying()) {
        if (entry.isStream()) {
            soundRefill(entry);
            soundTellLoops(entry);
        }
        return result(errorNone);
    }

    const Ref<Sound> alive(sound);
    // It no longer plays when its owner hears of it, who may start it anew or delete it.
    entry.ended = true;
    entry.stopVoice();
    if (const SoundStopCallback callback = entry.stopCallback) callback(reasonEnded);
    if (alive && entry.ended && (entry.modeFlags & soundDeleteWhenDone)) {
        entry.stopCallback = nullptr;
        freeSound(entry);
    }
    return result(errorNone);
}

bool soundIsPlaying(Sound* sound) { return check(sound) == errorNone && record(sound)->playing; }
bool soundIsEnded(Sound* sound) { return check(sound) == errorNone && record(sound)->ended; }
bool soundIsFading(Sound* sound) { return check(sound) == errorNone && isFading(*record(sound)); }
bool soundIsPaused(Sound* sound) { return check(sound) == errorNone && record(sound)->paused; }
bool soundIsGoingOn(Sound* sound) { return soundIsPlaying(sound) || soundIsPaused(sound); }

int soundCountPlaying(bool onlyCounted) {
    int count = 0;
    state->sounds.forEach([&](const std::unique_ptr<SoundRecord>& sound) {
        if (sound->playing && (sound->counted || !onlyCounted)) ++count;
    });
    return count;
}

int soundBytesPerSecond(const Sound* sound) {
    const auto& entry = *static_cast<const SoundRecord*>(sound);
    return state->rate * entry.channels * (entry.formatFlags & sound16Bit ? 2 : 1);
}

int soundLengthSeconds(Sound* sound) {
    if (check(sound, false) != errorNone) return 0;
    const auto rate = static_cast<unsigned>(soundBytesPerSecond(sound));
    return static_cast<int>((sound->dataLength + rate - 1) / rate);
}

unsigned soundTestFlags(Sound* sound, unsigned mask) {
    return check(sound, false) == errorNone ? sound->modeFlags & mask : 0;
}
unsigned soundTestFormatFlags(Sound* sound, unsigned mask) {
    return check(sound, false) == errorNone ? sound->formatFlags & mask : 0;
}

int soundSetUserValue(Sound* sound, int value) {
    if (const int code = check(sound)) return code;
    sound->userValue = value;
    return errorNone;
}
int soundGetUserValue(Sound* sound) { return check(sound) == errorNone ? sound->userValue : 0; }

int soundSetStopCallback(Sound* sound, SoundStopCallback callback) {
    if (const int code = check(sound, false)) return code;
    record(sound)->stopCallback = std::move(callback);
    return errorNone;
}
int soundSetDeleteCallback(Sound* sound, SoundDeleteCallback callback) {
    if (const int code = check(sound, false)) return code;
    record(sound)->deleteCallback = std::move(callback);
    return errorNone;
}

int soundSetFormat(Sound* sound, int mode) {
    if (const int code = check(sound, false)) return code;
    constexpr int stereo = 3;
    if (mode == stereo) record(sound)->channels = 2;
    return errorNone;
}

int soundSetLoop(Sound* sound, int count) {
    if (const int code = check(sound, false)) return code;
    SoundRecord& entry = *record(sound);
    entry.loopsLeft = static_cast<int16_t>(count);
    if (entry.loopsLeft != 0) {
        entry.formatFlags |= soundLooping;
        return errorNone;
    }
    entry.loopStart = 0;
    entry.loopEnd = -1;
    entry.formatFlags &= ~unsigned{soundLooping};
    return errorNone;
}

int soundSetFrequency(Sound* sound, int rate) {
    if (const int code = check(sound)) return code;
    record(sound)->voice->setFrequency(rate);
    return errorNone;
}

// --- Files ------------------------------------------------------------------------------------

int soundSetDefaultIoHooks(const SoundIoHooks& hooks) {
    if (!state->defaultIo.open) state->defaultIo = plainHooks();
    mergeHooks(state->defaultIo, hooks);
    return errorNone;
}
const SoundIoHooks& soundGetDefaultIoHooks() { return state->defaultIo; }

int soundSetIoHooks(Sound* sound, const SoundIoHooks& hooks) {
    if (const int code = check(sound, false)) return code;
    mergeHooks(record(sound)->io, hooks);
    return errorNone;
}

int soundSetNameHook(std::function<std::string(std::string_view)> hook) {
    state->mapName = std::move(hook);
    return errorNone;
}

// --- Volume and place ---------------------------------------------------------------------------

int soundVolume(Sound* sound, int volume) {
    if (const int code = check(sound, false)) return code;
    sound->volume = std::clamp(volume, 0, soundFullVolume);
    applyVolume(*record(sound));
    return errorNone;
}

int soundGetVolume(Sound* sound) {
    if (check(sound) != errorNone) return 0;
    const int attenuation = record(sound)->voice->volume();
    const bool isStored = std::abs(attenuation - sfxVolumeToAttenuation(sound->volume)) <= 10;
    return isStored ? sound->volume : sfxAttenuationToVolume(attenuation);
}

int soundSetMasterVolume(int volume) {
    if (volume < 0 || volume > soundFullVolume) return result(errorUnknown);
    state->sounds.forEach([](const std::unique_ptr<SoundRecord>& sound) { applyVolume(*sound); });
    return result(errorNone);
}

int soundPan(Sound* sound, int pan) {
    if (const int code = check(sound)) return code;
    pan = std::clamp(pan, 0, 0xFFFF);
    record(sound)->voice->setPan(static_cast<int>((pan - 32768) * 0.03051850948));
    return errorNone;
}

// Both are for cards that place sounds themselves; there is none.
void soundSet3D(Sound*, const Vector*, float, float, const Vector*) {}
void soundSetListener(const Vector*, const Vector*, const Vector*, const Vector*) {}

// --- Fades and pause ----------------------------------------------------------------------------

int soundFade(Sound* sound, int time, int volume, bool pauseAtEnd) {
    if (const int code = check(sound)) return code;
    SoundRecord& entry = *record(sound);
    const int start = soundGetVolume(sound);
    volume = std::clamp(volume, 0, soundFullVolume);
    int step = time > 0 ? static_cast<int>(int64_t{volume - start} * 1000 /
                                           (int64_t{time} * static_cast<int>(fadePeriod)))
                        : volume - start;
    if (step == 0) step = volume >= start ? 1 : -1;

    dropFade(entry);
    if (!entry.playing) {
        if (const int code = startVoice(entry)) return code;
    }
    const Fade fade{&entry, step, volume, start, start, pauseAtEnd};
    if (time <= 0) {
        soundVolume(sound, volume);
        Fade ended = fade;
        ended.current = volume;
        finishFade(ended);
        return result(errorNone);
    }
    const std::lock_guard lock(state->fadeLock);
    state->fades.push_front(fade);
    if (!state->fadeTimer) state->fadeTimer = Clock::get().every(fadePeriod, stepFades);
    return result(state->fadeTimer ? errorNone : errorUnknown);
}

int soundFadeTo(Sound* sound, int time, int volume) {
    return soundFade(sound, time, volume, false);
}
int soundFadeOut(Sound* sound, int time, int volume) {
    return soundFade(sound, time, volume, true);
}

int soundPause(Sound* sound) {
    if (const int code = check(sound)) return code;
    SoundRecord& entry = *record(sound);
    if (!entry.playing) return result(errorNotPlaying);
    pauseVoice(entry);
    return result(errorNone);
}

int soundResume(Sound* sound) {
    if (!state->initialised) return result(errorNotInitialised);
    if (!sound || !record(sound)->voice || !record(sound)->paused || record(sound)->playing)
        return result(errorNotPaused);
    SoundRecord& entry = *record(sound);
    entry.voice->setPlayPosition(std::exchange(entry.pausePosition, 0));
    return startVoice(entry);
}

int soundPauseAll() {
    state->sounds.forEach(
        [](const std::unique_ptr<SoundRecord>& sound) { soundPause(sound.get()); });
    state->allPaused = true;
    return result(errorNone);
}

int soundResumeAll() {
    state->sounds.forEach([](const std::unique_ptr<SoundRecord>& sound) {
        if (sound->paused) soundResume(sound.get());
    });
    state->allPaused = false;
    return result(errorNone);
}

bool soundAllPaused() { return state->allPaused; }

int soundPauseFadeAll(int time, int volume) {
    state->sounds.forEach([time, volume](const std::unique_ptr<SoundRecord>& sound) {
        if (sound->playing && soundFade(sound.get(), time, volume, true) != errorNone)
            debugPrintf("soundPauseFadeAll: %s\n", soundGetErrorText().c_str());
    });
    return result(errorNone);
}

bool soundStopRamped(Sound* sound) {
    if (check(sound) != errorNone || !record(sound)->playing) return false;
    // The mixer takes a voice that stops down to silence in a few milliseconds.
    return soundStop(sound, 0) == errorNone;
}

// --- Streams ------------------------------------------------------------------------------------

int soundSetStreamBuffers(Sound* sound, int count, int size) {
    if (const int code = check(sound, false)) return code;
    SoundRecord& entry = *record(sound);
    if (count < 2 || size < 4) return result(errorUnknown);
    const bool wholeRing = entry.streamBytes == static_cast<int>(entry.ringSize());
    entry.streamBufferCount = count;
    entry.streamBufferSize = size;
    if (wholeRing) entry.streamBytes = static_cast<int>(entry.ringSize());
    return errorNone;
}

int soundSetStreamBytes(Sound* sound, int bytes) {
    if (const int code = check(sound, false)) return code;
    record(sound)->streamBytes = std::max(bytes, 1);
    return errorNone;
}

int soundSetMinRefill(Sound* sound, int buffers) {
    if (const int code = check(sound, false)) return code;
    SoundRecord& entry = *record(sound);
    entry.minRefill = buffers > 0 ? std::min(buffers, entry.streamBufferCount) : 1;
    return errorNone;
}

int soundSetLoopPoints(Sound* sound, int count, int start, int length) {
    if (const int code = check(sound, false)) return code;
    SoundRecord& entry = *record(sound);
    const int frame = entry.channels * (entry.formatFlags & sound16Bit ? 2 : 1);
    entry.loopsLeft = count;
    entry.loopStart = std::max(start, 0) * frame;
    entry.loopEnd = length == -1 ? -1 : (std::max(start, 0) + length) * frame;
    entry.formatFlags |= soundLooping;
    return errorNone;
}

int soundGetPosition(Sound* sound) {
    if (check(sound) != errorNone) return 0;
    const SoundRecord& entry = *record(sound);
    const size_t cursor = entry.voice->playPosition();
    if (!entry.isStream()) return static_cast<int>(cursor);
    const size_t ring = entry.ringSize();
    return static_cast<int>(entry.bytesPlayed + (cursor + ring - entry.lastPlayCursor) % ring);
}

int soundSetPosition(Sound* sound, int bytes) {
    if (const int code = check(sound)) return code;
    SoundRecord& entry = *record(sound);
    const size_t frame = entry.voice->format().frameBytes();
    auto position = static_cast<size_t>(std::clamp(bytes, 0, static_cast<int>(entry.dataLength)));
    position -= position % frame;
    if (!entry.isStream()) {
        entry.voice->setPlayPosition(position);
        return errorNone;
    }
    // The ring begins anew: the byte under its cursor is the one asked for.
    entry.io.seek(entry.file, static_cast<int>(position), 0);
    entry.bytesPlayed = static_cast<unsigned>(position);
    return result(soundFillRing(entry));
}
