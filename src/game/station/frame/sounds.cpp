#include "game/station/frame/sounds.h"

#include "game/sound/sfx.h"
#include "game/sound/uisounds.h"
#include "Wbx/buttons.h"

#include <utility>

namespace {

constexpr int fadeMs = 100;

struct Click {
    int id, slot;
};
constexpr Click powerOn{SoundId::powerOn, SoundSlot::powerOn},
    powerOff{SoundId::powerOff, SoundSlot::powerOff};

}  // namespace

void stationPlaySound(int id, int slot) {
    SoundSlot& ambience = sfxSlot(slot);
    if (ambience.flags) return;
    stationStopAmbient();
    ambience.flags = 1;
    sfxPlayInSlot(ambience, id, soundLoadedWhole | soundDeleteWhenDone | soundLoopForever,
                  sound16Bit, sfxLoop, 0, fadeMs, false);
}

void stationStopAmbient() {
    for (int slot = SoundSlot::engineeringStation; slot <= SoundSlot::damageStation; ++slot)
        if (std::exchange(sfxSlot(slot).flags, 0u)) sfxStop(sfxSlot(slot).sound.get(), fadeMs);
}

void stationLoadPowerSounds() {
    for (const Click click : {powerOn, powerOff})
        sfxLoad(sfxSlot(click.slot), click.id, soundLoadedWhole, sound16Bit, sfxEffect);
}

void stationFreePowerSounds() { sfxFreeSlots(powerOn.slot, powerOff.slot + 1); }

void stationPlayPowerClick(bool on) {
    const Click click = on ? powerOn : powerOff;
    SoundSlot& slot = sfxSlot(click.slot);
    if (!slot.sound) return;
    sfxStop(slot.sound.get(), 0);
    sfxPlayInSlot(slot, click.id, soundLoadedWhole, sound16Bit, sfxEffect, 0, 0, false);
}

void stationPlayEffect(int id, int slot) {
    sfxPlayInSlot(sfxSlot(slot), id, soundLoadedWhole | soundDeleteWhenDone, sound16Bit, sfxEffect,
                  0, 0, false);
}

void stationGiveButtonSounds(int buttonId) {
    const auto beep = [](int, int) { ambientSoundStart(0); };
    winsysButtonSetFeedbackProcs(buttonId, beep, beep);
}
