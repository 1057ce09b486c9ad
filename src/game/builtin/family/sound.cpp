// Single sounds of a script's own.
#include "base/state.h"
#include "game/builtin/registrar.h"
#include "game/core/files.h"
#include "game/core/paths.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"

#include <algorithm>
#include <array>

namespace {

constexpr uint32_t handleMark = 0xA0000000;
constexpr int noHandle = -1;
constexpr int firstStartError = 20, lastStartError = 32;

enum SoundplayFlag : int {
    playLooped = 0x1,
    play16Bit = 0x2,
    playPausable = 0x200,
    playFormat2 = 0x1000,
    playStereo = 0x2000,
};

struct ScriptSound {
    Ref<Sound> sound;  // the sound library may delete it
    bool pausable = false;
};

struct ScriptSounds {
    std::array<ScriptSound, 32> slots;
};

ProgramState<ScriptSounds> state;

unsigned modeOf(int flags) {
    const bool looped = flags & playLooped;
    if (flags & playPausable) return looped ? 2 : 6;
    return looped ? 1 : 5;
}

// What is compressed has 16 bits, also when the script doesn't say so.
bool has16Bits(const std::string& name, int flags) {
    std::string path = mainResolvePathText(name);
    return flags & play16Bit || soundFileFallback(path);
}

unsigned formatOf(const std::string& name, int flags) {
    const bool looped = flags & playLooped;
    if (has16Bits(name, flags)) return looped ? 40 : 8;
    return looped ? 48 : 16;
}

bool load(Sound* sound, const std::string& name, int flags) {
    if (flags & playLooped) soundSetLoop(sound, -1);
    if (flags & playFormat2) soundSetFormat(sound, 2);
    if (flags & playStereo) soundSetFormat(sound, 3);
    if (soundLoad(sound, name) != 0) return false;
    const int code = sfxStart(sound, 0, -1);
    return code < firstStartError || code > lastStartError;
}

int play(const std::string& name, int flags) {
    auto& slots = state->slots;
    const auto free = std::ranges::find_if(slots, [](const auto& slot) { return !slot.sound; });
    if (free == slots.end()) return noHandle;
    Sound* sound = soundAllocate(modeOf(flags), formatOf(name, flags));
    if (!sound) return noHandle;
    *free = {sound, (flags & playPausable) != 0};
    if (!load(sound, name, flags)) {
        soundDelete(free->sound.get());
        *free = {};
        return noHandle;
    }
    return static_cast<int>(static_cast<uint32_t>(free - slots.begin()) | handleMark);
}

void soundPlayBuiltin(const Arguments& arguments) {
    const int flags = arguments.integer(2);
    const std::string name = arguments.text(1);
    arguments.give(play(name, flags));
}

// Null for a handle that names no sound.
ScriptSound* soundOf(int handle) {
    const auto bits = static_cast<uint32_t>(handle);
    const uint32_t slot = bits & ~handleMark;
    if (handle == noHandle || !(bits & handleMark) || slot >= state->slots.size()) return nullptr;
    ScriptSound& entry = state->slots[slot];
    return entry.sound ? &entry : nullptr;
}

void pause(ScriptSound& entry) {
    if (entry.pausable)
        sfxPauseSound(entry.sound.get(), 1);
    else
        sfxStop(entry.sound.get(), 0);
}

void startAnew(ScriptSound& entry) {
    soundRewind(entry.sound.get());
    sfxStart(entry.sound.get(), 0, -1);
}

void resume(ScriptSound& entry) {
    if (entry.pausable)
        sfxPauseSound(entry.sound.get(), 0);
    else
        startAnew(entry);
}

void rewind(ScriptSound& entry) {
    if (!soundIsPlaying(entry.sound.get())) return;
    sfxStop(entry.sound.get(), 0);
    startAnew(entry);
}

void remove(ScriptSound& entry) {
    sfxStop(entry.sound.get(), 0);
    soundDelete(entry.sound.get());
    entry = {};
}

template <void (*act)(ScriptSound& entry)>
void withHandle(const Arguments& arguments) {
    const int handle = arguments.integer(1);
    if (ScriptSound* entry = soundOf(handle)) act(*entry);
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8098, "soundplay", 2, result, soundPlayBuiltin,
     "(file, flags) plays a sound: 1 looped, 2 raw samples of 16 bits, 0x200 a pause keeps its "
     "place; its handle, or -1"},
    {0x8099, "soundpause", 1, none, withHandle<pause>, "(sound) pauses it"},
    {0x809A, "soundresume", 1, none, withHandle<resume>, "(sound) lets it go on"},
    {0x809B, "soundstop", 1, none, withHandle<pause>, "(sound) stops it"},
    {0x809C, "soundrewind", 1, none, withHandle<rewind>, "(sound) starts a playing sound anew"},
    {0x809D, "sounddelete", 1, none, withHandle<remove>, "(sound) stops and frees it"},
};

}  // namespace

std::span<const BuiltinRow> soundBuiltins() { return rows; }

void windowBuiltinsStopSounds() {
    for (ScriptSound& entry : state->slots)
        if (entry.sound) remove(entry);
}
