#include "game/bridge/interfacestack.h"

#include "base/text.h"
#include "game/bridge/screenshow.h"
#include "game/bridge/stationmenu.h"
#include "game/core/options.h"
#include "game/frontend/screenblit.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "game/ship/ship.h"

namespace {

constexpr size_t mostLevels = 4;

void repaint(const InterfaceControl& control) {
    const NamedWindow* const window = nwinGetWindow(control.window);
    uint8_t* const pixels =
        window && window->live() ? winsysWindowGetBuffer(window->windowId) : nullptr;
    if (!pixels) return;
    const ImageTarget target{pixels, window->width, window->height};
    if (const Image& picture = control.pictureImage) {
        imageCopyCut({picture.pixels.data(), std::min(picture.width, control.width),
                      std::min(picture.height, control.height), picture.width},
                     target, control.x, control.y);
        return;
    }
    const std::vector black(control.buffer.size(), static_cast<uint8_t>(nwinColorIndex(0, 0, 0)));
    imageCopyCut({black.data(), control.width, control.height, control.width}, target, control.x,
                 control.y);
}

}  // namespace

bool shipPushInterface(Ship* ship, int namedWindow, const ScreenArea& area) {
    auto& stack = ship->interfaceStack;
    if (stack.empty() || stack.size() >= mostLevels) return false;
    const auto [x, y, width, height] = screenAreaScaled(area);
    stack.push_back({stack.back().screen, namedWindow, x, y, width, height});
    shipReleaseMenuPictures(shipGetScreen(ship));
    stationMenuLoad(nullptr);
    ship->flags.set(ShipState::interfacePushed);
    return true;
}

bool shipPopInterface(Ship* ship) {
    if (ship->interfaceStack.size() < 2) return false;
    shipReleaseMenuPictures(shipGetScreen(ship));  // the level may have shown another one
    ship->interfaceStack.pop_back();
    shipReleaseMenuPictures(shipGetScreen(ship));
    nwinSelect(ship->interfaceStack.back().namedWindow);
    ship->flags.clear(ShipState::interfacePushed);
    return true;
}

bool shipSelectView(Ship* ship, std::string_view name) {
    if (ship == shipGetPlayer() && textEqualNoCase(name, "mainview")) blitHookWbxOnly();
    const Screen* const screen = shipFindScreen(ship, name);
    if (!screen) return false;
    shipReleaseMenuPictures(shipGetScreen(ship));
    ship->interfaceStack.back().screen = screen->name;
    return true;
}

void shipSelectScreen(Ship* ship, std::string_view name) {
    shipSelectView(ship, optionsFlagTest(optionFullscreen) ? "Fullview" : name);
}

InterfaceControl* shipFindInterfaceControl(const Ship* ship, Flags<ControlKind> kinds) {
    if (Screen* const screen = shipGetScreen(ship))
        for (InterfaceControl& control : screen->controls)
            if (control.modes.hasAny(kinds)) return &control;
    return nullptr;
}

void interfaceClearBuffer(InterfaceControl* control) {
    std::ranges::fill(control->buffer, 0);
    control->dirty = true;
}

void shipSetInterfaceMode(std::string_view name, Flags<ControlKind> kind) {
    InterfaceControl* const control = screenFindControl(shipGetScreen(shipGetPlayer()), name);
    if (!control || !control->modes.hasAny(kind)) return;
    control->kind = kind;
    if (kind == ControlKind::radar) shipSetRadarControl(control);
    interfaceClearBuffer(control);
    repaint(*control);
}
