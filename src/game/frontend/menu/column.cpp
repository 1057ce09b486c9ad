#include "game/frontend/menu/column.h"

#include "base/state.h"
#include "game/core/options.h"
#include "game/frontend/menu/screentable.h"
#include "game/frontend/menu/skin.h"
#include "game/picture/flic.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/sound/music.h"
#include "game/text/langstring.h"
#include "game/text/stringsfile.h"

#include <algorithm>
#include <utility>

namespace {

using enum FeScreen;

constexpr int columnX = 454, columnY = 101, rowPitch = 29;
constexpr int unfoldMargin = 2;  // of the animation around its button
constexpr size_t deepestStack = 8;

struct Place {
    FeScreen screen = none, escape = none;
};
using Layout = std::array<Place, 8>;

// clang-format off
constexpr Layout layouts[feLayoutCount] = {
    {{{newGame, quit}, {load, quit}, {simulator, quit}, {multiplayer, title}, {options, quit},
      {intro}, {credits, quit}, {quit}}},
    {{{options, resume}, {resume, resume}, {restart, resume}, {FeScreen::exit}}},
    {{{debrief, resume}, {statistics, resume}, {objectives, resume}, {save, resume},
      {resume, resume}, {quit, resume}, {resume}}},
    {{{audio, back}, {video, back}, {gameSettings, back}, {controls, back}, {hudOptions, back},
      {back}}},
    {{{debrief, resume}, {statistics, resume}, {objectives, resume}, {save, resume},
      {resume, resume}, {quit, resume}, {replay}}},
    {{{options, resume}, {resume, resume}, {FeScreen::exit}}},
};
// clang-format on

struct Button {
    FeScreen screen;
    std::string name;
};

struct Column {
    FeLayout layout = FeLayout::title;
    std::vector<FeLayout> stack;
    std::vector<Button> buttons;
    bool firstRun = true;
    FlicPtr unfolding;  // one for all buttons
};
ProgramState<Column> column;

std::span<const Place> places() {
    const Layout& layout = layouts[size_t(column->layout)];
    return {layout.begin(), std::ranges::find(layout, none, &Place::screen)};
}

int rowY(size_t position) { return columnY + rowPitch * int(position); }

std::string buttonName(const FrontEndScreen& row) {
    std::string name = row.nameEntry == -1 ? row.label : stringsText(row.nameEntry);
    // A second button of one name would take the first one's place.
    while (std::ranges::count(column->buttons, name, &Button::name) > 0) name += '+';
    return name;
}

void deleteButtons() {
    for (const Button& button : std::exchange(column->buttons, {})) nwinDeleteButton(button.name);
}

void feBuildButtons() {
    deleteButtons();
    std::vector<int> group;
    for (const Place& place : places()) {
        const FeScreen screen = place.screen;
        const bool enabled = feScreenEnabled(screen);
        const std::string name = buttonName(feRow(screen));
        feAddButton({name,
                     langTranslate(feRow(screen).label),
                     columnX,
                     rowY(column->buttons.size()),
                     enabled ? FeButtonLook{} : feDisabledLook,
                     {ButtonFlag::twoState, ButtonFlag::staysDown, ButtonFlag::transparent}},
                    [screen](int event) {
                        if (event == eventPress) feMenuButtonPressed(screen);
                    });
        column->buttons.push_back({screen, name});
        if (enabled)
            group.push_back(nwinFindButton(name));
        else
            nwinEnableButton(name, 0);
    }
    winsysButtonRadioGroup(group);
}

}  // namespace

void feColumnOpen(FeLayout layout) {
    column->layout = layout;
    if (!column->firstRun) return feBuildButtons();
    // With animations switched off it would stay at its first frame.
    if (optionsFlagTest(optionAnims)) column->unfolding = flicLoad("banim.flc");
    if (!column->unfolding) return feColumnFinishUnfolding();
    flicSetFlags(column->unfolding.get(), flicTransparent);
    flicClearFlags(column->unfolding.get(), flicLoop);
}

void feColumnClose() {
    deleteButtons();
    column->unfolding.reset();
    column->stack.clear();
}

FeLayout feColumnLayout() { return column->layout; }

void fePushButtons(FeLayout layout) {
    if (column->stack.size() >= deepestStack) return;
    column->stack.push_back(std::exchange(column->layout, layout));
    feBuildButtons();
}

void fePopButtons() {
    if (column->stack.empty()) return;
    column->layout = column->stack.back();
    column->stack.pop_back();
    feBuildButtons();
}

void feColumnLight(FeScreen screen, bool lit) {
    for (const Button& button : column->buttons)
        if (button.screen == screen) winsysButtonSetState(nwinFindButton(button.name), lit, 0);
}

FeScreen feColumnEscapeTarget(FeScreen shown) {
    const FeLayout base = column->stack.empty() ? column->layout : column->stack.front();
    if (shown == title)
        return base == FeLayout::mission || base == FeLayout::networkGame ? resume : quit;
    for (const Place& place : places())
        if (place.screen == shown && place.escape != none) return place.escape;
    return none;
}

bool feColumnUnfold() {
    if (!column->unfolding) return false;
    const int result = flicRead(column->unfolding.get());
    if (result == flicNotDue) return true;
    if (result != flicOk) {
        feColumnFinishUnfolding();
        return false;
    }
    const FlicFrame& frame = *flicGetFrame(column->unfolding.get());
    for (size_t i = 0; i < places().size(); ++i) {
        const int x = columnX - unfoldMargin, y = rowY(i) - unfoldMargin;
        nwinBlitTransparent(frame.pixels, frame.stride, frame.height, x, y, frame.width,
                            frame.height);
        nwinRefreshRect(x, y, x + frame.width - 1, y + frame.height - 1);
    }
    return true;
}

void feColumnFinishUnfolding() {
    if (!std::exchange(column->firstRun, false)) return;
    column->unfolding.reset();
    fePanelStart();
    feBuildButtons();
    feShowTitle();
    nwinRefresh();
    musicSelectSong(feTitleSong);
}
