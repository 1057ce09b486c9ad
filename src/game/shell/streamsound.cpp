#include "game/shell/streamsound.h"

#include "game/sound/memoryaudio.h"
#include "game/weapon/effects/filecache.h"

namespace {

constexpr int openFailed = 32;
constexpr int bufferCount = 2, bufferSize = 0x4000;
constexpr int stereoFormat = 3;

}  // namespace

SoundIoHooks streamSoundHooks() {
    SoundIoHooks hooks = sfxCompressedHooks();
    hooks.open = [](std::string_view name, int) {
        return sfxCompressedOpenData(fileCacheGet(name, {}));
    };
    return hooks;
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
