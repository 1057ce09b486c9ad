#include "game/sound/audiofiles.h"

#include "base/handletable.h"
#include "base/log.h"
#include "base/state.h"
#include "game/core/files.h"
#include "game/sound/compressedaudio.h"
#include "game/sound/soundlib.h"
#include "Wbx/debug.h"

#include <algorithm>
#include <memory>

namespace {

constexpr intptr_t noFile = -1;

struct AudioFile {
    DbFilePtr file;
    std::unique_ptr<CompressedAudio> audio;  // null: a raw file
    int position = 0;                        // bytes read, of a raw file
};

struct AudioFiles {
    SoundExtensionRule rule = soundNameToRaw;  // until the sound starts
    HandleTable<AudioFile> files;
};

ProgramState<AudioFiles> state;

AudioFile* find(intptr_t handle) { return state->files.find(handle); }

AudioSource sourceOf(DbFile* file) {
    return {.read = [file](void* to, size_t count) { return dbfRead(to, 1, count, file); },
            .seek = [file](size_t offset) { dbfSeek(file, static_cast<int64_t>(offset), 0); },
            .length = static_cast<size_t>(std::max<int64_t>(dbfLength(file), 0))};
}

}  // namespace

void audioFileHooksInstall(SoundExtensionRule rule) {
    state->rule = rule;
    state->files.clear();
    soundSetDefaultIoHooks({AudioOpen, audioFileClose, audioFileRead, AudioWrite, audioFileSeek,
                            audioFileTell, audioFileLength});
}

void audioFileHooksFree() { state->files.clear(); }

intptr_t AudioOpen(std::string_view fileName, int flags) {
    std::string name(fileName);
    const bool isCompressed = state->rule && state->rule(name);
    auto entry = std::make_unique<AudioFile>();
    entry->file = fileOpen(name, flags);
    if (!entry->file) {
        debugPrintf("AudioOpen: Couldn't open %s for read\n", name.c_str());
        return noFile;
    }
    if (isCompressed) {
        entry->audio = std::make_unique<CompressedAudio>(sourceOf(entry->file));
        if (!entry->audio->isOpen()) logDataFault(name, 0, {}, "this is no compressed sound");
    }
    return state->files.add(std::move(entry));
}

void audioFileClose(intptr_t file) { state->files.remove(file); }

int audioFileRead(intptr_t file, std::span<uint8_t> destination) {
    AudioFile* entry = find(file);
    if (!entry) return 0;
    if (entry->audio) return static_cast<int>(entry->audio->read(destination));
    const size_t count = dbfRead(destination.data(), 1, destination.size(), entry->file);
    entry->position += static_cast<int>(count);
    return static_cast<int>(count);
}

int audioFileSeek(intptr_t file, int offset, int origin) {
    AudioFile* entry = find(file);
    if (!entry) return -1;
    if (entry->audio) return entry->audio->seek(offset, origin);
    dbfSeek(entry->file, offset, origin);
    return entry->position = static_cast<int>(dbfTell(entry->file));
}

int audioFileTell(intptr_t file) {
    const AudioFile* entry = find(file);
    return !entry ? 0 : entry->audio ? entry->audio->tell() : entry->position;
}

int audioFileLength(intptr_t file) {
    const AudioFile* entry = find(file);
    if (!entry) return 0;
    return entry->audio ? entry->audio->length() : static_cast<int>(dbfLength(entry->file));
}

int AudioWrite(intptr_t, std::span<const uint8_t>) {
    debugPrintf("AudioWrite should never be called\n");
    return 0;
}
