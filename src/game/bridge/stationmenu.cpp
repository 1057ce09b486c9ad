#include "game/bridge/stationmenu.h"

#include "base/text.h"
#include "engine3d/camera.h"
#include "game/bridge/interfacestack.h"
#include "game/bridge/screenshow.h"
#include "game/core/gamestate.h"
#include "game/frontend/pointer.h"
#include "game/hud/keys/keys.h"
#include "game/hud/keys/scriptmenu.h"
#include "game/hud/layout.h"
#include "game/hud/letterbox.h"
#include "game/screen/history.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/windowimages.h"
#include "game/screen/windowtext.h"
#include "game/shell/mainview.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/sound/uisounds.h"
#include "game/station/station.h"
#include "game/world/viewcamera.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/mouse.h"

namespace {

// --- The hot spots ------------------------------------------------------------------------------

struct StationCommand {
    std::string_view name;
    Station station;
};
// The ship is flown from the weapons' chair, so "Helm" leads there.
constexpr StationCommand stationCommands[] = {
    {"Communications", Station::comm},     {"Damage", Station::damage},
    {"Engineering", Station::engineering}, {"Helm", Station::weapons},
    {"Library", Station::library},         {"Medical", Station::medical},
    {"Navigation", Station::helm},         {"Science", Station::science},
    {"Security", Station::security},
};

void stationMenuCommandCb(Ship* ship, std::string_view command) {
    if (ship->flags.hasAny({ShipState::warpEntering, ShipState::warping})) return;
    const int window = nwinGetCurrent();
    if (textEqualNoCase(command, "ExitGame")) mainRequestQuit();
    if (textEqualNoCase(command, "ExitMission")) keyExitProgram();
    if (textEqualNoCase(command, "History")) historyScreen();
    for (const StationCommand& known : stationCommands) {
        if (!textEqualNoCase(command, known.name)) continue;
        uiPlayBeepMenu();
        stationSwitch(ship, known.station);
    }
    nwinSelect(window);
}

void stationMenuItemCb(Ship* ship, MenuItem item, int event) {
    if (event == eventRelease) {
        keyMenuClose();
        if (shipSelectView(ship, item.name) || shipSelectView(ship, item.command))
            shipMakePlayerShip(ship, colorGetTablePalette().data());
        else
            stationMenuCommandCb(ship, item.command);
    } else if (event == eventEnter && !item.pointer.empty()) {
        mouseSetFrame(item.pointer, item.pointerValue);
    } else if (event == eventExit && !item.pointer.empty()) {
        mouseSetFrame("default.mdf", 0);
    }
}

void addRegions(Ship* ship, const Screen& screen) {
    nwinDeleteAllRegions();
    for (int index = 0; const MenuItem& item : screen.menuItems) {
        if (!nwinRegionBegin(static_cast<int>(item.points.size()))) continue;
        for (const RegionPoint& point : item.points) {
            const ScreenArea at = screenAreaScaled({point.x, point.y});
            nwinRegionAddPoint(at.x, at.y, 1);
        }
        nwinRegionSetName(item.name);
        nwinRegionEnd();
        // A region may outlive the ship, and the view that it belongs to.
        const auto hear = [owner = Ref(ship), shown = &screen, item](Region&, int, int event) {
            if (owner && shipGetScreen(owner.get()) == shown)
                stationMenuItemCb(owner.get(), item, event);
        };
        nwinSetRegionCallback(item.name, hear, index++);
    }
    if (screen.menuItems.empty()) return;
    int x, y;
    mouseGetPosition(x, y);
    if (!nwinRegionMouse(nwinGetCurrent(), x, y, mouseGetButtons()))
        mouseSetFrame("default.mdf", 0);
}

// --- The picture --------------------------------------------------------------------------------

// A bridge without a picture is crossed out.
void drawBackground(const InterfaceEntry& entry, const Image& picture) {
    if (picture) {
        nwinBlitScaled(picture.pixels.data(), picture.width, picture.height, entry.x, entry.y,
                       entry.width, entry.height);
        return;
    }
    nwinFill(0, 0, 1);
    const int width = nwinGetWidth(), right = width - 1, bottom = nwinGetHeight() - 1;
    const auto red = static_cast<uint8_t>(nwinColorIndex(1, 0, 0));
    drawLine(nwinGetBuffer(), width, 0, 0, right, bottom, red);
    drawLine(nwinGetBuffer(), width, right, 0, 0, bottom, red);
}

void setOverlay(Camera* camera, const std::string& name) {
    const Image picture = name.empty() ? Image() : imageLoadRemapped(name);
    if (!picture) return cameraSetOverlay(camera, nullptr, 0, 0);
    std::vector<uint8_t> fitted(static_cast<size_t>(camera->width * camera->height));
    imageScale(fitted.data(), camera->width, camera->height, picture.pixels.data(), picture.width,
               picture.height);
    cameraSetOverlay(camera, fitted.data(), camera->width, camera->height);
}

void openView(Ship* ship, const InterfaceEntry& entry, const View3D& view) {
    const auto across = [&](int64_t x) { return int(x * entry.width / nwinScreenWidth()); };
    const auto down = [&](int64_t y) { return int(y * entry.height / nwinScreenHeight()); };
    mainSetViewWindow(entry.x + across(view.x), entry.y + down(view.y), across(view.width),
                      down(view.height));
    Camera* const camera = mainViewCamera();
    cameraSetCurrent(camera);
    if (!camera) return;
    setOverlay(camera, view.picture);
    viewAttachCamera(camera, ship);
}

void showShipName(const Ship& ship) {
    constexpr std::string_view name = "ship name window";
    const int window = nwinGetCurrent();
    nwinDelete(name);
    const int width = fontCurrent().stringWidth(ship.name);
    if (nwinSelect(nwinCreate(name, 0, 0, width + 2, fontCurrent().lineHeight() + 2,
                              nwinColorIndex(0, 0, 0), {}))) {
        nwinDrawString(ship.name, width, 1, 1, nwinGetTextColorIndex());
        nwinRefresh();
    }
    nwinSelect(window);
}

}  // namespace

void stationMenuLoad(Screen* screen) {
    if (screen) return shipLoadMenuPictures(screen);
    mainSetViewWindow(0, 0, 0, 0);
    cameraSetCurrent(nullptr);
}

void stationMenuDraw(Ship* ship, const uint8_t* palette) {
    Screen* const screen = shipGetScreen(ship);
    if (!screen) return stationMenuLoad(nullptr);
    const InterfaceEntry entry = ship->interfaceStack.back();
    if (!nwinSelect(entry.namedWindow)) return;

    const Image picture = screen->background.empty() ? Image() : imageLoad(screen->background);
    stationMenuLoad(screen);
    drawBackground(entry, picture);
    if (screen->view3D)
        openView(ship, entry, *screen->view3D);
    else
        stationMenuLoad(nullptr);
    if (ship->interfaceStack.size() == 1) addRegions(ship, *screen);

    if (palette) colorRestorePalette();
    cameraDrawOverlay();
    nwinRefreshRect(entry.x, entry.y, entry.x + entry.width - 1, entry.y + entry.height - 1);
    mouseRefresh();
    movieSpritesResetRate();
    movieSpritesDraw();
    movieSpritesRefresh();
    if (palette) colorSetPalette(ColorPaletteView(palette, ColorPaletteView::extent));
}

bool stationMenuWantsPointer(const Ship* ship) {
    const Screen* const screen = shipGetScreen(ship);
    return screen && !screen->menuItems.empty() && ship->interfaceStack.size() == 1 &&
           mainHasView() && !hudMessagesActive();
}

void stationMenuBind(Ship* ship, const uint8_t* palette) {
    mouseShow();
    Screen* const screen = shipGetScreen(ship);
    if (!screen) return;
    InterfaceEntry& entry = ship->interfaceStack.back();
    if (entry.namedWindow == -1) entry.namedWindow = nwinGetCurrent();
    shipReleaseMenuPictures(screen);
    for (InterfaceControl& control : screen->controls) control.dirty = true;
    stationMenuDraw(ship, palette);
}

void stationMenuPlayerChanged(Ship* previous, Ship* present) {
    shipReleaseMenuPictures(shipGetScreen(previous));
    shipSetRadarControl(shipFindInterfaceControl(present, ControlKind::radar));
    if (!present) {
        stationMenuDraw(nullptr, nullptr);
        nwinDeleteAllRegions();
        return;
    }
    if (keyGetSubMenuState()) showShipName(*present);
    if (!present->flags2.has(ShipState2::silent)) hudSelectLayoutForShip(present);
}
