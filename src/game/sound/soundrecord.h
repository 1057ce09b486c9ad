// A sound as the library's own modules see it.
#pragma once

#include "game/sound/soundlib.h"
#include "platform/directsound.h"

#include <memory>

enum SoundError {
    errorNone = 0,
    errorNotInitialised = 21,
    errorNoSound = 22,
    errorFileNotFound = 25,
    errorNotPlaying = 27,
    errorNotPaused = 29,
    errorUnknown = 32,
};

// What a stop callback is told.
constexpr int reasonEnded = 1, reasonLooped = 1024;

constexpr int noSoundFile = -1;

struct SoundRecord : Sound {
    SoundIoHooks io;
    intptr_t file = noSoundFile;
    std::unique_ptr<SoundVoice> voice;
    int channels = 1;
    bool ended = false, playing = false, paused = false, leaving = false;
    size_t pausePosition = 0;
    int loopsLeft = 0, loopStart = 0, loopEnd = -1;
    int loopsToTell = 0;  // to the stop callback

    // Of a stream: its ring consists of buffers of equal size.
    unsigned bytesPlayed = 0;
    int streamBytes = 0, nextBuffer = 0, minRefill = 1;
    int streamBufferCount = 0, streamBufferSize = 0;
    size_t lastPlayCursor = 0;
    size_t leftToPlay = 0;  // bytes, once the end of the data has been read

    SoundStopCallback stopCallback;
    SoundDeleteCallback deleteCallback;

    size_t ringSize() const {
        return static_cast<size_t>(streamBufferCount) * static_cast<size_t>(streamBufferSize);
    }
    bool isStream() const { return modeFlags & soundStreamed; }
    uint8_t silence() const { return formatFlags & sound16Bit ? 0 : 128; }

    bool startVoice() {
        if (!voice->play(isStream() || (formatFlags & soundLooping))) return false;
        playing = true;
        paused = false;
        return true;
    }
    void stopVoice() {
        voice->stop();
        playing = false;
    }
};
