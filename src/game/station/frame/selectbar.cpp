#include "game/station/frame/selectbar.h"

#include "game/screen/screeninput.h"
#include "game/screen/windowimages.h"
#include "game/ship/ship.h"
#include "game/station/frame/screen.h"
#include "game/station/layout/selectbar.h"
#include "platform/window.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"

namespace {

using namespace stationLayout;

constexpr std::string_view windowName = "StationSelect";

// It begins as the picture under it.
bool openWindow(char race) {
    std::vector<uint8_t> under(size_t(selectBar.width * selectBar.height));
    imageCopyCut({nwinGetBuffer(), nwinGetWidth(), nwinGetHeight(), nwinGetWidth()},
                 {under.data(), selectBar.width, selectBar.height}, -selectBar.x, -selectBar.y);
    if (!nwinSelect(nwinCreate(windowName, selectBar.x, selectBar.y, selectBar.width,
                               selectBar.height, nwinColorIndex(0, 0, 0),
                               {WindowFlag::topLayer, WindowFlag::modal})))
        return false;
    nwinCopyImage(under.data(), selectBar.width, selectBar.height, selectBar.width);
    if (const Image art = imageLoad(race + std::string("pdm.gfx")))
        nwinBlitTransparent(art.pixels.data(), art.width, art.height, 0, 0, art.width, art.height);
    return true;
}

void stationSelectButtonCb(int station, int event) {
    // A choice in the same poll doesn't undo a request to leave.
    if (event <= eventRelease && !stationExit().stationLeaveScreen) stationGoTo(Station(station));
}

void stationSelectAddButtons(char race, Station current) {
    const ImageRec sheet = imageRecLoadRaw(race + std::string("pdmb.gfx"));
    for (int station = 0; Button button : barButtons) {
        // A radio button that is down would not hear the click that starts its station anew.
        const bool isCurrent = Station(station) == current;
        if (isCurrent) button.kind = Kind::toggle;
        winsysButtonSetState(stationAddButton(button.name, button, sheet), isCurrent, 0);
        nwinSetButtonCallback(button.name, stationSelectButtonCb, station++);
    }
}

}  // namespace

void stationSelectScreen(Station current) {
    const int window = nwinGetCurrent();
    const char race = stationRaceOf(shipGetPlayer());
    if (!nwinCurrentWindow() || !openWindow(race)) return;
    stationSelectAddButtons(race, current);
    nwinRefresh();
    while (!stationExit().stationLeaveScreen && !inputQuitRequested() &&
           mouseInRect(selectBar.x, selectBar.y, selectBar.right(), selectBar.bottom() - 1)) {
        frameWait();
        if (nwinPollInput() == keyEscape) break;
    }
    nwinDelete(windowName);
    nwinSelect(window);
}
