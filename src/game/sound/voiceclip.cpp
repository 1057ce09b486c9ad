#include "game/sound/voiceclip.h"

#include "base/state.h"
#include "game/core/bridge.h"
#include "game/core/events.h"
#include "game/core/files.h"
#include "game/core/gamestate.h"
#include "game/core/paths.h"
#include "game/sound/sfx.h"

#include <limits>
#include <utility>

namespace {

constexpr int noClip = std::numeric_limits<int>::max();
constexpr int unknownLengthMs = 2000, bytesPerSecond = 44100;

struct Clip {
    Ref<Sound> sound;
    int priority = noClip;
    unsigned number = 0;  // how many clips there were
    std::function<void()> ended;
    TimedEvent timer;  // in place of a sound
    bool enabled = false;
    SoundIoHooks io;
};

ProgramState<Clip> clip;

// Its owner may start the next clip as he hears of the end. He has to be more important than the
// one that comes next already, if there is one.
void endClip(int nextPriority = noClip) {
    Sound* sound = clip->sound.get();
    clip->sound.reset();
    clip->priority = nextPriority;
    eventDelete(std::exchange(clip->timer, {}));
    const auto ended = std::exchange(clip->ended, nullptr);
    if (sound) {
        soundSetDeleteCallback(sound, nullptr);
        soundDelete(sound);
    }
    if (ended) ended();
}

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// The voices of a mission, "m" or "n" and its number, lie in the mission's own database.
bool isMissionVoice(std::string_view name) {
    const size_t folder = name.find_last_of("\\/");
    if (folder == std::string_view::npos) return false;
    name.remove_prefix(folder + 1);
    const char first = name.empty() ? ' ' : name[0];
    return (first == 'm' || first == 'M' || first == 'n' || first == 'N') && name.size() > 2 &&
           isDigit(name[1]) && isDigit(name[2]);
}

intptr_t openVoice(std::string_view name, int flags) {
    if (!isMissionVoice(name)) return clip->io.open(name, flags);
    dbSelectMission(1);
    const intptr_t file = clip->io.open(name, flags);
    dbSelectMission(0);
    return file;
}

Sound* startSound(std::string_view fileName, unsigned modeFlags, unsigned formatFlags) {
    Sound* sound = soundAllocate(modeFlags | soundDeleteWhenDone, formatFlags);
    if (!sound) return nullptr;
    SoundIoHooks hooks;
    hooks.open = openVoice;
    soundSetIoHooks(sound, hooks);
    const int volume = sfxGetSetting(sfxVoiceVolume);
    if (soundLoad(sound, fileName) == 0 && soundPlay(sound, 0, volume) == 0) return sound;
    soundDelete(sound);
    return nullptr;
}

int lengthMs(std::string_view fileName) {
    const intptr_t file = openVoice(mainResolvePathText(fileName), fileBinary);
    if (file == -1) return unknownLengthMs;
    const int64_t length = clip->io.length(file);
    clip->io.close(file);
    return static_cast<int>(length * 1000 / bytesPerSecond);
}

}  // namespace

void voiceInit() {
    clip->priority = noClip;
    clip->io = soundGetDefaultIoHooks();
    clip->enabled = true;
}

bool voicePlay(std::string_view fileName, Sound** out, unsigned modeFlags, unsigned formatFlags,
               int priority, std::function<void()> ended) {
    if (out) *out = nullptr;
    if (priority != 0 && priority >= clip->priority) return false;
    if (!mainIsMissionLoaded() || !clip->enabled) return false;
    const unsigned number = ++clip->number;
    endClip(priority);
    if (clip->number != number) return false;
    clip->ended = std::move(ended);
    const bool isMute = bridge().dialogSpeechIsOff();
    if (Sound* sound = isMute ? nullptr : startSound(fileName, modeFlags, formatFlags)) {
        soundSetDeleteCallback(sound, [] { endClip(); });
        clip->sound = sound;
        if (out) *out = sound;
        return true;
    }
    clip->timer = eventAdd(
        [] {
            clip->timer = {};
            endClip();
        },
        lengthMs(fileName));
    return true;
}

int hudVoicePriority() { return clip->priority; }
void voiceStop() { endClip(); }
void voiceCancel() { endClip(); }

void voiceEnable(int enabled) {
    clip->enabled = enabled != 0;
    if (!enabled) endClip();
}

void voiceUpdate() { bridge().mmQueuePlayNext(); }
