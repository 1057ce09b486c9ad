#include "game/ship/life/playersounds.h"

#include "base/state.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/ship/load/soundset.h"
#include "game/ship/ship.h"
#include "game/sound/sfx.h"
#include "game/sound/sfxtable.h"
#include "game/sound/soundlib.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr unsigned loop = soundLoadedWhole | soundLoopForever;
constexpr int quickFadeMs = 100, slowFadeMs = 1000;

struct SlotSound {
    PlayerSound slot;
    int id;
    unsigned mode = loop, format = sound16Bit;
};
constexpr SlotSound commonSounds[] = {
    {PlayerSound::impulse, SoundId::engine, loop, sound16Bit | soundFrequencyControl},
    {PlayerSound::warp, SoundId::warpCruise},
    {PlayerSound::collisionAlarm, SoundId::collisionAlarm},
    {PlayerSound::cloak, SoundId::cloak, soundLoadedWhole},
    {PlayerSound::decloak, SoundId::decloak, soundLoadedWhole},
    {PlayerSound::majorCollision, SoundId::majorCollision, soundLoadedWhole},
    {PlayerSound::minorCollision, SoundId::minorCollision, soundLoadedWhole},
};
// Hums and general alerts have their ids in the order of these races.
constexpr std::string_view races = "AVNCMD";
constexpr int usualRace = 1;

struct PlayerSounds {
    int raceLetter = 0;                  // of those that are loaded
    double lastRetune = 0, sampled = 0;  // real seconds
    float tunedSpeed = 0;
};
ProgramState<PlayerSounds> state;

Sound* soundOf(PlayerSound slot) { return shipPlayerSound(slot).sound.get(); }

bool hasBridge(const Ship* ship) { return ship && !shipHasSilentName(ship); }

void load(const SlotSound& row) {
    sfxLoad(shipPlayerSound(row.slot), row.id, row.mode, row.format, sfxLoop);
}

void freeAll() { sfxFreeSlots(0, static_cast<int>(PlayerSound::minorCollision) + 1); }

void retune(const Ship* ship, Sound* engine) {
    constexpr double shortestInterval = 0.25;
    constexpr int restingPitch = 22050;
    state->sampled = clockGetRealTime();
    if (state->sampled - state->lastRetune < shortestInterval) return;
    const float share = ship->MaxVelocity != 0 ? ship->speed / ship->MaxVelocity : 0;
    const float rise = std::min(std::abs(share * 7000), float{restingPitch});
    soundSetFrequency(engine, restingPitch + static_cast<int>(rise));
    state->lastRetune = state->sampled;
    state->tunedSpeed = ship->speed;
}

void updateImpulse(const Ship* ship) {
    Sound* const engine = soundOf(PlayerSound::impulse);
    if (engine && !soundIsPlaying(engine)) {
        shipStopPlayerSound(PlayerSound::warp, quickFadeMs);
        soundSetFrequency(engine, 0);
        shipPlayPlayerSound(PlayerSound::impulse, quickFadeMs);
        state->lastRetune = clockGetRealTime() + 1;
    }
    if (engine && ship->speed != state->tunedSpeed)
        retune(ship, engine);
    else
        state->lastRetune = state->sampled;
}

}  // namespace

SoundSlot& shipPlayerSound(PlayerSound sound) { return sfxSlot(static_cast<int>(sound)); }

void shipPlayPlayerSound(PlayerSound sound, int fadeTime) {
    if (soundOf(sound) && !soundIsPlaying(soundOf(sound)))
        sfxPlayInSlot(shipPlayerSound(sound), sfxNone, 0, 0, sfxLoop, 0, fadeTime, false);
}

void shipStopPlayerSound(PlayerSound sound, int fadeTime) {
    if (soundOf(sound) && soundIsGoingOn(soundOf(sound))) sfxStop(soundOf(sound), fadeTime);
}

void shipLoadPlayerSounds(const Ship* ship) {
    if (!hasBridge(ship)) return;
    debugPrint("Loading sounds for player ship %s...", ship->name.c_str());
    freeAll();
    for (const SlotSound& row : commonSounds) load(row);
    const size_t found = races.find(static_cast<char>(ship->raceLetter));
    const int race = found == races.npos ? usualRace : static_cast<int>(found);
    load({PlayerSound::generalAlert, SoundId::generalAlert + race});
    load({PlayerSound::hum, SoundId::hum + race});
    state->raceLetter = ship->raceLetter;
    debugPrint("Done!\n");
}

void shipFreePlayerSounds(const Ship* ship) {
    if (!hasBridge(ship)) return;
    debugPrint("Freeing sounds for player ship %s...", ship->name.c_str());
    freeAll();
    debugPrint("Done!\n");
}

void shipStopBridgeSounds() {
    for (const PlayerSound sound : {PlayerSound::impulse, PlayerSound::warp, PlayerSound::hum})
        shipStopPlayerSound(sound, quickFadeMs);
    // No collision pass would end it without a player.
    shipStopPlayerSound(PlayerSound::collisionAlarm);
}

void shipStartBridgeSounds(const Ship* ship) {
    // They are gone as well when the sound was switched off and on between two missions.
    if (ship->raceLetter != state->raceLetter || !soundOf(PlayerSound::impulse))
        shipLoadPlayerSounds(ship);
    shipPlayPlayerSound(PlayerSound::impulse, slowFadeMs);
    shipPlayPlayerSound(PlayerSound::hum, slowFadeMs);
}

void shipUpdateEngineSounds(const Ship* ship) {
    constexpr float warpSpeed = 10000;
    if (ship->flags2.has(ShipState2::silent) || !sfxGetSetting(sfxSoundEnabled)) return;
    if (Sound* const hum = soundOf(PlayerSound::hum); hum && !soundIsGoingOn(hum))
        shipPlayPlayerSound(PlayerSound::hum, quickFadeMs);
    if (ship->speed < warpSpeed || !ship->flags.hasAny(shipWarpStates)) return updateImpulse(ship);
    if (Sound* const engine = soundOf(PlayerSound::impulse); engine && !soundIsFading(engine))
        shipStopPlayerSound(PlayerSound::impulse, quickFadeMs);
    if (ship->flags2.has(ShipState2::warpFlight))
        shipPlayPlayerSound(PlayerSound::warp, quickFadeMs);
}
