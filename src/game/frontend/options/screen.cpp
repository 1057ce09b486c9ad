// Builds the controls of a screen file, and hands what the player does there to the options.
#include "base/state.h"
#include "base/text.h"
#include "game/frontend/debrief.h"
#include "game/frontend/menu/skin.h"
#include "game/frontend/options.h"
#include "game/frontend/options/calibration.h"
#include "game/frontend/options/preview.h"
#include "game/frontend/options/screenfile.h"
#include "game/screen/namedwindows.h"
#include "game/screen/scrolldevice.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

#include <algorithm>
#include <utility>

namespace {

using enum OptionsControlKind;

// Blocks of the menu's sheet.
struct Block {
    int x, y, width, height;
    const uint8_t* pixels() const {
        return imageRecPixel(feGetButtonPicture(), x, y, width, height);
    }
};
constexpr Block track{0, 66, 180, 24}, disabledTrack{0, 400, 180, 24}, trackInside{1, 67, 178, 22},
    thumb{0, 92, 12, 22}, fillBar{0, 168, 178, 6};
constexpr Block boxUp{38, 92, 22, 22}, boxDown{14, 92, 22, 22}, disabledBox{62, 92, 22, 22};

constexpr ButtonFlags twoStates{ButtonFlag::twoState, ButtonFlag::transparent};

struct Screen {
    std::vector<OptionsControl> controls;
    std::vector<ScrollDevicePtr> sliders;
    bool hasMovieTest = false;
};
ProgramState<Screen> screen;

std::string buttonName(const OptionsControl& control) {
    return textFormat("oebtn%02d", int(&control - screen->controls.data()));
}

void draw(const Block& block, int x, int y) {
    if (const uint8_t* const pixels = block.pixels(); pixels && block.width > 0)
        nwinBlitTransparent(pixels, feGetButtonPicture().width, block.height, x, y, block.width,
                            block.height);
}

void print(std::string_view text, int x, int y, int width, int justify, int color) {
    const SelectedFont font(feListFont);
    nwinPrintColored(text, x, y, width, fontCurrent().lineHeight() + 1, justify,
                     color | textNoBackground);
}

void printCaption(const OptionsControl& control, int dx, int dy) {
    const float light = !control.row || control.row->enabled() ? 1 : 0.5f;
    const int x = control.x + dx;
    print(control.caption, x, control.y + dy, nwinGetWidth() - x, justifyLeft,
          nwinColorIndex(light, light, light));
}

void showValue(const OptionsControl& control) {
    winsysButtonSetState(nwinFindButton(buttonName(control)), control.row->get() != 0,
                         buttonStatePost);
}

// Returns whether the event was one that sets.
bool setByEvent(const OptionsRegistryRow& row, int event) {
    if (event != eventPress && event != eventRelease) return false;
    row.set(event == eventPress);
    return true;
}

void buildButton(const OptionsControl& control) {
    const OptionsRegistryRow* const row = control.row;
    const bool enabled = row->enabled();
    feAddButton({buttonName(control), control.caption, control.x, control.y,
                 enabled ? fePlainLook : feDisabledLook, twoStates},
                [row, enabled](int event) {
                    if (enabled) setByEvent(*row, event);
                });
    if (enabled) showValue(control);
}

// One option may change others.
void showAllBoxes() {
    for (const OptionsControl& control : screen->controls)
        if (control.kind == checkbox) showValue(control);
    nwinRefresh();
}

void buildCheckbox(const OptionsControl& control) {
    printCaption(control, 28, 4);
    if (!control.row->enabled()) return draw(disabledBox, control.x, control.y);
    const std::string name = buttonName(control);
    nwinAddButton(name, control.x, control.y, boxUp.width, boxUp.height, twoStates);
    nwinSetButtonImages(name, boxDown.pixels(), boxUp.pixels(), nullptr, boxUp.width, boxUp.height,
                        feGetButtonPicture().width);
    const auto callback = [row = control.row](int, int event) {
        if (setByEvent(*row, event)) showAllBoxes();
    };
    nwinSetButtonCallback(name, callback, 0);
    showValue(control);
}

void buildSlider(const OptionsControl& control) {
    const OptionsRegistryRow& row = *control.row;
    printCaption(control, 0, -18);
    draw(row.enabled() ? track : disabledTrack, control.x, control.y);
    if (!row.enabled()) return;

    ScrollDevice* const device = screen->sliders.emplace_back(scrollDevNew());
    scrollDevSetRect(device, control.x + 1, control.y + 1, trackInside.width, trackInside.height);
    scrollDevSetThumb(device, thumb.pixels(), thumb.width, thumb.height,
                      feGetButtonPicture().width);
    scrollDevSetFlags(device, scrollTransparent);
    scrollDevSetRange(device, row.max, row.step);
    const auto erase = [device, max = row.max](int x, int y, int width, int) {
        draw(trackInside, x, y);
        draw({fillBar.x, fillBar.y, width * scrollDevGetPos(device) / max, fillBar.height}, x,
             y + 8);
    };
    scrollDevSetCallbacks(device, {}, erase, {});
    // Placed first: the mouse is still down from opening the screen, and would start a preview.
    scrollDevSetPos(device, std::clamp(row.get(), 0, row.max));
    scrollDevSetCallbacks(device, row.set, {}, {});
}

void buildStatistic(const OptionsControl& control) {
    const auto slot = size_t(control.row->get());
    const auto& names = debrief().names;
    if (slot < names.size() && names[slot].empty()) return;  // this mission doesn't count it
    print(control.caption, control.x, control.y, control.w, justifyLeft, nwinColorIndex(1, 0, 0));
    print(slot < names.size() ? names[slot] : "<Undefined>", control.x, control.y, control.w,
          justifyRight, nwinColorIndex(1, 1, 0.3f));
}

void build(const OptionsControl& control) {
    const auto& [caption, kind, x, y, w, h, row] = control;
    switch (kind) {
        case button:
            return buildButton(control);
        case slider:
            return buildSlider(control);
        case checkbox:
            return buildCheckbox(control);
        case comment:
            return printCaption(control, 0, 0);
        case gfx:
            return (void)nwinDrawImageFileScaled(caption, x, y, w, h);
        case keyconfig:
            return feAddKeyConfigButton(caption, x, y, w);
        case joyconfig:
            return optionsCalibrateOpen(rectOf(x, y, w, h));
        case statistic:
            return buildStatistic(control);
        case movieSoundTest:
            if (!std::exchange(screen->hasMovieTest, true)) feAddMovieTestButton(caption, x, y);
            return;
        case listbox:
        case textinput:
        case anim:
            return;
    }
}

}  // namespace

void optionsBuildScreen(std::string_view fileName) {
    optionsCloseScreen();
    if (auto controls = optionsLoadScreenFile(fileName)) screen->controls = std::move(*controls);
    for (const OptionsControl& control : screen->controls) build(control);
}

void optionsStepScreen() {
    if (!deviceMouseIsDown()) optionsStopPreview();
    for (const ScrollDevicePtr& device : screen->sliders) scrollDevMouse(device);
    optionsCalibrateStep();
}

void optionsCloseScreen() {
    optionsStopPreview();
    feDeleteKeyConfigButtons();
    if (std::exchange(screen->hasMovieTest, false)) feDeleteMovieTestButton();
    for (const OptionsControl& control : screen->controls) nwinDeleteButton(buttonName(control));
    screen->sliders.clear();
    optionsCalibrateClose();
}
