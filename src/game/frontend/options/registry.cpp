#include "game/frontend/options/registry.h"

#include "base/state.h"
#include "engine3d/light.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "game/ai/core/difficulty.h"
#include "game/core/forcefeedback.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/frontend/options.h"
#include "game/frontend/options/calibration.h"
#include "game/frontend/options/keymap.h"
#include "game/frontend/options/preview.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/steering.h"
#include "game/hud/layout.h"
#include "game/hud/reticle.h"
#include "game/resource/crew.h"
#include "game/ship/show/draw.h"
#include "game/sound/sfx.h"
#include "game/weapon/effects/pointmgr.h"

#include <algorithm>
#include <cmath>

namespace {

using Row = OptionsRegistryRow;

struct Unread {
    int gamma = 0;
};
ProgramState<Unread> unread;

// --- Real values

constexpr int range = 100, middle = range / 2;
constexpr double slowestGame = 0.6, mouseStep = 0.1;
constexpr double detailSpan = 0.125, shipDetailSpan = 15;  // from the middle to the upper end

// Cut off, but what was set reads back as it was: else settings would creep down with each session.
int whole(double value) {
    return std::isnan(value) ? 0 : int(std::clamp(value + 0.001, -2e9, 2e9));
}

float share(int value) { return float(value) / range; }
int ofShare(double part) { return whole(range * part); }

float factor(int value, double span) {
    return float(std::clamp(std::pow(span, (double(value) - middle) / middle), 1e-30, 1e30));
}
int ofFactor(double value, double span) {
    return whole(middle + std::log(value) * middle / std::log(span));
}

// --- Families of rows

void setNothing(int) {}

// Its value only picks one of the debriefing's figures.
template <int value>
constexpr Row constant(std::string_view name) {
    return {name, [] { return value; }, setNothing};
}

template <HudOption option>
constexpr Row hud(std::string_view name) {
    return {name, [] { return int(hudTestOption(option)); },
            [](int on) { hudSetOption(option, on != 0); }};
}

template <bool OptionValues::*field>
constexpr Row onOff(std::string_view name) {
    return {name, [] { return int(optionValues().*field); },
            [](int on) { optionValues().*field = on != 0; }};
}

template <bool automatic>
constexpr Row targeting(std::string_view name) {
    return {name, [] { return int(hudGetTargetAutoSelect() == automatic); },
            [](int on) {
                if (on) hudSetTargetAutoSelect(automatic);
            }};
}

template <SfxSetting setting>
constexpr Row sound(std::string_view name) {
    return {name, [] { return sfxGetSetting(setting); },
            [](int value) { sfxSetSetting(setting, value); }};
}

template <SfxSetting setting, int choice>
constexpr Row soundChoice(std::string_view name) {
    return {name, [] { return int(sfxGetSetting(setting) == choice); },
            [](int on) {
                if (on) sfxSetSetting(setting, choice);
            }};
}

template <SfxSetting setting>
constexpr Row volume(std::string_view name) {
    const auto set = [](int value) {
        sfxSetSetting(setting, value);
        optionsPreviewVolume(setting);
    };
    return {.name = name, .get = sound<setting>(name).get, .set = set, .max = 32767, .step = 182};
}

// --- Steering

bool hasJoystick() { return joystickIsPresent(0); }
bool hasRudder() { return hasJoystick() && joystickHasRudder(0); }
bool hasForceFeedback() { return hasJoystick() && mainHasForceFeedback(); }

// What the player has put on a button, or a function somewhere else, stays there.
void bindFireButtons() {
    constexpr std::pair<const char*, const char*> bindings[] = {{"JOY1", "FirePrimary"},
                                                                {"JOY2", "FireSecondary"},
                                                                {"JOY3", "FireHeavy"},
                                                                {"JOY4", "FireSpecial"}};
    for (const auto& [name, function] : bindings) {
        const int button = keyfuncFindButton(name), record = keyfuncFindFunction(function);
        const bool isSet = record < 0 || keyfuncRecords()[size_t(record)].button != -1;
        if (!isSet && !keyfuncAssigned(button)) keyfuncAssignButton(button, record);
    }
    keymapKeepAssignments();
}

void setUseJoystick(int on) {
    if (!on) return (void)mainDisableJoystick();
    const bool wasOff = !mainGetUseJoystick();
    mainEnableJoystick(0);
    if (wasOff && feMainMenuActive()) bindFireButtons();
    mainSetUseMouse(0);
}

void setUseMouse(int on) {
    mainSetUseMouse(on != 0);
    if (on) mainDisableJoystick();
}

void setCalibrate(int value) {
    if (value == 1) optionsCalibrateStart();
}

void setForceFeedback(int on) {
    if (on && !hasForceFeedback()) return;
    mainSetUseForceFeedback(on != 0);
    FFSetActive(on != 0);
}

void setPadlock(int value) {
    if (value) optionsPadlock() = value;
}

void setDualControl(int on) {
    if (on) optionsPadlock() = 0;
}

// --- Others

void setTextureLevel(int value) {
    polyMipControls().detailReduction = std::clamp(2 - value / ((range + 2) / 3), 0, 2);
}

void setDifficulty(int value) {
    shipEnemyCrewFactor() = value == 0 ? 2.0f / 3 : value == 1 ? 1.0f : 1.5f;
    optionsSetDifficulty(value == 0 ? optionEasy : value == 1 ? optionMedium : optionHard);
}

const Row rows[] = {
    constant<0>("None"),
    hud<HudOption::pictureInPicture>("HudPip"),
    hud<HudOption::radar>("HudRadar"),
    hud<HudOption::multiDisplay>("HudMultidisplay"),
    hud<HudOption::playerDamage>("HudPlayerDamage"),
    hud<HudOption::targetDamage>("HudTargetDamage"),
    hud<HudOption::verbalOrders>("HudVerbalOrders"),
    hud<HudOption::reticle>("HudTargetReticle"),
    hud<HudOption::gunneryRadar>("HudGunneryRadar"),
    {"UseJoystick", mainGetUseJoystick, setUseJoystick, hasJoystick},
    {"CalibrateJoystick", [] { return 0; }, setCalibrate, hasJoystick},
    {"UseRudder", mainGetUseRudder, [](int on) { mainSetUseRudder(on != 0); }, hasRudder},
    {"UseForceFeedback", mainGetUseForceFeedback, setForceFeedback, hasForceFeedback},
    targeting<true>("Autotargeting"),
    targeting<false>("Manualtargeting"),
    {"GunneryMouse", [] { return whole((mainGetGunneryMouse() - 1) / mouseStep); },
     [](int value) { mainSetGunneryMouse(value * mouseStep + 1); }},
    constant<0>("PersonalVictories"),
    constant<1>("BattleVictories"),
    constant<2>("BattleLosses"),
    constant<3>("CrewRanking"),
    constant<4>("MarineRanking"),
    constant<5>("CrewDead"),
    constant<6>("MarinesDead"),
    onOff<&OptionValues::explosionLighting>("ExplosionLighting"),
    onOff<&OptionValues::backdrops>("TamselVision"),
    {"TextureLevel", [] { return range - middle * polyMipControls().detailReduction; },
     setTextureLevel},
    {"DetailDistScale", [] { return ofFactor(polyMipDistanceScale(), detailSpan); },
     [](int value) { polyMipDistanceScale() = factor(value, detailSpan); }},
    sound<sfxSoundEnabled>("SoundEnabled"),
    sound<sfxMusicEnabled>("MusicEnabled"),
    sound<sfxWeaponSounds>("WeaponSoundsEnabled"),
    sound<sfxExplosionSounds>("ExplosionSoundsEnabled"),
    sound<sfxDucking>("DuckingEnabled"),
    sound<sfxCrewReports>("CrewReportEnabled"),
    sound<sfxVerbals>("VerbalsEnabled"),
    soundChoice<sfxMostSounds, 8>("Sounds8"),
    soundChoice<sfxMostSounds, 16>("Sounds16"),
    soundChoice<sfxMostSounds, 32>("Sounds32"),
    soundChoice<sfxDetail, 2>("SoundQualityHigh"),
    soundChoice<sfxDetail, 1>("SoundQualityMed"),
    soundChoice<sfxDetail, 0>("SoundQualityLow"),
    {"StarshipLODRange",
     [] { return ofFactor(shipDrawSwitches().detailDistanceFactor, shipDetailSpan); },
     [](int value) { shipDrawSwitches().detailDistanceFactor = factor(value, shipDetailSpan); }},
    {"VTCF", [] { return ofShare((optionsGameSpeed() - slowestGame) / slowestGame); },
     [](int value) { optionsGameSpeed() = (double(value) / range + 1) * slowestGame; }},
    {.name = "Difficulty", .get = GetAIDifficulty, .set = setDifficulty, .max = 2},
    {"Padlock", [] { return optionsPadlock(); }, setPadlock},
    {"DualControl", [] { return int(optionsPadlock() == 0); }, setDualControl},
    volume<sfxSoundVolume>("SoundVolume"),
    volume<sfxMovieVolume>("MovieVolume"),
    volume<sfxMusicVolume>("MusicVolume"),
    volume<sfxVoiceVolume>("VoiceVolume"),
    {"DebrisQuantityScale", [] { return whole(middle * optionValues().debrisQuantityScale + 0.5); },
     [](int value) { optionValues().debrisQuantityScale = 2 * share(value); }},
    {"SubtargetingBrackets", [] { return int(shipDrawSwitches().markers); },
     [](int on) { shipDrawSwitches().markers = on != 0; }},
    {"InterfaceSlowdown", mainGetInterfaceSlowdown, mainSetInterfaceSlowdown},
    {"HudTranslucency", [] { return ofShare(hudGetBlend()); },
     [](int value) { hudSetBlend(share(value)); }},
    {"Gamma", [] { return unread->gamma; }, [](int value) { unread->gamma = value; }},
    {"ExplosionCountScale", [] { return ofShare(optionValues().explosionCountScale); },
     [](int value) { optionValues().explosionCountScale = share(value); }},
    {"AmbientLight", [] { return ofShare(lightGetAmbient()); },
     [](int value) { lightSetAmbient(share(value)); }},
    {"UseMouse", mainGetUseMouse, setUseMouse},
    {"ParticleMode", [] { return int(pointmgrGetParticleMode()); },
     [](int on) { pointmgrSetParticleMode(on != 0); }},
    {"ClipFix", [] { return int(!polyNinetyDegreeClip()); },
     [](int on) { polySetNinetyDegreeClip(on == 0); }},
};

}  // namespace

std::span<const OptionsRegistryRow> optionsRegistry() { return rows; }

const OptionsRegistryRow* optionsFindRow(std::string_view name) {
    const auto found = std::ranges::find(rows, name, &Row::name);
    return found == std::end(rows) ? nullptr : found;
}
