#include "game/shell/streamsound.h"

#include "base/reader.h"
#include "base/state.h"
#include "game/weapon/weapons.h"
#include "Wbx/audiostream.h"

#include <algorithm>
#include <map>
#include <memory>
#include <vector>

namespace {

constexpr int openFailed = 32;
constexpr int bufferCount = 2, bufferSize = 0x4000;
constexpr int stereoFormat = 3;
constexpr size_t skipPiece = 4096;

struct StreamSoundRecord {
    std::span<const uint8_t> data;   // the compressed part
    std::span<const uint8_t> start;  // samples that replace the first decoded ones
    size_t dataPosition = 0;
    AudioStreamPtr decoder;
    int position = 0, length = 0;  // decoded bytes

    bool rewind() {
        dataPosition = 0;
        position = 0;
        AudioStreamHeader header;
        decoder =
            audioStreamOpen([this](void* to, size_t count) { return feed(to, count); }, header);
        length = static_cast<int>(header.sampleCount * 2);
        return static_cast<bool>(decoder);
    }
    size_t feed(void* to, size_t count) {
        count = std::min(count, data.size() - dataPosition);
        std::copy_n(data.data() + dataPosition, count, static_cast<uint8_t*>(to));
        dataPosition += count;
        return count;
    }
};

struct StreamSounds {
    std::map<intptr_t, std::unique_ptr<StreamSoundRecord>> open;
    intptr_t lastFile = 0;
};
ProgramState<StreamSounds> sounds;

StreamSoundRecord* find(intptr_t file) {
    const auto it = sounds->open.find(file);
    return it == sounds->open.end() ? nullptr : it->second.get();
}

intptr_t streamSoundOpen(std::string_view name, int) {
    auto record = std::make_unique<StreamSoundRecord>();
    record->data = fileCacheGet(name, {});
    ByteReader reader(record->data);
    if (reader.text(4) == "QELD") {
        record->start = reader.bytes(reader.u32be());
        if (reader.failed()) return -1;
        record->data = record->data.subspan(reader.position());
    }
    if (!record->rewind()) return -1;
    sounds->open[++sounds->lastFile] = std::move(record);
    return sounds->lastFile;
}

void streamSoundClose(intptr_t file) { sounds->open.erase(file); }

int streamSoundRead(intptr_t file, std::span<uint8_t> to) {
    StreamSoundRecord* const record = find(file);
    if (!record) return 0;
    const size_t count = audioStreamRead(record->decoder, to.data(), to.size());
    const auto position = static_cast<size_t>(record->position);
    if (position < record->start.size())
        std::copy_n(record->start.data() + position,
                    std::min(count, record->start.size() - position), to.data());
    record->position += static_cast<int>(count);
    return static_cast<int>(count);
}

int streamSoundSeek(intptr_t file, int offset, int origin) {
    StreamSoundRecord* const record = find(file);
    if (!record) return -1;
    const int64_t from = origin == 1 ? record->position : origin == 2 ? record->length : 0;
    const int target = static_cast<int>(std::clamp<int64_t>(from + offset, 0, record->length));
    // There is only the way forward: back means from the beginning.
    if (target < record->position && !record->rewind()) return -1;
    std::vector<uint8_t> skipped(skipPiece);
    while (record->position < target) {
        const size_t piece = std::min(skipPiece, static_cast<size_t>(target - record->position));
        if (streamSoundRead(file, {skipped.data(), piece}) == 0) break;
    }
    return record->position;
}

int streamSoundTell(intptr_t file) {
    const StreamSoundRecord* const record = find(file);
    return record ? record->position : -1;
}
int streamSoundLength(intptr_t file) {
    const StreamSoundRecord* const record = find(file);
    return record ? record->length : -1;
}

}  // namespace

SoundIoHooks streamSoundHooks() {
    return {.open = streamSoundOpen,
            .close = streamSoundClose,
            .read = streamSoundRead,
            .write = {},
            .seek = streamSoundSeek,
            .tell = streamSoundTell,
            .length = streamSoundLength};
}

int streamSoundStart(Ref<Sound>& sound, std::string_view fileName, unsigned modeFlags,
                     unsigned formatFlags, bool stereo) {
    sound = soundAllocate((modeFlags & ~soundLoadedWhole) | soundStreamed, formatFlags);
    if (!sound) return openFailed;
    soundSetIoHooks(sound.get(), streamSoundHooks());
    soundSetStreamBuffers(sound.get(), bufferCount, bufferSize);
    if (stereo) soundSetFormat(sound.get(), stereoFormat);
    if (soundLoad(sound.get(), fileName) == 0) return 0;
    soundDelete(sound.get());
    sound = {};
    return openFailed;
}
