#include "game/bridge/screens.h"

#include "base/text.h"
#include "game/bridge/screenshow.h"
#include "game/screen/namedwindows.h"
#include "game/ship/record.h"

namespace {

constexpr size_t longName = 31, controlName = 15, groupName = 16;
constexpr int farthest = 0x7fff;

template <class List>
auto* findNamed(List& list, std::string_view name, size_t longest) {
    const auto found = std::ranges::find_if(
        list, [&](const auto& one) { return textEqualNoCase(one.name, name.substr(0, longest)); });
    return found == list.end() ? nullptr : &*found;
}

Screen* namedOrCurrent(const Ship* ship, std::string_view name) {
    return name.empty() ? shipGetScreen(ship) : shipFindScreen(ship, name);
}

int scaled(int value, int size, int grid) {
    return (std::clamp(value, -farthest, farthest) * size + grid - 1) / grid;
}

}  // namespace

ScreenArea screenAreaScaled(const ScreenArea& area) {
    const int width = nwinScreenWidth(), height = nwinScreenHeight();
    return {scaled(area.x, width, 640), scaled(area.y, height, 480), scaled(area.width, width, 640),
            scaled(area.height, height, 480)};
}

void shipInitScreens(Ship* ship) {
    ship->screens = std::make_shared<ShipScreens>();
    ship->interfaceStack = {{"default", -1, 0, 0, nwinScreenWidth(), nwinScreenHeight()}};
    shipAddScreen(ship, "default", "");
    shipSetInterfaceRect(ship, "default", "", {0, 0, 640, 480});
}

Screen* shipFindScreen(const Ship* ship, std::string_view name) {
    return ship && ship->screens ? findNamed(ship->screens->all, name, longName) : nullptr;
}

Screen* shipGetScreen(const Ship* ship) {
    if (!ship || ship->interfaceStack.empty()) return nullptr;
    return shipFindScreen(ship, ship->interfaceStack.back().screen);
}

bool shipShowsFullView(const Ship* ship) {
    const Screen* const screen = shipGetScreen(ship);
    return screen && textEqualNoCase(screen->name, "Fullview");
}

InterfaceControl* screenFindControl(Screen* screen, std::string_view name) {
    return screen ? findNamed(screen->controls, name, controlName) : nullptr;
}

Screen& shipAddScreen(Ship* ship, std::string_view name, std::string_view background) {
    if (!ship->screens) shipInitScreens(ship);
    Screen* screen = shipFindScreen(ship, name);
    if (!screen) {
        shipReleaseMenuPictures(shipGetScreen(ship));
        screen = &ship->screens->all.emplace_back();
    }
    screen->name = name.substr(0, longName);
    screen->background = background;
    return *screen;
}

bool shipSetBridgeInterface(Ship* ship, std::string_view screenName, std::string_view name,
                            int value, const ScreenArea& area, std::string_view picture) {
    Screen* const screen = shipFindScreen(ship, screenName);
    if (!screen || screenFindControl(screen, name)) return false;
    if (area.width < 1 || area.width > std::max(nwinScreenWidth(), 640) || area.height < 1 ||
        area.height > std::max(nwinScreenHeight(), 480))
        return false;
    InterfaceControl& control = screen->controls.emplace_back();
    static_cast<ScreenArea&>(control) = {std::clamp(area.x, -farthest, farthest),
                                         std::clamp(area.y, -farthest, farthest), area.width,
                                         area.height};
    control.name = name.substr(0, controlName);
    control.picture = picture;
    control.buffer.resize(static_cast<size_t>(area.width * area.height));
    control.value = value;
    return true;
}

bool shipSetInterfaceRegion(Ship* ship, std::string_view screen, std::string_view name,
                            Flags<ControlKind> modes, std::span<const std::string> pictures) {
    InterfaceControl* const control = screenFindControl(shipFindScreen(ship, screen), name);
    if (!control) return false;
    control->modes.set(modes);
    if (control->subImages.empty())
        for (const std::string& picture : pictures) control->subImages.push_back({picture});
    return true;
}

bool shipAddBridgeAnimGroup(Ship* ship, std::string_view screenName, std::string_view name, int x,
                            int y) {
    Screen* const screen = shipFindScreen(ship, screenName);
    if (!screen) return false;
    if (findNamed(screen->animGroups, name, groupName)) return true;
    AnimGroup& group = screen->animGroups.emplace_back();
    group.name = name.substr(0, groupName);
    group.x = x;
    group.y = y;
    return true;
}

bool shipAddBridgeAnim(Ship* ship, std::string_view screenName, std::string_view name,
                       std::string_view movie) {
    Screen* const screen = shipFindScreen(ship, screenName);
    AnimGroup* const group = screen ? findNamed(screen->animGroups, name, groupName) : nullptr;
    if (group && !movie.empty()) group->movies.emplace_back(movie);
    return group != nullptr;
}

bool shipAddScreenAnim(Ship* ship, std::string_view screenName, std::string_view name,
                       const ScreenArea& area) {
    Screen* const screen = namedOrCurrent(ship, screenName);
    if (screen) screen->anims.push_back({screenAreaScaled(area), std::string(name), {}});
    return screen != nullptr;
}

bool shipSetInterfaceRect(Ship* ship, std::string_view screenName, std::string_view picture,
                          const ScreenArea& area) {
    Screen* const screen = namedOrCurrent(ship, screenName);
    if (!screen || (screenName.empty() && !screen->view3D)) return false;
    const bool keepsPicture = screenName.empty() && picture.empty();
    screen->view3D = View3D{screenAreaScaled(area),
                            keepsPicture ? screen->view3D->picture : std::string(picture)};
    return true;
}

bool shipSetInterfacePicture(Ship* ship, std::string_view screenName, std::string_view picture) {
    Screen* const screen = shipFindScreen(ship, screenName);
    if (!screen || !screen->view3D) return false;
    screen->view3D->picture = picture.empty() ? "zrsim.gfx" : picture;
    return true;
}

bool shipAddMenuItemPoint(Ship* ship, std::string_view screenName, std::string_view name, int x,
                          int y) {
    Screen* const screen = shipFindScreen(ship, screenName);
    if (!screen) return false;
    MenuItem* item = findNamed(screen->menuItems, name, longName);
    if (!item)
        item = &screen->menuItems.emplace_back(MenuItem{std::string(name.substr(0, longName))});
    item->points.push_back({x, y});
    return true;
}

bool shipSetMenuItem(Ship* ship, std::string_view screenName, std::string_view name,
                     std::string_view command, std::string_view pointer, int value) {
    Screen* const screen = shipFindScreen(ship, screenName);
    MenuItem* const item = screen ? findNamed(screen->menuItems, name, longName) : nullptr;
    if (!item) return false;
    item->command = command;
    item->pointer = pointer;
    item->pointerValue = value;
    return true;
}
