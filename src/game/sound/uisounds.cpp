#include "game/sound/uisounds.h"

#include "base/state.h"
#include "game/sound/sfx.h"

#include <array>

namespace {

constexpr int soundFile = 1;  // ".sfx"
constexpr int slotCount = 4;

struct UiSounds {
    SoundSlot beep, click;
    std::array<SoundSlot, slotCount> computer, mechanical;
    char (*playerRace)() = nullptr;
};
ProgramState<UiSounds> sounds;

bool playerIsVarkesh() { return sounds->playerRace && sounds->playerRace() == 'V'; }

// Each slot gets a variant of its own, as far as there are so many.
void fill(std::array<SoundSlot, slotCount>& slots, int id) {
    const int variants = sfxGetVariantCount(id);
    if (variants <= 0) return;
    for (int i = 0; i < slotCount; ++i)
        sfxLoadVariant(slots[static_cast<size_t>(i)], id, i % variants, soundLoadedWhole,
                       sound16Bit, soundFile);
}

void start(std::array<SoundSlot, slotCount>& slots, int id, int index) {
    if (index < 0 || index >= slotCount) return;
    SoundSlot& slot = slots[static_cast<size_t>(index)];
    if (!soundIsPlaying(slot.sound.get()))
        sfxPlayInSlot(slot, id, soundLoadedWhole, sound16Bit, soundFile, 0, 0, false);
}

template <int index>
void startComputer() {
    ambientSoundStart(index);
}
template <int index>
void startMechanical() {
    ambientSoundStartBank34(index);
}

}  // namespace

void uiPlayBeep() {
    sfxPlayInSlot(sounds->beep,
                  playerIsVarkesh() ? SoundId::mechanicalButton : SoundId::computerButton,
                  soundLoadedWhole | soundDeleteWhenDone, sound16Bit, soundFile, 0, 0, false);
}
void uiPlayBeepShip() { uiPlayBeep(); }
void uiPlayBeepMenu() { uiPlayBeep(); }
void uiPlayClick() {
    sfxPlayInSlot(sounds->click, SoundId::menuButton, soundLoadedWhole, sound16Bit, soundFile, 0, 0,
                  true);
}

void ambientSoundsInit() {
    fill(sounds->computer, SoundId::computerButton);
    fill(sounds->mechanical, SoundId::mechanicalButton);
}
void ambientSoundsFree() {
    for (auto* const slots : {&sounds->computer, &sounds->mechanical})
        for (SoundSlot& slot : *slots) {
            if (slot.sound) soundDelete(slot.sound.get());
            slot = {};
        }
}

void ambientSoundStart(int slot) { start(sounds->computer, SoundId::computerButton, slot); }
void ambientSoundStartBank34(int slot) {
    start(sounds->mechanical, SoundId::mechanicalButton, slot);
}

std::span<void (*const)()> ambientSoundStarters() {
    static constexpr void (*starters[])() = {
        startComputer<0>,   startComputer<1>,   startComputer<2>,   startComputer<3>,
        startMechanical<0>, startMechanical<1>, startMechanical<2>, startMechanical<3>};
    return starters;
}

void uiSetPlayerRaceHook(char (*race)()) { sounds->playerRace = race; }
