// The player's options as lines of a file, "name = value". So far these are the options of sound.
#include "base/text.h"
#include "game/core/files.h"
#include "game/frontend/options.h"
#include "game/sound/sfx.h"
#include "Wbx/debug.h"

#include <string>

namespace {

// An option either hands on its value, or is one of several of which the player picks one.
constexpr int anyValue = -1;

struct SoundOption {
    std::string_view name;
    SfxSetting setting;
    int choice = anyValue;
};

constexpr SoundOption soundOptions[] = {
    {"SoundEnabled", sfxSoundEnabled},        {"MusicEnabled", sfxMusicEnabled},
    {"WeaponSoundsEnabled", sfxWeaponSounds}, {"ExplosionSoundsEnabled", sfxExplosionSounds},
    {"DuckingEnabled", sfxDucking},           {"CrewReportEnabled", sfxCrewReports},
    {"VerbalsEnabled", sfxVerbals},           {"Sounds8", sfxMostSounds, 8},
    {"Sounds16", sfxMostSounds, 16},          {"Sounds32", sfxMostSounds, 32},
    {"SoundQualityHigh", sfxDetail, 2},       {"SoundQualityMed", sfxDetail, 1},
    {"SoundQualityLow", sfxDetail, 0},        {"SoundVolume", sfxSoundVolume},
    {"MovieVolume", sfxMovieVolume},          {"MusicVolume", sfxMusicVolume},
    {"VoiceVolume", sfxVoiceVolume},
};

void setOption(std::string_view name, int value) {
    for (const SoundOption& option : soundOptions) {
        if (!textEqualNoCase(option.name, name)) continue;
        if (option.choice == anyValue)
            sfxSetSetting(option.setting, value);
        else if (value != 0)
            sfxSetSetting(option.setting, option.choice);
    }
}

}  // namespace

void optionsReadValues(std::string_view fileName) {
    const DbFilePtr file = fileOpen(fileName, "r");
    if (!file) {
        debugPrintf("Unable to open file %s for read.\n", std::string(fileName).c_str());
        return;
    }
    constexpr size_t longestLine = 80;
    for (std::string line; dbfReadLine(line, longestLine, file);) {
        const size_t equals = line.find('=');
        if (equals == line.npos) continue;
        const std::string_view text = line;
        if (const auto value = textToNumber<int>(text.substr(equals + 1)))
            setOption(textTrim(text.substr(0, equals)), *value);
    }
}
