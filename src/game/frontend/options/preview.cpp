#include "game/frontend/options/preview.h"

#include "base/state.h"
#include "game/screen/scrolldevice.h"
#include "game/sound/music.h"
#include "game/sound/soundlib.h"

#include <optional>
#include <utility>

namespace {

constexpr int sampleEffect = SoundId::disruptor, sampleSong = 1;
constexpr std::string_view sampleLine = "cweap00";
constexpr unsigned sampleMode = soundLoadedWhole | soundLoopForever;

struct Preview {
    SoundSlot slot;
    std::optional<SfxSetting> running;
};
ProgramState<Preview> preview;

// False when there is nothing to stop afterwards.
bool start(SfxSetting volume) {
    SoundSlot& slot = preview->slot;
    switch (volume) {
        case sfxSoundVolume:
            sfxPlayInSlot(slot, sampleEffect, sampleMode, sound16Bit, sfxLoop, 0, 0, true);
            return true;
        case sfxVoiceVolume:
            if (sfxOpenFile(slot, sampleLine, sampleMode, sound16Bit, sfxReport) == sfxDone)
                soundPlay(slot.sound.get(), 0, sfxGetSetting(volume));
            return true;
        case sfxMusicVolume:
            return musicCurrentSong() == -1 && musicPlaySong(sampleSong) == musicDone;
        default:
            return false;
    }
}

}  // namespace

void optionsPreviewVolume(SfxSetting volume) {
    if (!deviceMouseIsDown()) return;
    if (preview->running != volume) {
        optionsStopPreview();
        if (start(volume)) preview->running = volume;
    } else if (preview->slot.sound) {
        soundVolume(preview->slot.sound.get(), sfxGetSetting(volume));
    }
}

void optionsStopPreview() {
    if (std::exchange(preview->running, {}) == sfxMusicVolume) musicStopSong();
    if (preview->slot.sound) soundDelete(preview->slot.sound.get());
}
