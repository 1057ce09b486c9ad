// The game's sounds: the table of "sounds.dat", sounds at ships and places, shared slots, the
// settings, and the services of each frame.
#pragma once

#include "game/names.h"
#include "game/sound/soundlib.h"

#include <string>
#include <string_view>

// A place for one sound that its owner starts again and again.
struct SoundSlot {
    Ref<Sound> sound;
    unsigned flags = 0;  // the owner's own
};

enum SfxStatus {
    sfxDone = 1,
    sfxPastEnd = 3,
    sfxNoVariants = 4,
    sfxNotLoaded = 6,
    sfxAlternate = 7
};

// --- The table --------------------------------------------------------------------------------

int sfxLoadTables();
int sfxUnloadTables();
int sfxIdFromName(std::string_view name);  // -1: no sound
int sfxDetailFromName(std::string_view word);
int sfxMemStreamFromName(std::string_view word);

struct SfxVariantInfo {
    std::string fileName;
    int number = 1;
    float value1 = 0, value2 = 0, level = 1;
    int detail = 0;
    float minDistance = 1000, maxDistance = 30000;
};
int sfxGetVariantCount(int id);
int sfxGetVariant(int id, int variant, SfxVariantInfo& out);
int sfxGetVariantAlternate(int id, int variant, int& alternate, int& memoryStream);
int sfxResolveId(int id);
int sfxPreloadId(int id, unsigned modeFlags, unsigned formatFlags);
int sfxReleaseId(int id);
int sfxLoad(SoundSlot& slot, int id, unsigned modeFlags, unsigned formatFlags, int kind);

// Kinds: 0 ".efx", 1 ".sfx", 2 ".vor", 3 ".vod", 4 ".egd", 5 ".scd".
int sfxOpenFile(SoundSlot& slot, std::string_view baseName, unsigned modeFlags,
                unsigned formatFlags, int kind);

// --- Sounds at ships, mounts and places
// -----------------------------------------------------------

enum SfxTargetFlag : unsigned {
    sfxAtShip = 0x1,
    sfxAtMount = 0x2,
    sfxAtPoint = 0x4,
    sfxFollow = 0x8
};

// One of the three, with its flag, and sfxFollow when the sound is to move with it.
struct SfxTarget {
    Ship* ship = nullptr;
    WeaponMount* mount = nullptr;
    const Vector* point = nullptr;
    bool follow = false;
};

bool sfxPlayAt(const SfxTarget& target, int id, bool placed);
int sfxStopAt(const SfxTarget& target, int id, int fadeTime);
bool sfxIsPlayingAt(const SfxTarget& target, int id);
int sfxPauseAt(const SfxTarget& target, int id, bool pause);
void sfxStopObjectSounds(const Ship* ship);
int sfxPlace3D(const Vector& position, Sound* sound);

// --- Slots and single sounds
// -------------------------------------------------------------------------

constexpr int sfxSlotCount = 53;
SoundSlot& sfxSlot(int index);

int sfxPlayInSlot(SoundSlot& slot, int id, unsigned modeFlags, unsigned formatFlags, int kind,
                  int numberOffset, int fadeTime, bool reload);
int sfxStart(Sound* sound, int fadeTime, int volume);
int sfxStop(Sound* sound, int fadeTime);
int sfxPauseSound(Sound* sound, bool pause);
int sfxStopLoops();
void sfxPauseLoops(int mode);  // 0 resumes; 2 spares the two bridge loops
int sfxScriptSoundPlay(std::string_view baseName, int fadeTime);
void sfxScriptSoundStop(int fadeTime);
void sfxAddLoadedBytes(int bytes);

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
};
int sfxSetSetting(int setting, int value);
int sfxGetSetting(int setting);  // -1 for any other number

// --- Each frame
// ----------------------------------------------------------------------------------------

void sfxUpdateListener();
void sfxProximitySounds();
void sfxUpdate3D();
void sfxUpdateAmbient();
void sfxWeaponVoiceUpdate();
void sfxSetTerrain(unsigned maskA, unsigned maskB);
void sfxListenerFollow(Ship* damaged, Ship* other);

// --- What the crew says about the ship's systems
// --------------------------------------------------------

int sfxLoadResourceRules();
int sfxBindShipResourceRules(Ship* ship);
void sfxResourceStatus(Resource* resource, float before, float now);
int sfxCrewRoleFromName(std::string_view word);
