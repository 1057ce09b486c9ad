#include "game/sound/sfx.h"

#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/object.h"
#include "game/sound/soundservices.h"
#include "math/vector.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace {

constexpr int errorUnknown = 32;
constexpr int panCentre = 0x8000;

struct Playback {
    std::array<int, sfxSettingCount> settings{1, 1, 1, 1, 1, 1, 1, 1, 16, 0, 0, 0, 0};
    std::array<SoundSlot, sfxSlotCount> slots;
    SfxHooks hooks;
    bool bridgeWaits = false;  // at the next pause for a movie
    int lost = 0;
};

ProgramState<Playback> state;

bool limitReached() { return sfxPlayingCount() >= state->settings[sfxMostSounds]; }
int volumeSetting() { return state->settings[sfxSoundVolume]; }

int stopNow(Sound* sound, int fadeTime) {
    if (soundIsPaused(sound)) soundResume(sound);
    return soundStop(sound, fadeTime);
}

// --- Placement ----------------------------------------------------------------------------------

struct Placement {
    bool audible = false;
    int volume = 0, pan = panCentre;
};

Placement placeByCamera(const Vector& position, const Sound& sound, const Object3D& listener) {
    Placement placement;
    const Vector away = position - listener.position;
    const double distanceSquared =
        double{away.x} * away.x + double{away.y} * away.y + double{away.z} * away.z;
    if (sound.formatFlags & soundNoFalloff) {
        placement.volume = volumeSetting();
    } else {
        const double range = sound.hearingRangeSquared;
        if (!(distanceSquared <= range) || range <= 0) return placement;
        placement.volume = std::min(
            static_cast<int>((1 - distanceSquared / range) * volumeSetting()), volumeSetting());
    }
    placement.audible = placement.volume >= 1;
    if (sound.formatFlags & soundPanControl) {
        Vector seen;
        matrixTransposeTransformVector(away, listener.orientation, seen);
        const float length = vectorLength(seen);
        const float right = length > 0 ? seen.x / length : 0;
        placement.pan = std::clamp(panCentre - static_cast<int>(right * -32768), 0, 0xFFFF);
    }
    return placement;
}

const Object3D* listener() {
    const Camera* camera = cameraGetCurrent();
    const Object3D* object = camera ? cameraGetObject(camera) : nullptr;
    while (object && object->parent) object = object->parent;
    return object;
}

// --- Instances that follow a target -------------------------------------------------------------

SfxInstance* findFollowing(const SfxTarget& wanted, int id) {
    for (SfxInstance& instance : sfxInstances(id)) {
        const SfxTarget* target = instance.target.get();
        if (target && instance.sound && wanted.object && target->kind == wanted.kind &&
            target->object == wanted.object)
            return &instance;
    }
    return nullptr;
}

template <class Visit>
void forEachFollowing(Visit visit) {
    for (int id = 0; id < sfxIdCount; ++id) {
        // A callback may release the id, and its instances with it.
        for (size_t i = 0; i < sfxInstances(id).size(); ++i) {
            SfxInstance& instance = sfxInstances(id)[i];
            if (const auto target = instance.target) visit(instance, *target);
        }
    }
}

}  // namespace

Sound* sfxPlayAt(const SfxTarget& target, int id, bool placed) {
    if (!sfxTablesLoaded()) return nullptr;
    auto& instances = sfxInstances(sfxResolveId(id));
    const auto free = std::ranges::find_if(instances, [](const SfxInstance& instance) {
        return instance.sound && !soundIsGoingOn(instance.sound.get());
    });
    if (free == instances.end()) return nullptr;
    // The next one is heard first the next time, so that an id's files take turns.
    std::rotate(free, free + 1, instances.end());
    SfxInstance& instance = instances.back();
    instance.target.reset();
    Sound* sound = instance.sound.get();
    soundRewind(sound);
    if (!placed) {
        soundPan(sound, panCentre);  // it may have been at some ship before
        sfxStart(sound, 0, volumeSetting());
    } else {
        Vector position;
        if (!target.place || !target.place(position) || sfxPlace3D(position, sound) == 0)
            return nullptr;
    }
    if (target.follow) {
        const auto owner = std::make_shared<SfxTarget>(target);
        if (!placed) owner->place = nullptr;  // it can be stopped, but has no place to follow
        instance.target = owner;
    }
    return sound;
}

int sfxStopAt(const SfxTarget& target, int id, int fadeTime) {
    SfxInstance* instance = findFollowing(target, sfxResolveId(id));
    if (!instance) return 0;
    sfxStop(instance->sound.get(), fadeTime);
    instance->target.reset();
    return 1;
}

bool sfxIsPlayingAt(const SfxTarget& target, int id) {
    const SfxInstance* instance = findFollowing(target, sfxResolveId(id));
    return instance && soundIsGoingOn(instance->sound.get());
}

int sfxPauseAt(const SfxTarget& target, int id, bool pause) {
    const SfxInstance* instance = findFollowing(target, sfxResolveId(id));
    return instance ? sfxPauseSound(instance->sound.get(), pause) : errorUnknown;
}

void sfxStopObjectSounds(const Ship* ship) {
    forEachFollowing([ship](SfxInstance& instance, const SfxTarget& target) {
        if (target.ship != ship) return;
        instance.target.reset();
        sfxStop(instance.sound.get(), 0);
    });
}

int sfxPlace3D(const Vector& position, Sound* sound) {
    if (!sfxTablesLoaded()) return sfxNotLoaded;
    const Object3D* ear = listener();
    if (!ear || !sound) return 0;
    const Placement placement = placeByCamera(position, *sound, *ear);
    if (!placement.audible) return 0;
    soundPan(sound, placement.pan);
    sfxStart(sound, 0, placement.volume);
    return 1;
}

int sfxUpdate3DSound(const SfxTarget& target, Sound* sound) {
    if (!sound || soundIsEnded(sound) || !soundIsGoingOn(sound)) return 0;
    Vector position;
    if (!target.place || !target.place(position)) {
        sfxStop(sound, 0);
        return 0;
    }
    const Object3D* ear = listener();
    if (!ear) return 1;
    const Placement placement = placeByCamera(position, *sound, *ear);
    const bool hasFixedVolume = sound->formatFlags & (soundNoFalloff | soundNoPlacement);
    if (!hasFixedVolume && !placement.audible) {
        sfxStop(sound, 0);
        return 0;
    }
    if (!hasFixedVolume) soundVolume(sound, placement.volume);
    soundPan(sound, placement.pan);
    if (soundIsPaused(sound) && !soundAllPaused()) soundResume(sound);
    return 1;
}

void sfxUpdate3D() {
    forEachFollowing([](SfxInstance& instance, const SfxTarget& target) {
        Sound* const sound = instance.sound.get();
        if (target.place ? !sfxUpdate3DSound(target, sound) : !soundIsGoingOn(sound))
            instance.target.reset();
    });
}

// --- Slots and single sounds --------------------------------------------------------------------

SoundSlot& sfxSlot(int index) { return state->slots.at(static_cast<size_t>(index)); }

void sfxFreeSlots(int first, int end) {
    for (int i = first; i < end; ++i)
        if (Sound* sound = sfxSlot(i).sound.get()) soundDelete(sound);
}

void sfxResetSlots() {
    for (SoundSlot& slot : state->slots) slot.flags = 0;
}

int sfxPlayInSlot(SoundSlot& slot, int id, unsigned modeFlags, unsigned formatFlags, int kind,
                  int numberOffset, int fadeTime, bool reload) {
    if (!sfxTablesLoaded()) return sfxNotLoaded;
    SfxVariantInfo first;
    if (slot.sound && !reload) {
        if (id != sfxNone && sfxGetVariant(id, 0, first) == sfxDone &&
            first.detail > state->settings[sfxDetail]) {
            soundDelete(slot.sound.get());
            return sfxDone;
        }
    } else {
        if (id == sfxNone) return sfxDone;
        if (slot.sound) soundDelete(slot.sound.get());
        if (const int status = sfxLoad(slot, id, modeFlags, formatFlags, kind); status != sfxDone)
            return status;
        if (!slot.sound) return sfxDone;
        slot.sound->variantNumber += numberOffset;
    }
    soundRewind(slot.sound.get());
    sfxStart(slot.sound.get(), fadeTime, volumeSetting());
    return sfxDone;
}

int sfxPlayingCount() { return soundCountPlaying(true); }
int sfxLostCount() { return state->lost; }

int sfxStart(Sound* sound, int fadeTime, int volume) {
    if (!sound) return errorUnknown;
    if (!soundIsPlaying(sound) && limitReached()) {
        ++state->lost;
        return errorUnknown;
    }
    const int code = soundPlay(sound, fadeTime, volume);
    if (code == 0) sound->counted = true;
    return code;
}

int sfxStop(Sound* sound, int fadeTime) { return sound ? stopNow(sound, fadeTime) : 0; }

int sfxPauseSound(Sound* sound, bool pause) {
    return pause ? soundPause(sound) : soundResume(sound);
}

int sfxStopLoops() {
    int code = 0;
    sfxForEachEffect([&code](Sound* sound) { code = stopNow(sound, 0); });
    return code;
}

void sfxBridgeWaitsForMovie(bool on) { state->bridgeWaits = on; }

void sfxPauseLoops(int mode) {
    constexpr int forMovie = 2;
    const bool spareBridge = mode == forMovie && !std::exchange(state->bridgeWaits, false);
    sfxForEachEffect([&](Sound* sound) {
        const bool isBridge =
            sfxSlot(SoundSlot::engine).sound == sound || sfxSlot(SoundSlot::hum).sound == sound;
        if (spareBridge && isBridge) return;
        sfxPauseSound(sound, mode != 0);
    });
}

int sfxScriptSoundPlay(std::string_view baseName, int fadeTime) {
    SoundSlot& slot = sfxSlot(SoundSlot::script);
    if (slot.sound) soundDelete(slot.sound.get());
    constexpr unsigned mode = soundLoadedWhole | soundDeleteWhenDone | soundLoopForever;
    const int status = sfxOpenFile(slot, baseName, mode, sound16Bit, sfxLoop);
    if (status != sfxDone) return status;
    soundRewind(slot.sound.get());
    sfxStart(slot.sound.get(), fadeTime, volumeSetting());
    slot.flags = 1;
    return status;
}

void sfxScriptSoundStop(int fadeTime) {
    SoundSlot& slot = sfxSlot(SoundSlot::script);
    if (soundIsGoingOn(slot.sound.get())) sfxStop(slot.sound.get(), fadeTime);
    slot.flags = 0;
}

// --- Settings -----------------------------------------------------------------------------------

void sfxSetHooks(const SfxHooks& hooks) { state->hooks = hooks; }
const SfxHooks& sfxHooks() { return state->hooks; }

namespace {

void call(void (*hook)()) {
    if (hook) hook();
}

int switchSound(int on) {
    int& setting = state->settings[sfxSoundEnabled];
    if (setting == on) return 0;
    const SfxHooks& hooks = state->hooks;
    if (on) {
        setting = 1;
        musicRestart();
        const int status = sfxLoadTables();
        call(hooks.loadOwners);
        return status;
    }
    call(hooks.releaseOwners);
    soundShutdownAll();
    setting = 0;
    return sfxUnloadTables();
}

// Everything that was chosen by its quality is loaded anew.
int changeDetail(int detail) {
    int& setting = state->settings[sfxDetail];
    if (!state->settings[sfxSoundEnabled] || setting == detail) return 0;
    call(state->hooks.releaseOwners);
    setting = std::clamp(detail, 0, 2);
    sfxFreeSlots(9, sfxSlotCount);
    call(state->hooks.loadOwners);
    sfxResetSlots();
    return 0;
}

}  // namespace

int sfxSetSetting(int setting, int value) {
    if (setting < 0 || setting >= sfxSettingCount) return 0;
    const SfxHooks& hooks = state->hooks;
    int& stored = state->settings[static_cast<size_t>(setting)];
    switch (setting) {
        case sfxSoundEnabled:
            return switchSound(value != 0);
        case sfxDetail:
            return changeDetail(value);
        case sfxCrewReports:
        case sfxVerbals:
        case sfxWeaponSounds:
        case sfxExplosionSounds:
        case sfxDucking:
            stored = value != 0;
            return 0;
        case sfxMusicEnabled:
            if (std::exchange(stored, value != 0) == (value != 0)) return 0;
            if (stored)
                musicOpenList();
            else
                musicCloseList();
            return 0;
        default:
            stored = value = std::clamp(value, 0, soundFullVolume);
    }
    if (setting == sfxSoundVolume)
        sfxForEachEffect([value](Sound* sound) { soundVolume(sound, value); });
    if (setting == sfxMovieVolume && hooks.setMovieVolume) hooks.setMovieVolume(value);
    if (setting == sfxMusicVolume && hooks.setMusicVolume) hooks.setMusicVolume(value);
    return 0;
}

int sfxGetSetting(int setting) {
    const bool known = setting >= 0 && setting < sfxSettingCount;
    return known ? state->settings[static_cast<size_t>(setting)] : -1;
}
