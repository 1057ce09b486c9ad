#include "game/sound/music.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/sound/audiofiles.h"
#include "game/sound/jumplist.h"
#include "game/sound/soundlib.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace {

constexpr int noSong = -1, tagPlays = -1, mostSongs = 255;
constexpr intptr_t noFile = -1;

struct Player {
    bool initialized = false, enabled = false;
    int volume = soundFullVolume;
    std::function<std::string(std::string_view)> fileHook;
    DbDatabase* database = nullptr;
    std::vector<MusicSong> songs;

    Ref<Sound> stream;
    intptr_t file = noFile;
    std::string piece;  // the name of the part or tag to be played
    int current = noSong, part = 0, selected = 0;
    int wanted = noSong;  // what was selected last, though there may be no music to play it
    bool fading = false;
    bool selectedWaits = false;  // for the stream's end, which is near
};
ProgramState<Player> player;

// The music's database is the current one until the end of a block.
class InMusicDatabase {
public:
    InMusicDatabase() {
        if (player->database) dbSelect(player->database);
    }
    ~InMusicDatabase() {
        if (player->database) dbSelect(before_);
    }

private:
    DbDatabase* before_ = dbGetCurrent();
};

std::string mapped(std::string_view name) {
    return player->fileHook ? player->fileHook(name) : std::string(name);
}

std::string readText(std::string_view path) {
    const auto bytes = fileLoadWhole(GamePath(std::string(path)));
    if (!bytes) logMissing("music list", path);
    return bytes ? std::string(textOf(*bytes)) : "";
}

int songCount() { return static_cast<int>(player->songs.size()); }

const MusicSong* songAt(int number) {
    if (number < 0 || number >= songCount()) return nullptr;
    const MusicSong& song = player->songs[static_cast<size_t>(number)];
    return song.parts.empty() ? nullptr : &song;
}

// --- The sequence of parts ----------------------------------------------------------------------

void closePiece() {
    if (player->file != noFile) audioFileClose(std::exchange(player->file, noFile));
}

void openPiece() {
    const InMusicDatabase database;
    const std::string path = mapped(player->piece + ".mus");
    player->file = AudioOpen(path, fileBinary);
    if (player->file == noFile) logMissing("music", path);
}

void goOnWith(int number, size_t part) {
    const MusicSong* const song = songAt(number);
    player->current = song ? number : songCount();
    player->part = static_cast<int>(part);
    player->piece = song ? song->name + song->parts[part].name : "";
}

void endSong() {
    debugPrint("Ending song\n");
    player->selectedWaits = player->selected != player->current;
    if (!player->selectedWaits) player->wanted = noSong;
    goOnWith(noSong, 0);
}

void choosePiece() {
    if (player->part == tagPlays) return goOnWith(player->selected, 0);
    const MusicSong& song = *songAt(player->current);
    const MusicPart& part = song.parts[static_cast<size_t>(player->part)];
    const auto jumpTo = [&](int number) {
        return songAt(number) ? part.jumps[static_cast<size_t>(number)] : std::nullopt;
    };
    if (const auto next = jumpTo(player->selected)) return goOnWith(player->selected, *next);
    if (part.tag.empty()) {
        const auto own = jumpTo(player->current);
        return own ? goOnWith(player->current, *own) : endSong();
    }
    if (textEqualNoCase(part.tag, "none")) return goOnWith(player->selected, 0);
    if (textEqualNoCase(part.tag, "end")) return endSong();
    player->piece = song.name + part.tag;
    player->part = tagPlays;
    player->current = player->selected;
}

// The stream's read hook. Less than was asked for ends the stream.
int musicOpenSong(intptr_t, std::span<uint8_t> buffer) {
    size_t done = 0;
    while (done < buffer.size() && !player->piece.empty()) {
        const bool fresh = player->file == noFile;
        if (fresh) openPiece();
        const auto rest = buffer.subspan(done);
        const auto count = static_cast<size_t>(std::max(audioFileRead(player->file, rest), 0));
        done += count;
        if (count == rest.size()) break;
        const bool silent = fresh && count == 0 && player->part != tagPlays;
        closePiece();
        choosePiece();
        if (!silent) continue;
        std::ranges::fill(rest, 0);
        done = buffer.size();
    }
    return static_cast<int>(done);
}

// --- The stream ---------------------------------------------------------------------------------

void musicStreamDeleted() {
    player->stream.reset();
    closePiece();
    player->piece.clear();
    player->current = noSong;
    if (std::exchange(player->fading, false) && !player->selectedWaits) player->selected = 0;
}

void deleteStream() {
    player->selectedWaits = false;
    if (player->stream) soundDelete(player->stream.get());
}

bool streamPlays() { return player->stream && soundIsGoingOn(player->stream.get()); }

bool startStream() {
    constexpr int stereo = 3, buffers = 4, bufferSize = 32768;
    Sound* const sound = soundAllocate(soundStreamed | soundDeleteWhenDone | soundEndsWithData,
                                       soundVolumeControl | sound16Bit);
    if (!sound) return false;
    player->stream = sound;
    soundSetFormat(sound, stereo);
    soundSetStreamBuffers(sound, buffers, bufferSize);
    soundSetIoHooks(sound, {.open = [](std::string_view, int) -> intptr_t { return 1; },
                            .close = [](intptr_t) {},
                            .read = musicOpenSong,
                            .write = [](intptr_t, std::span<const uint8_t>) { return 0; },
                            .seek = [](intptr_t, int, int) { return 0; },
                            .tell = [](intptr_t) { return 0; },
                            .length = [](intptr_t) { return INT_MAX; }});
    soundSetDeleteCallback(sound, musicStreamDeleted);
    if (soundLoad(sound, "empty") == 0 && soundPlay(sound, 0, player->volume) == 0) return true;
    deleteStream();
    return false;
}

}  // namespace

void musicInit() {
    player->initialized = player->enabled = true;
    if (player->database || !fileExists("music.dat")) return;
    DbDatabase* const before = dbGetCurrent();
    player->database = dbOpen("music.dat", "", "");
    dbSelect(before);
}

void musicShutdown() {
    deleteStream();
    if (player->database) dbClose(std::exchange(player->database, nullptr));
    player->songs.clear();
    player->initialized = false;
}

void musicEnable(bool enabled) {
    player->enabled = enabled;
    if (!enabled) musicStopSong();
}

void mediaSetFileHook(std::function<std::string(std::string_view)> hook) {
    player->fileHook = std::move(hook);
}

int musicLoadList(std::string_view fileName) {
    if (!player->initialized) return musicNotInitialized;
    deleteStream();
    const InMusicDatabase database;
    const std::string list = readText(fileName);
    LineReader lines(list);
    const int count = std::min(textLeadingInt(lines.next().value_or("")), mostSongs);
    std::vector<std::string> texts;
    for (auto name = lines.next(); name && std::ssize(texts) < count; name = lines.next())
        texts.push_back(readText(mapped(*name)));
    player->songs = musicReadJumpLists(texts);
    if (player->wanted != noSong) musicSelectSong(player->wanted);
    return musicDone;
}

int musicPlaySong(int song) {
    if (!player->initialized) return musicNotInitialized;
    player->wanted = song;
    if (player->songs.empty()) return musicNoSongs;
    if (!player->enabled) return musicNoSound;
    deleteStream();
    player->selected = std::clamp(song, 0, songCount());
    goOnWith(player->selected, 0);
    return startStream() ? musicDone : musicNoSound;
}

int musicSelectSong(int song) {
    player->wanted = song;
    if (!player->initialized) return musicNotInitialized;
    player->selected = std::clamp(song, 0, songCount());
    if (!streamPlays())
        musicPlaySong(player->selected);
    else if (player->fading || player->piece.empty())
        player->selectedWaits = true;
    return musicDone;
}

int musicStopSong() {
    player->wanted = noSong;
    if (!player->initialized) return musicNotInitialized;
    const bool played = player->stream.get() != nullptr;
    deleteStream();
    player->selected = 0;
    return played ? musicDone : musicNothingPlays;
}

void musicFadeOut(int milliseconds) {
    player->wanted = noSong;
    player->selectedWaits = false;
    if (!streamPlays()) return;
    player->fading = true;
    soundStop(player->stream.get(), milliseconds);
}

int musicCurrentSong() { return player->current; }

void musicUpdate() {
    if (player->selectedWaits && !streamPlays()) {
        player->selectedWaits = false;
        musicPlaySong(player->selected);
    }
}

int musicGetVolume() { return player->volume; }

void musicSetVolume(int volume) {
    player->volume = std::clamp(volume, 0, soundFullVolume);
    if (player->stream && !player->fading) soundVolume(player->stream.get(), player->volume);
}
