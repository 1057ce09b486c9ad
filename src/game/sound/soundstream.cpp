#include "game/sound/soundstream.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

// More than a sound card ever took. A file that claims to be longer is broken.
constexpr size_t largestSound = 0x0FFFFFFF;

size_t readFile(SoundRecord& sound, std::span<uint8_t> destination) {
    size_t done = 0;
    while (done < destination.size() && sound.file != noSoundFile) {
        const int count = sound.io.read(sound.file, destination.subspan(done));
        if (count <= 0) break;
        done += std::min(static_cast<size_t>(count), destination.size() - done);
    }
    return done;
}

// The next bytes of a stream, with silence behind the end of its data. Gives the bytes of data.
size_t readStream(SoundRecord& sound, std::span<uint8_t> buffer) {
    size_t done = 0;
    bool hasJustBegun = false;
    for (;;) {
        size_t wanted = buffer.size() - done;
        if (sound.loopEnd >= 0) {
            const int left = sound.loopEnd - sound.io.tell(sound.file);
            wanted = std::min(wanted, static_cast<size_t>(std::max(left, 0)));
        }
        const size_t count = readFile(sound, buffer.subspan(done, wanted));
        done += count;
        if (done == buffer.size()) return done;
        const bool loops =
            (sound.formatFlags & soundLooping) && !(sound.formatFlags & soundStreamThatEnds);
        // A loop without data would never fill the buffer.
        if (!loops || (count == 0 && hasJustBegun)) break;
        if (sound.loopsLeft == 0) {
            // What lies behind the loop is still to be heard.
            sound.formatFlags &= ~unsigned{soundLooping};
            sound.loopEnd = -1;
            sound.loopStart = 0;
            continue;
        }
        if (sound.loopsLeft > 0) --sound.loopsLeft;
        sound.io.seek(sound.file, sound.loopStart, 0);
        hasJustBegun = true;
        ++sound.loopsToTell;
    }
    std::fill(buffer.begin() + static_cast<std::ptrdiff_t>(done), buffer.end(), sound.silence());
    return done;
}

int readWhole(SoundRecord& sound) {
    if (sound.dataLength > largestSound) return errorUnknown;
    std::vector<uint8_t> data(sound.dataLength);
    const size_t count = readFile(sound, data);
    const bool repeats = (sound.formatFlags & soundLooping) && count > 0;
    for (size_t i = count; i < data.size(); ++i)
        data[i] = repeats ? data[i - count] : sound.silence();
    soundCloseFile(sound);
    return soundSetData(&sound, data);
}

}  // namespace

void soundCloseFile(SoundRecord& sound) {
    if (sound.file != noSoundFile) sound.io.close(std::exchange(sound.file, noSoundFile));
}

int soundFillRing(SoundRecord& sound) {
    sound.nextBuffer = 0;
    sound.lastPlayCursor = 0;
    sound.formatFlags &= ~(unsigned{soundStreamFinished} | soundEndOfData);
    std::vector<uint8_t> ring(sound.ringSize());
    const size_t filled = readStream(sound, ring);
    if (filled < ring.size()) {
        sound.formatFlags |= soundEndOfData;
        sound.leftToPlay = filled;
    }
    // A stream that plays jumps there in silence.
    const bool wasPlaying = sound.playing;
    if (wasPlaying) sound.stopVoice();
    if (const int code = soundSetData(&sound, ring)) return code;
    sound.voice->setPlayPosition(0);
    return wasPlaying && !sound.startVoice() ? errorUnknown : errorNone;
}

int soundReadFirstData(SoundRecord& sound) {
    sound.dataLength = static_cast<unsigned>(std::max(sound.io.length(sound.file), 0));
    if (!sound.isStream() || sound.dataLength <= sound.ringSize()) {
        sound.modeFlags = (sound.modeFlags & ~unsigned{soundStreamed}) | soundLoadedWhole;
        return readWhole(sound);
    }
    if (!(sound.formatFlags & soundLooping))
        sound.formatFlags |= soundLooping | soundStreamThatEnds;
    return soundFillRing(sound);
}

void soundTellLoops(SoundRecord& sound) {
    const Ref<Sound> alive(&sound);
    while (alive && sound.loopsToTell > 0) {
        --sound.loopsToTell;
        if (const SoundStopCallback callback = sound.stopCallback) callback(reasonLooped);
    }
}

void soundRefill(SoundRecord& sound) {
    const size_t cursor = sound.voice->playPosition();
    const size_t ring = sound.ringSize();
    const size_t moved = (cursor + ring - sound.lastPlayCursor) % ring;
    sound.lastPlayCursor = cursor;
    sound.bytesPlayed += static_cast<unsigned>(moved);
    if (sound.dataLength > 0)
        while (sound.bytesPlayed > sound.dataLength) sound.bytesPlayed -= sound.dataLength;
    if (sound.formatFlags & soundEndOfData) {
        if (moved >= sound.leftToPlay) sound.formatFlags |= soundStreamFinished;
        sound.leftToPlay -= std::min(moved, sound.leftToPlay);
    }

    const int size = sound.streamBufferSize;
    int free = static_cast<int>(cursor) / size - sound.nextBuffer;
    if (free < 0) free += sound.streamBufferCount;
    if (free * size >= sound.streamBytes) free = (sound.streamBytes + size - 1) / size;
    if (free < sound.minRefill) return;

    std::vector<uint8_t> buffer(static_cast<size_t>(size));
    for (; free > 0; --free) {
        const size_t at = static_cast<size_t>(sound.nextBuffer) * buffer.size();
        if (sound.formatFlags & soundEndOfData) {
            std::ranges::fill(buffer, sound.silence());
        } else {
            const size_t filled = readStream(sound, buffer);
            if (filled < buffer.size()) {
                sound.formatFlags |= soundEndOfData;
                sound.leftToPlay = (at + filled + ring - cursor) % ring;
            }
        }
        sound.voice->write(at, buffer);
        sound.nextBuffer = (sound.nextBuffer + 1) % sound.streamBufferCount;
    }
}
