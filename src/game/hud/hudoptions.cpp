#include "game/hud/hudoptions.h"

#include "base/state.h"
#include "engine3d/camera.h"
#include "game/bridge/screens.h"
#include "game/core/clock.h"
#include "game/core/options.h"
#include "game/shell/mainview.h"

namespace {

struct OptionBits {
    ControlKind tested;
    Flags<ControlKind> further = {};
};
using enum ControlKind;
constexpr OptionBits optionBits[] = {
    {pictureInPicture, pictureInPictureL},
    {radar, leftRadar},
    {impulseInterface},
    {playerDamageIcon},
    {targetDamageIcon},
    {verbalOrders, verbalOrdersMenu},
    {reticleInterface},
    {hudBorder},
    {gunneryRadar},
    {multiDisplay},
};

constexpr float fieldsOfView[] = {1.3155420f, 0.8770280f, 0.7308567f, 0.5846853f, 0.4385140f};
constexpr int usualLevel = 2;

struct Display {
    int magnify = usualLevel;
    bool subMenuVisible = false;
};
ProgramState<Display> display;

const OptionBits* bitsOf(HudOption option) {
    const auto row = static_cast<size_t>(option);
    return row < std::size(optionBits) ? &optionBits[row] : nullptr;
}

}  // namespace

bool hudShows(ControlKind element) {
    return Flags<ControlKind>::fromWord(optionValues().shownGauges).has(element);
}

bool hudTestOption(HudOption option) { return bitsOf(option) && hudShows(bitsOf(option)->tested); }

void hudSetOption(HudOption option, bool on) {
    auto shown = Flags<ControlKind>::fromWord(optionValues().shownGauges);
    if (const OptionBits* const bits = bitsOf(option)) shown.set(bits->further | bits->tested, on);
    optionValues().shownGauges = shown.word();
}

bool hudSubMenuVisible() { return display->subMenuVisible; }
void hudSetSubMenuVisible(bool on) { display->subMenuVisible = on; }

int hudBlinkValue(int value) {
    return static_cast<int64_t>(clockGetRealTime() * 3) % 2 ? value : 0;
}

float hudPulseLevel() { return hudPulseLevelRate(1); }
float hudPulseLevelRate(float rate) {
    return static_cast<float>(10 - static_cast<int64_t>(clockGetRealTime() * rate * 25) % 10) *
           0.1f;
}

void hudColorScaled(float& red, float& green, float& blue, float level) {
    level = std::clamp(level, 0.f, 1.f) / 255;
    red = 224 * level;
    green = 103 * level;
    blue = 40 * level;
}

void hudSetMagnify(int level) {
    if (level < 1 || level > std::ssize(fieldsOfView)) return;
    display->magnify = level;
    if (Camera* const camera = mainViewCamera()) cameraSetFov(camera, fieldsOfView[level - 1]);
}

int hudGetMagnify() { return display->magnify; }
void hudResetMagnify() { display->magnify = usualLevel; }
void hudMagnifyIn() { hudSetMagnify(display->magnify + 1); }
void hudMagnifyOut() { hudSetMagnify(display->magnify - 1); }
