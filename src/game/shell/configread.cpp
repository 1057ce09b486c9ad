#include "game/shell/configread.h"

#include "base/text.h"
#include "engine3d/polyrender.h"
#include "game/core/config.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/core/paths.h"
#include "game/frontend/options.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/steering.h"
#include "game/picture/flic.h"
#include "game/screen/dialog/media.h"
#include "game/screen/history.h"
#include "game/sound/music.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/netgame.h"
#include "platform/files.h"
#include "Wbx/color.h"
#include "Wbx/keyboard.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

namespace {

// The number that a value begins with, as an option line has it; nothing when there is none.
std::optional<int> leadingInt(std::string_view value) {
    value = textTrim(value);
    const std::string_view digits = value.substr(value.starts_with('-') || value.starts_with('+'));
    if (digits.empty() || digits[0] < '0' || digits[0] > '9') return {};
    return textLeadingInt(value);
}
std::optional<float> leadingFloat(std::string_view value) {
    value = textTrim(value);
    if (const size_t end = value.find_first_not_of("+-.0123456789eE"); end != value.npos)
        value = value.substr(0, end);
    return textToNumber<float>(value);
}

// --- One function for each kind of value; each tells whether it could read it -----------------

template <std::string PathSettings::*setting>
bool readFolder(std::string_view value) {
    if (value.ends_with('\\') || value.ends_with('/')) value.remove_suffix(1);
    pathSettings().*setting = value;
    if (!value.empty()) Files::get().allowFolder(value);
    return true;
}

template <uint32_t flag>
bool readFlag(std::string_view value) {
    const auto on = leadingInt(value);
    if (!on) return false;
    if (*on)
        optionsFlagSet(flag);
    else if (optionsFlagTest(flag))
        optionsFlagToggle(flag);
    return true;
}

// These settings are inverted: the bit is set while the option is off.
template <DialogFlag bit>
bool readDialogFlag(std::string_view value) {
    const auto on = leadingInt(value);
    if (!on) return false;
    dialogSetFlag(bit, *on == 0);
    return true;
}

template <int macro>
bool readChatMacro(std::string_view value) {
    chatSetMacro(macro, value);
    return true;
}

bool readVersion(std::string_view value) {
    mainShared().version = value;
    return true;
}
bool readLanguage(std::string_view value) {
    kbSetLayout(textLeadingInt(value));
    return true;
}
bool readGamma(std::string_view value) {
    const auto gamma = leadingFloat(value);
    if (gamma) colorSetGamma(*gamma);
    return gamma.has_value();
}
bool readEffectsVolume(std::string_view value) {
    optionsSetEfxVolume(textLeadingInt(value));
    return true;
}
bool readMusicVolume(std::string_view value) {
    musicSetVolume(textLeadingInt(value));
    return true;
}
bool readInfoSpeed(std::string_view value) {
    const auto seconds = leadingFloat(value);
    if (seconds) historySetLimits(-1, -1, *seconds);
    return seconds.has_value();
}
bool readSoundEnable(std::string_view value) {
    const bool read = readFlag<optionSoundEnable>(value);
    if (read) debugPrint("OPT_SOUND_ENABLE = %d.\n", optionsFlagTest(optionSoundEnable));
    return read;
}
bool readDifficulty(std::string_view value) {
    if (const auto level = leadingInt(value))
        optionsSetDifficulty(*level == 1 ? optionMedium : *level == 2 ? optionHard : optionEasy);
    return true;
}
bool readTextureOff(std::string_view value) {
    const bool read = readFlag<optionTextureOff>(value);
    if (read) polySetRenderLevel(optionsFlagTest(optionTextureOff) ? 4 : 6);
    return read;
}
bool readAnims(std::string_view value) {
    const bool read = readFlag<optionAnims>(value);
    if (read && optionsFlagTest(optionAnims)) flicSingleStepOff();
    if (read && !optionsFlagTest(optionAnims)) flicSingleStepOn();
    return read;
}
bool readFullscreen(std::string_view value) {
    readFlag<optionFullscreen>(value);
    return true;
}
bool readPlayerName(std::string_view value) {
    lobbySetPlayerName(value);
    return true;
}
bool readGameName(std::string_view value) {
    if (!netPlayerNameFixed()) lobbySetGameName(value);
    return true;
}

// Device, then minimum, maximum and centre of x, y and z. A single -1 stands for no joystick.
bool readJoystick(std::string_view value) {
    constexpr int outputRange = 64;
    std::vector<int> numbers;
    while (const auto number = leadingInt(value)) {
        numbers.push_back(*number);
        value = textTrim(value);
        value.remove_prefix(std::min(value.find_first_of(" \t"), value.size()));
    }
    if (numbers.size() < 10) return true;
    if (!joystickIsPresent(numbers[0])) {
        debugPrint("Config: no joystick detected...ignoring config.\n");
        return true;
    }
    steeringSetJoystick(true);
    const auto axes = [&numbers](size_t first) {
        return JoystickAxes{numbers[first], numbers[first + 1], numbers[first + 2]};
    };
    joystickSetCalibration(numbers[0], axes(1), axes(4), axes(7),
                           {outputRange, outputRange, outputRange});
    return true;
}

struct Key {
    std::string_view name;
    bool (*read)(std::string_view value);
};

constexpr Key keys[] = {
    {"voicePath", readFolder<&PathSettings::voicePath>},
    {"defaultVoicePath", readFolder<&PathSettings::defaultVoicePath>},
    {"defaultMoviePath", readFolder<&PathSettings::defaultMoviePath>},
    {"missiondatapath", readFolder<&PathSettings::missiondatapath>},
    {"datapath", readFolder<&PathSettings::datapath>},
    {"moviepath", readFolder<&PathSettings::moviepath>},
    {"language", readLanguage},
    {"effectsPath", readFolder<&PathSettings::effectsPath>},
    {"musicpath", readFolder<&PathSettings::musicpath>},
    {"version", readVersion},
    {"joystick", readJoystick},
    {"gamma", readGamma},
    {"efxvolume", readEffectsVolume},
    {"musicvolume", readMusicVolume},
    {"infospeed", readInfoSpeed},
    {"soundenable", readSoundEnable},
    {"music", readFlag<optionMusic>},
    {"difficulty", readDifficulty},
    {"specular", readFlag<optionSpecular>},
    {"texture_off", readTextureOff},
    {"subtitle", readDialogFlag<dialogSubtitlesOff>},
    {"speech", readDialogFlag<dialogSpeechOff>},
    {"few_stars", readFlag<optionFewStars>},
    {"moviesprite", readFlag<optionMovieSprite>},
    {"anims", readAnims},
    {"chat0", readChatMacro<0>},
    {"chat1", readChatMacro<1>},
    {"chat2", readChatMacro<2>},
    {"chat3", readChatMacro<3>},
    {"defaultPlayerName", readPlayerName},
    {"defaultGameName", readGameName},
    {"fullscreen", readFullscreen},
};

}  // namespace

void configRead(std::string_view fileName) {
    const std::string name(fileName);
    const bool opened =
        configForEach(fileName, [&name](std::string_view key, std::string_view value) {
            for (const Key& known : keys) {
                if (!textEqualNoCase(key, known.name)) continue;
                if (!known.read(value))
                    debugPrint("Error parsing (%s) in file (%s)\n", std::string(key).c_str(),
                               name.c_str());
                return;
            }
        });
    if (!opened) debugPrint("Couldn't open %s\n", name.c_str());
}
