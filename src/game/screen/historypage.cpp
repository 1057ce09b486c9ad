#include "game/bridge/fullscreen.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/frontend/dressbutton.h"
#include "game/frontend/listmenu.h"
#include "game/screen/designgrid.h"
#include "game/screen/dialog/frames.h"
#include "game/screen/history.h"
#include "game/screen/namedwindows.h"
#include "game/screen/thermo.h"
#include "game/screen/windowimages.h"
#include "game/ship/ship.h"
#include "game/text/stringsfile.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/input.h"

namespace {

constexpr int emptyEntry = 28, titleEntry = 29, clearEntry = 30, doneEntry = 218;
constexpr int titleFont = 107, buttonFont = 104, lineFont = 100;
constexpr int listX = 58, listY = 102;

class PageButton {
public:
    PageButton(int entry, int x) : name_(stringsText(entry)) {
        const int width = screenX(130), height = screenY(26);
        nwinAddButton(name_, screenX(x), screenY(384), width, height, ButtonFlag::transparent);
        nwinSetButtonCallback(
            name_, [this](int, int event) { clicked = clicked || event == eventRelease; }, 0);
        feDressButtonSelf(name_, buttonFont, width, height);
    }
    ~PageButton() { nwinDeleteButton(name_); }
    PageButton(const PageButton&) = delete;
    PageButton& operator=(const PageButton&) = delete;

    bool clicked = false;

private:
    std::string name_;
};

struct LineList {
    ListDevicePtr list;
    ScrollDevicePtr bar;
};

LineList listLines(std::span<const std::string> lines, int color) {
    LineList made{listDevNew(), listMenuScrollBar(577, 99, 278, ArrowAtRest::lowerCell)};
    ListDevice* const list = made.list.get();
    listDevSetRect(list, listX, listY, 515, 270);
    listDevSetFlags(list, listWrapped);
    listDevSetItems(list, lines, lineFont, 1, color, color);
    scrollDevSetCallbacks(made.bar.get(), [list](int top) { listDevSetTop(list, top); }, {}, {});
    scrollDevDrawArrows(made.bar.get(), false, false);
    listDevSetTop(list, 0);
    const int visible = listDevMaxTop(list);
    scrollDevSetRange(made.bar.get(), static_cast<int>(lines.size()) - visible, visible);
    scrollDevSetPos(made.bar.get(), 0);
    return made;
}

bool mustLeave() {
    const StationExit& exit = stationExit();
    return exit.stationShipGone || exit.stationLeaveScreen || exit.stationLeaveAll ||
           mainQuitRequested();
}

void showPage() {
    const DialogFont font(titleFont);
    nwinDisplayImage("history.gfx");
    const ThermometerPtr icon = thermoNewRegistered(nwinGetWbxId(), "mainicon.flc", 52, 60, 24, 24);
    nwinDrawString(stringsText(titleEntry), screenX(260), screenX(108), screenY(62),
                   textClip | colorRgb15ToIndex(7 << 10 | 31 << 5 | 7));
    PageButton done(doneEntry, 50), clear(clearEntry, 184);

    nwinResetTextColor();
    nwinSetFont(lineFont);
    const int white = colorRgb15ToIndex(0x7FFF);
    const std::vector<std::string> lines = historyGetLines();
    const LineList shown = lines.empty() ? LineList{} : listLines(lines, white);
    if (lines.empty())
        nwinDrawString(stringsText(emptyEntry), 0, listX, listY,
                       textClip | textNoBackground | white);
    nwinShow();
    nwinRefresh();

    while (winsysPollInput() != keyEscape && !done.clicked && !mustLeave()) {
        if (clear.clicked) {
            historyClear();
            break;
        }
        if (shown.list) {
            scrollDevMouse(shown.bar.get());
            listDevMouse(shown.list.get());
        }
        frameWait();
    }
    colorRestorePalette();
}

}  // namespace

void historyScreen() {
    constexpr int bridgeSoundsOn = 2;
    if (!netGameActive()) mainSetPaused(bridgeSoundsOn);
    stationExit().stationLeaveScreen = stationExit().stationLeaveAll = false;
    fullScreenEnter(shipGetPlayer(), FullScreenUse::station);
    showPage();
    fullScreenLeave();
    mainSetPaused(0);
}
