// The game's sounds while it runs: effects at ships and places, shared slots for loops, the
// settings, and the limit on sounds at once.
//
// There is no card that places sounds: each frame computes loudness and balance from the camera.
// Ships are known here only through SfxTarget, which game/ship makes.
#pragma once

#include "game/names.h"
#include "game/sound/sfxtable.h"

#include <functional>
#include <string_view>

struct Vector;

// --- Sounds at ships, mounts and places ---------------------------------------------------------

enum class SfxTargetKind { none, ship = 1, mount = 2, point = 4 };

struct SfxTarget {
    SfxTargetKind kind = SfxTargetKind::none;
    const void* object = nullptr;  // who it is: the ship, or the mount
    const Ship* ship = nullptr;    // to which it belongs
    bool follow = false;           // each frame; only then it is found again by its target
    // Where it is now; false: in another star system, or gone. Not needed for what isn't placed.
    std::function<bool(Vector& position)> place;
};

// The sound that plays, or null. Not placed, it is heard at full volume in the middle.
Sound* sfxPlayAt(const SfxTarget& target, int id, bool placed);
int sfxStopAt(const SfxTarget& target, int id, int fadeTime);
bool sfxIsPlayingAt(const SfxTarget& target, int id);
int sfxPauseAt(const SfxTarget& target, int id, bool pause);
void sfxStopObjectSounds(const Ship* ship);
int sfxPlace3D(const Vector& position, Sound* sound);         // places and starts it
int sfxUpdate3DSound(const SfxTarget& target, Sound* sound);  // 0: it can't be heard any more
void sfxUpdate3D();                                           // once a frame

// --- Slots and single sounds --------------------------------------------------------------------

constexpr int sfxSlotCount = 53;
SoundSlot& sfxSlot(int index);
void sfxFreeSlots(int first, int end);
void sfxResetSlots();  // the owners' flags

int sfxPlayInSlot(SoundSlot& slot, int id, unsigned modeFlags, unsigned formatFlags, int kind,
                  int numberOffset, int fadeTime, bool reload);
int sfxStart(Sound* sound, int fadeTime, int volume);
int sfxStop(Sound* sound, int fadeTime);
int sfxPauseSound(Sound* sound, bool pause);
int sfxStopLoops();
void sfxPauseLoops(int mode);  // 0 resumes; 2, for a conversation or movie, spares the bridge's two
void sfxBridgeWaitsForMovie(bool on);  // the next pause of that kind takes them too
int sfxPlayingCount();
int sfxLostCount();  // that weren't started since too many played
int sfxScriptSoundPlay(std::string_view baseName, int fadeTime);
void sfxScriptSoundStop(int fadeTime);
void sfxAddLoadedBytes(int bytes);

// --- Settings -----------------------------------------------------------------------------------

enum SfxSetting {
    sfxSoundEnabled,
    sfxCrewReports,
    sfxVerbals,
    sfxMusicEnabled,
    sfxWeaponSounds,
    sfxExplosionSounds,
    sfxDucking,
    sfxDetail,
    sfxMostSounds,
    sfxSoundVolume,
    sfxMovieVolume,
    sfxMusicVolume,
    sfxVoiceVolume,
    sfxSettingCount,
};
int sfxSetSetting(int setting, int value);
int sfxGetSetting(int setting);  // -1 for any other number

// What later rooms do when a setting changes, and with the tables.
struct SfxHooks {
    void (*tablesLoaded)() = nullptr;
    void (*tablesUnloaded)() = nullptr;
    // Everyone who keeps sounds by their ids gives them back, or takes them again.
    void (*loadOwners)() = nullptr;
    void (*releaseOwners)() = nullptr;
    void (*setMovieVolume)(int volume) = nullptr;
    void (*setMusicVolume)(int volume) = nullptr;
};
void sfxSetHooks(const SfxHooks& hooks);
const SfxHooks& sfxHooks();
