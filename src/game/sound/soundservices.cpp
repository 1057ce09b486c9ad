#include "game/sound/soundservices.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/paths.h"
#include "game/sound/audiofiles.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "platform/process.h"

#include <cstdio>
#include <string>

namespace {

constexpr int usualRate = 22050;
constexpr int streamBuffers = 8, streamBufferSize = 0x4000;

struct Services {};
ProgramState<Services> services;

// The line has to read "rate=": this key was always looked for on its own, blanks and all.
int readRate() {
    int rate = 0;
    const DbFilePtr file = fileOpen("qel.cfg", "r");
    for (std::string line; dbfReadLine(line, dbfAnyLength, file);) {
        const size_t equals = line.find('=');
        if (equals != line.npos && textEqualNoCase(line.substr(0, equals), "rate"))
            rate = textLeadingInt(line.substr(equals + 1));
    }
    return rate;
}

struct Failure {
    int code;
    const char* text;
};
constexpr Failure fatalFailures[] = {
    {1, "driver not loaded\n"},   {6, "Invalid sound driver id\n"},
    {7, "No driver found\n"},     {16, "Invalid sound port\n"},
    {17, "Invalid IRQ\n"},        {18, "Invalid DMA\n"},
    {20, "No device detected\n"},
};

void reportFailure(int code) {
    for (const Failure& failure : fatalFailures) {
        if (failure.code != code) continue;
        std::fputs(failure.text, stdout);
        std::fputs(failure.text, stderr);
        Process::get().exit(1);
    }
    std::printf("Unknown error %d\n", code);
}

}  // namespace

void soundSetup(int full) {
    if (full) {
        soundSetNameHook(mainResolvePathText);
        const int rate = readRate();
        debugPrint("Rate read: %d\n", rate);
        const int result = soundInit(-1, streamBuffers, streamBufferSize, streamBufferSize,
                                     rate > 0 ? rate : usualRate);
        if (result != 0) return reportFailure(result);
    }
    audioFileHooksInstall(soundFileFallback);
}

int musicOpenList() {
    const bool isOn = sfxGetSetting(sfxSoundEnabled) && sfxGetSetting(sfxMusicEnabled);
    return isOn ? bridge().musicOpenList() : 0;
}

void musicCloseList() { bridge().musicCloseList(); }

void musicRestart() {
    soundSetup(1);
    musicOpenList();
    bridge().movieSetSoundOn(true);
}

void soundShutdownAll() {
    bridge().movieSetSoundOn(false);
    soundClose();
    musicCloseList();
    audioFileHooksFree();
}
