// The sound library: handles to sounds, their start and end, volume, fades, streams, and the
// functions through which it reads files.
//
// Whoever keeps a sound keeps a Ref to it: the library deletes what has played when it was asked
// to. Operations give 0 or an error code, which soundGetErrorText names.
#pragma once

#include "base/ref.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

struct Vector;

constexpr int soundFullVolume = 32767;

enum SoundMode : unsigned {
    soundLoadedWhole = 0x1,
    soundStreamed = 0x2,
    soundDeleteWhenDone = 0x4,
    soundLoopForever = 0x10,
    soundEndsWithData = 0x20,  // a stream whose length nobody knows
    sound3D = 0x80,
};

enum SoundFormat : unsigned {
    soundVolumeControl = 0x2,
    soundPanControl = 0x4,
    sound16Bit = 0x8,
    soundLooping = 0x20,
    soundFrequencyControl = 0x40,
    soundStreamFinished = 0x80,
    soundStreamThatEnds = 0x100,
    soundEndOfData = 0x200,
    soundNoFalloff = 0x800,
    soundNoPlacement = 0x1000,
};

// How a sound reads its file. A hook that is not set stays as it was.
struct SoundIoHooks {
    std::function<intptr_t(std::string_view name, int flags)> open;  // -1: no such file
    std::function<void(intptr_t file)> close;
    std::function<int(intptr_t file, std::span<uint8_t> destination)> read;  // bytes read
    std::function<int(intptr_t file, std::span<const uint8_t> source)> write;
    std::function<int(intptr_t file, int offset, int origin)> seek;  // the new position
    std::function<int(intptr_t file)> tell;
    std::function<int(intptr_t file)> length;
};

// Reason 1: it ended or was stopped; 1024: a stream began anew.
using SoundStopCallback = std::function<void(int reason)>;
using SoundDeleteCallback = std::function<void()>;

// What the game's sound layer sets and reads on a sound. The rest is the library's own.
struct Sound : Referable {
    unsigned modeFlags = 0, formatFlags = 0;
    int volume = soundFullVolume;
    float level = 1;  // loudness from the sound table
    int variantNumber = 1;
    float tableValue1 = 0, tableValue2 = 0;
    float minDistance = 5000, maxDistance = 20000, hearingRangeSquared = 400000000.0f;
    int userValue = 0;
    unsigned dataLength = 0;  // of the file, in bytes
    bool counted = false;     // among the sounds that the game's layer started
};

// --- Start and end ------------------------------------------------------------------------

[[nodiscard]] int soundInit(int device, int streamBuffers, int unused, int streamBufferSize,
                            int sampleRate);
void soundClose();
// Cleared by the switch -3: the mixer then places sounds itself.
void soundSetHardware3D(bool on);
bool soundHardware3D();
std::string soundGetErrorText(int code = -1);  // -1: the last error

// --- Sounds -------------------------------------------------------------------------------

Sound* soundAllocate(unsigned modeFlags, unsigned formatFlags);  // null when it can't
int soundLoad(Sound* sound, std::string_view fileName);
int soundSetData(Sound* sound, std::span<const uint8_t> samples);
Sound* soundDuplicate(Sound* sound);
int soundPlay(Sound* sound, int fadeTime, int volume);
int soundStop(Sound* sound, int fadeTime);
int soundRewind(Sound* sound);
int soundDelete(Sound* sound);
void soundDeleteAll();
int soundServiceAll();  // once a frame, and in every loop that waits
int soundContinue(Sound* sound);

bool soundIsPlaying(Sound* sound);
bool soundIsEnded(Sound* sound);
bool soundIsFading(Sound* sound);
bool soundIsPaused(Sound* sound);
bool soundIsGoingOn(Sound* sound);                // it plays or is paused
int soundCountPlaying(bool onlyCounted = false);  // see Sound::counted
int soundLengthSeconds(Sound* sound);
int soundBytesPerSecond(const Sound* sound);
unsigned soundTestFlags(Sound* sound, unsigned mask);
unsigned soundTestFormatFlags(Sound* sound, unsigned mask);
int soundSetUserValue(Sound* sound, int value);
int soundGetUserValue(Sound* sound);
int soundSetFrequency(Sound* sound, int rate);

int soundSetStopCallback(Sound* sound, SoundStopCallback callback);
int soundSetDeleteCallback(Sound* sound, SoundDeleteCallback callback);
int soundSetFormat(Sound* sound, int mode);  // 3: stereo; before soundLoad
int soundSetLoop(Sound* sound, int count);

// --- Files --------------------------------------------------------------------------------

int soundSetDefaultIoHooks(const SoundIoHooks& hooks);
const SoundIoHooks& soundGetDefaultIoHooks();
int soundSetIoHooks(Sound* sound, const SoundIoHooks& hooks);
int soundSetNameHook(std::function<std::string(std::string_view name)> hook);

// --- Volume, place, fades, pause -------------------------------------------------------------

int soundVolume(Sound* sound, int volume);
int soundGetVolume(Sound* sound);
int soundSetMasterVolume(int volume);
int soundPan(Sound* sound, int pan);  // 0 left, 0x8000 centre, 0xffff right
void soundSet3D(Sound* sound, const Vector* position, float minDistance, float maxDistance,
                const Vector* velocity);
void soundSetListener(const Vector* position, const Vector* velocity, const Vector* front,
                      const Vector* top);

int soundFade(Sound* sound, int time, int volume, bool pauseAtEnd);
int soundFadeTo(Sound* sound, int time, int volume);
int soundFadeOut(Sound* sound, int time, int volume);
int soundPause(Sound* sound);
int soundResume(Sound* sound);
int soundPauseAll();
int soundResumeAll();
bool soundAllPaused();
int soundPauseFadeAll(int time, int volume);
bool soundStopRamped(Sound* sound);

// --- Streams --------------------------------------------------------------------------------

int soundSetStreamBuffers(Sound* sound, int count, int size);
int soundSetStreamBytes(Sound* sound, int bytes);
int soundSetMinRefill(Sound* sound, int buffers);
int soundSetLoopPoints(Sound* sound, int count, int start, int length);  // in sample frames
int soundGetPosition(Sound* sound);
int soundSetPosition(Sound* sound, int bytes);
