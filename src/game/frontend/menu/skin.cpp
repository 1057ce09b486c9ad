#include "game/frontend/menu/skin.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/version.h"
#include "game/frontend/menu.h"
#include "game/hud/keys/controllers.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "game/sound/uisounds.h"
#include "game/text/langstring.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

namespace {

constexpr int panelX = 455, panelY = 19, panelWidth = 176, panelHeight = 452;
constexpr double panelSpeed = 16;  // pixels a second
constexpr int versionFont = 110;
constexpr const char* controllerMaps[] = {"keyfuncs.dat", "keyfunc1.dat", "keyfunc2.dat"};

struct Skin {
    ImageRec buttons;
    Image ground, chart;  // the side panel, and what scrolls over it
    enum { unstarted, running, paused } clock = unstarted;
    double since = 0, pausedAt = 0;
    int drawnOffset = -1;
};
ProgramState<Skin> skin;

int panelOffset() {
    const auto scrolled = int64_t((clockGetRealTime() - skin->since) * panelSpeed);
    return panelHeight - 1 - int(scrolled % panelHeight);
}

bool drawPanel(int offset) {
    const uint8_t* const ground = imageRecPixel(skin->ground, 0, 0, panelWidth, panelHeight);
    const uint8_t* const chart = imageRecPixel(skin->chart, 0, 0, panelWidth, panelHeight);
    if (!ground || !chart) return false;
    const int pitch = skin->chart.width, rest = panelHeight - offset;
    nwinBlit(ground, skin->ground.width, panelHeight, panelX, panelY, panelWidth, panelHeight);
    nwinBlitTransparent(chart, pitch, rest, panelX, panelY + offset, panelWidth, rest);
    if (offset > 0)
        nwinBlitTransparent(chart + rest * pitch, pitch, offset, panelX, panelY, panelWidth,
                            offset);
    skin->drawnOffset = offset;
    return true;
}

std::string keyConfigName(int map) { return textFormat("keyconfig%d", map); }

void addScreenButton(std::string_view name, std::string_view label, int x, int y,
                     std::function<void()> pressed) {
    feAddButton({name, label, x, y, {}, {ButtonFlag::twoState, ButtonFlag::transparent}},
                [pressed](int event) {
                    if (event == eventPress) pressed();
                });
}

}  // namespace

void feShowBackground() {
    nwinDisplay("main.gfx");
    if (!fePanelDraw()) drawPanel(0);
}

void feShowTitle() {
    feShowBackground();
    const SelectedFont font(versionFont);
    nwinPrintColored(textFormat("%s %s", langTranslate("Version"), gameVersion), 16, 460, 200, 19,
                     justifyLeft, nwinColorIndex(0.8f, 0.2f, 0.2f) | textNoBackground);
}

// --- The side panel

void fePanelLoad() {
    skin->chart = imageLoadRemapped("Main2.gfx");
    skin->ground = imageLoadRemapped("Main3.gfx");
}
void fePanelFree() { skin->chart = skin->ground = {}; }

void fePanelStart() {
    skin->clock = Skin::running;
    skin->since = clockGetRealTime();
}

void feClockPause() {
    if (skin->clock != Skin::running) return;
    skin->clock = Skin::paused;
    skin->pausedAt = clockGetRealTime();
}

void feClockResume() {
    if (skin->clock != Skin::paused) return;
    skin->clock = Skin::running;
    skin->since += clockGetRealTime() - skin->pausedAt;
}

bool fePanelDraw() { return skin->clock == Skin::running && drawPanel(panelOffset()); }

void fePanelRefresh() {
    if (panelOffset() != skin->drawnOffset && fePanelDraw())
        nwinRefreshRect(panelX, panelY, panelX + panelWidth, panelY + panelHeight);
}

// --- Lists

int feNormalColor() { return nwinColorIndex(0.78f, 0.55f, 0.22f) | textNoBackground; }
int feSelectedColor() { return nwinColorIndex(1, 1, 1) | textNoBackground; }

void feRestoreFrom(const Image& picture, int top, int x, int y, int width, int height) {
    if (const uint8_t* const pixels = imageRecPixel(picture, x, y - top, width, height))
        nwinBlit(pixels, picture.width, height, x, y, width, height);
}

// --- Buttons

void feLoadMainButtons() {
    if (!skin->buttons) skin->buttons = imageRecLoad("mainb.gfx");
}
void feFreeMainButtons() { skin->buttons = {}; }
const ImageRec& feGetButtonPicture() { return skin->buttons; }

void feSetButtonLook(std::string_view name, std::string_view label, const FeButtonLook& look) {
    const auto picture = [&look](int row) {
        return row == -1 ? nullptr : imageRecPixel(skin->buttons, 0, row, look.width, look.height);
    };
    nwinSetButtonImages(name, picture(look.down), picture(look.up), picture(look.hover), look.width,
                        look.height, skin->buttons.width);
    const SelectedFont font(feButtonFont);
    nwinSetTextFlags(textNoBackground);
    nwinSetTextColor(0, 0, 0);
    nwinSetButtonTextEx(name, label, look.labelInset, 1, look.labelInset, 1);
    nwinResetTextColor();
}

void feAddButton(const FeButton& button, std::function<void(int event)> callback) {
    nwinAddButton(button.name, button.x, button.y, button.look.width, button.look.height,
                  button.flags);
    winsysButtonSetFeedbackProcs(nwinFindButton(button.name), {}, {});
    feSetButtonLook(button.name, button.label, button.look);
    nwinSetButtonCallback(
        button.name, [callback](int, int event) { callback(event); }, 0);
}

void feAddActionButton(const FeButton& button, std::function<void()> released) {
    feAddButton(button, [released](int event) {
        if (event != eventRelease) return;
        uiPlayClick();
        released();
    });
}

void feAddKeyConfigButton(std::string_view label, int x, int y, int map) {
    if (size_t(map) >= std::size(controllerMaps)) return;
    addScreenButton(keyConfigName(map), label, x, y, [map] {
        keyfuncSelectFile(controllerMaps[map]);
        feMenuButtonPressed(FeScreen::keys);
    });
}

void feDeleteKeyConfigButtons() {
    for (int map = 0; map < std::ssize(controllerMaps); ++map) nwinDeleteButton(keyConfigName(map));
}

void feAddMovieTestButton(std::string_view label, int x, int y) {
    addScreenButton("movietest", label, x, y, [] { feMenuButtonPressed(FeScreen::movieTest); });
}
void feDeleteMovieTestButton() { nwinDeleteButton("movietest"); }
