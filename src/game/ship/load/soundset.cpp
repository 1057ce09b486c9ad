#include "game/ship/load/soundset.h"

#include "game/core/debug.h"
#include "game/core/paths.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/sound/sfx.h"

#include <utility>

namespace {

constexpr unsigned once = soundLoadedWhole | sound3D, looped = once | soundLoopForever;
constexpr unsigned usualFormat = soundVolumeControl | soundPanControl | sound16Bit;

struct Preload {
    int id;
    unsigned mode = once, format = usualFormat;
};

constexpr Preload everyShipsSounds[] = {
    {SoundId::cloak},
    {SoundId::decloak},
    {SoundId::majorCollision},
    {SoundId::minorCollision},
    {SoundId::warpRampUp},
    {SoundId::warpIdle, looped},
    {SoundId::warpAcceleration, soundLoadedWhole, usualFormat | soundNoPlacement},
    {SoundId::warpBoom, soundLoadedWhole, usualFormat | soundNoFalloff},
    {SoundId::warpDeceleration},
    {SoundId::tractorRepel},
    {SoundId::cageOff},
};

// Marks it as silent when it is.
bool isSilentByName(Ship& ship) {
    const bool silent = shipHasSilentName(&ship);
    if (silent) ship.flags2.set(ShipState2::silent);
    return silent;
}

void preload(const Preload& sound, std::vector<int>& preloaded) {
    if (sound.id != sfxNone && sfxPreloadId(sound.id, sound.mode, sound.format) != sfxNotLoaded)
        preloaded.push_back(sound.id);
}

void release(std::vector<int>& preloaded) {
    for (const int id : std::exchange(preloaded, {})) sfxReleaseId(id);
}

Sound* load(std::string_view fileName, SoundSlot* slot, const SetSoundOptions& options) {
    if (slot && slot->sound) soundDelete(slot->sound.get());
    const unsigned mode = options.modeFlags | (slot ? 0u : unsigned{soundDeleteWhenDone});
    Sound* const sound = soundAllocate(mode, options.formatFlags);
    if (!sound) return nullptr;
    if (options.streamBuffers != -1 && options.streamBufferSize != -1)
        soundSetStreamBuffers(sound, options.streamBuffers, options.streamBufferSize);
    if (options.forceStereo) soundSetFormat(sound, 3);
    if (options.hooks) soundSetIoHooks(sound, *options.hooks);
    if (const int error = soundLoad(sound, fileName)) {
        debugPrint("Couldn't find sound %s, error code %d\n", mainResolvePath(fileName).c_str(),
                   error);
        soundDelete(sound);
        return nullptr;
    }
    if (mode & soundDeleteWhenDone && options.onStop) soundSetStopCallback(sound, options.onStop);
    if (slot) slot->sound = sound;
    return sound;
}

}  // namespace

bool shipHasSilentName(const Ship* ship) {
    return shipIsExternalCamera(ship) || ship->name.starts_with("UNO");
}

void shipLoadSounds(Ship* ship) {
    if (isSilentByName(*ship)) return;
    release(ship->preloadedSounds);
    const auto& plain = ship->tractorSounds;
    const auto& weapon = ship->tractorWeaponSounds;
    const Preload own[] = {{plain[0]},  {plain[1], looped},       {plain[2]},
                           {weapon[0]}, {weapon[1], looped},      {weapon[2]},
                           {weapon[3]}, {ship->raceSound, looped}};
    for (const Preload& sound : everyShipsSounds) preload(sound, ship->preloadedSounds);
    for (const Preload& sound : own) preload(sound, ship->preloadedSounds);
    shipPreloadWeaponSounds(ship);
}

void shipFreeSounds(Ship* ship) {
    isSilentByName(*ship);  // a ship that was renamed since still gives back what it took
    release(ship->preloadedSounds);
    shipReleaseWeaponSounds(ship);
}

void shipPreloadWeaponSounds(Ship* ship) {
    if (isSilentByName(*ship)) return;
    shipReleaseWeaponSounds(ship);
    for (const WeaponGroup& group : ship->weaponGroups)
        if (!group.flags.hasAny({WeaponFlag::tractor, WeaponFlag::gdds}))
            preload({group.sound}, ship->preloadedWeaponSounds);
}

void shipReleaseWeaponSounds(Ship* ship) { release(ship->preloadedWeaponSounds); }

std::string shipSoundFileName(const Ship* ship, std::string_view baseName) {
    return std::string(baseName) + (ship && ship == shipGetPlayer() ? ".sfx" : ".efx");
}

bool shipLoadSetSound(std::string_view fileName, SoundSlot* slot, const SetSoundOptions& options) {
    SetSoundOptions placed = options;
    placed.forceStereo = false;
    if (slot) placed.formatFlags |= soundVolumeControl | soundPanControl;
    return load(fileName, slot, placed) != nullptr;
}

bool shipPlayPlayerSetSound(std::string_view fileName, SoundSlot* slot,
                            const SetSoundOptions& options) {
    Sound* const sound = load(fileName, slot, options);
    if (sound) sfxStart(sound, 0, soundFullVolume);
    return sound != nullptr;
}

bool shipPlayOwnSound(const Ship* ship, std::string_view baseName, SoundSlot* slot,
                      const SetSoundOptions& options) {
    const std::string fileName = shipSoundFileName(ship, baseName);
    return ship && ship == shipGetPlayer() ? shipPlayPlayerSetSound(fileName, slot, options)
                                           : shipLoadSetSound(fileName, slot, options);
}
