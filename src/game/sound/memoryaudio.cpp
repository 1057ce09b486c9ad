#include "game/sound/memoryaudio.h"

#include "base/handletable.h"
#include "base/state.h"
#include "game/core/files.h"
#include "game/sound/compressedaudio.h"
#include "game/sound/sfx.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace {

constexpr intptr_t noFile = -1;

struct MemoryStream {
    std::vector<uint8_t> own;
    std::span<const uint8_t> data;
    size_t position = 0;
    std::unique_ptr<CompressedAudio> audio;
};

ProgramState<HandleTable<MemoryStream>> streams;

size_t sfxMemoryRead(MemoryStream& stream, void* to, size_t count) {
    count = std::min(count, stream.data.size() - stream.position);
    std::copy_n(stream.data.data() + stream.position, count, static_cast<uint8_t*>(to));
    stream.position += count;
    return count;
}

intptr_t open(std::vector<uint8_t> own, std::span<const uint8_t> data) {
    auto stream = std::make_unique<MemoryStream>();
    stream->own = std::move(own);
    stream->data = data;
    MemoryStream& source = *stream;
    stream->audio = std::make_unique<CompressedAudio>(AudioSource{
        .read = [&source](void* to, size_t count) { return sfxMemoryRead(source, to, count); },
        .seek = [&source](size_t to) { source.position = std::min(to, source.data.size()); },
        .length = data.size()});
    if (!stream->audio->isOpen()) return noFile;
    sfxAddLoadedBytes(static_cast<int>(stream->own.size()));
    return streams->add(std::move(stream));
}

intptr_t sfxCompressedOpen(std::string_view name, int) {
    auto file = fileLoadWhole(name);
    if (!file) return noFile;
    const std::span<const uint8_t> data = *file;  // stays where it is
    return open(std::move(*file), data);
}

void sfxCompressedClose(intptr_t file) {
    const MemoryStream* stream = streams->find(file);
    if (!stream) return;
    sfxAddLoadedBytes(-static_cast<int>(stream->own.size()));
    streams->remove(file);
}

int sfxCompressedRead(intptr_t file, std::span<uint8_t> destination) {
    MemoryStream* stream = streams->find(file);
    return stream ? static_cast<int>(stream->audio->read(destination)) : 0;
}
int sfxCompressedSeek(intptr_t file, int offset, int origin) {
    MemoryStream* stream = streams->find(file);
    return stream ? stream->audio->seek(offset, origin) : 0;
}
int sfxCompressedTell(intptr_t file) {
    const MemoryStream* stream = streams->find(file);
    return stream ? stream->audio->tell() : 0;
}
int sfxCompressedLength(intptr_t file) {
    const MemoryStream* stream = streams->find(file);
    return stream ? stream->audio->length() : 0;
}

}  // namespace

SoundIoHooks sfxCompressedHooks() {
    return {.open = sfxCompressedOpen,
            .close = sfxCompressedClose,
            .read = sfxCompressedRead,
            .write = {},
            .seek = sfxCompressedSeek,
            .tell = sfxCompressedTell,
            .length = sfxCompressedLength};
}

intptr_t sfxCompressedOpenData(std::span<const uint8_t> data) { return open({}, data); }
