// Bodies that let the game run silently until the sound library is there.
#include "game/sound/audiofiles.h"
#include "game/sound/sfx.h"
#include "game/sound/voices.h"

int soundInit(int, int, int, int, int) { return 0; }
void soundClose() {}
void soundSetHardware3D(bool) {}
bool soundHardware3D() { return false; }
std::string soundGetErrorText(int) { return {}; }
Sound* soundAllocate(unsigned, unsigned) { return nullptr; }
int soundLoad(Sound*, std::string_view) { return 22; }
int soundPlay(Sound*, int, int) { return 22; }
int soundStop(Sound*, int) { return 22; }
int soundDelete(Sound*) { return 22; }
int soundServiceAll() { return 0; }
bool soundIsPlaying(Sound*) { return false; }
int soundSetFormat(Sound*, int) { return 22; }
int soundSetIoHooks(Sound*, const SoundIoHooks&) { return 22; }
int soundSetNameHook(std::function<std::string(std::string_view)>) { return 0; }
int soundPauseAll() { return 0; }
int soundResumeAll() { return 0; }
bool soundAllPaused() { return false; }
int soundSetStreamBuffers(Sound*, int, int) { return 22; }

void audioFileHooksInstall(SoundExtensionRule) {}
void audioFileHooksFree() {}

int sfxLoadTables() { return sfxDone; }
int sfxUnloadTables() { return sfxDone; }
int sfxGetVariantCount(int) { return 0; }
int sfxGetVariant(int, int, SfxVariantInfo&) { return sfxNoVariants; }
int sfxGetVariantAlternate(int, int, int&, int&) { return sfxNoVariants; }
int sfxOpenFile(SoundSlot&, std::string_view, unsigned, unsigned, int) { return sfxNotLoaded; }
int sfxPlayInSlot(SoundSlot&, int, unsigned, unsigned, int, int, int, bool) { return sfxNotLoaded; }
int sfxStopLoops() { return 0; }
void sfxPauseLoops(int) {}
int sfxGetSetting(int setting) {
    constexpr int atStart[] = {1, 1, 1, 1, 1, 1, 1, 1, 16, 0, 0, 0, 0};
    return setting >= 0 && setting <= sfxVoiceVolume ? atStart[setting] : -1;
}
void sfxUpdateListener() {}
void sfxProximitySounds() {}
void sfxUpdate3D() {}
void sfxUpdateAmbient() {}
void sfxWeaponVoiceUpdate() {}

void sfxVoiceService() {}
void voiceStop() {}
void voiceUpdate() {}
bool warpSequenceActive() { return false; }
void sfxCancelVoicesByOwner(ScriptProgram*, int, int) {}
