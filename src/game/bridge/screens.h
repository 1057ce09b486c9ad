// A ship's bridge screens: a picture, the place of the 3D view, hot spots that lead to stations,
// controls that the head-up display fills, and small animations.
//
// They come from definition files (screenfile.h) and live as long as the ship. Coordinates are
// given for 640 x 480. Names are compared without letter case. Results tell whether it was done.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/core/events.h"
#include "game/frontend/movie/sprites.h"
#include "game/names.h"
#include "game/picture/flic.h"
#include "game/picture/images.h"
#include "game/screen/regions.h"
#include "game/screen/thermo.h"

#include <list>
#include <optional>

enum class ControlKind : uint32_t {
    radar = 0x1,
    targetDamage = 0x2,
    playerDamage = 0x4,
    submenu = 0x8,
    alert = 0x10,
    speed = 0x20,
    phaser = 0x40,
    fphaser = 0x80,
    photon = 0x100,
    fphoton = 0x200,
    billboard = 0x400,
    fnumphoton = 0x800,
    numphoton = 0x1000,
    verbalOrders = 0x2000,
    verbalOrdersMenu = 0x4000,
    leftRadar = 0x8000,
    impulseInterface = 0x10000,
    playerDamageIcon = 0x20000,
    targetDamageIcon = 0x40000,
    pictureInPicture = 0x80000,
    pictureInPictureL = 0x100000,
    reticleInterface = 0x200000,
    hudBorder = 0x400000,
    gunneryRadar = 0x800000,
    hudMessage = 0x1000000,
    multiDisplay = 0x2000000,
    hudDialog = 0x4000000,
};

struct ScreenArea {
    int x = 0, y = 0, width = 0, height = 0;
};
ScreenArea screenAreaScaled(const ScreenArea& area);  // from 640 x 480 to the screen

// Once it is loaded, a picture or an animation.
struct SubImage {
    std::string name;
    Image picture = {};
    FlicPtr flic = {};
};

struct InterfaceControl : Referable, ScreenArea {  // not scaled
    std::string name, picture;
    std::vector<SubImage> subImages;
    std::vector<uint8_t> buffer;  // width x height
    int window = -1;              // the named window in which it was last shown
    Image pictureImage;
    Flags<ControlKind> modes;  // what it may show
    Flags<ControlKind> kind;   // what it shows
    int value = 0;
    bool dirty = false;
};

struct MenuItem {
    std::string name;
    std::vector<RegionPoint> points = {};  // not scaled
    std::string command = {};
    std::string pointer = {};  // shown while the mouse is over it
    int pointerValue = 0;
};

struct View3D : ScreenArea {
    std::string picture;  // lies over the view
};

struct ScreenAnim : ScreenArea {
    std::string name;
    ThermometerPtr gauge;
};

// One of its movies plays, and after a pause the next.
struct AnimGroup : Referable {
    std::string name;
    int x = 0, y = 0;
    std::vector<std::string> movies;
    int current = -1;
    MovieSpritePtr sprite;
    TimedEvent timer;
    bool ended = false;
};

struct Screen {
    std::string name, background;
    std::vector<MenuItem> menuItems;
    std::optional<View3D> view3D;
    std::vector<ScreenAnim> anims;
    std::list<AnimGroup> animGroups;
    std::list<InterfaceControl> controls;
};

struct ShipScreens {
    std::list<Screen> all;
};

void shipInitScreens(Ship* ship);  // the bottom of its interface stack, and the screen "default"
Screen* shipFindScreen(const Ship* ship, std::string_view name);
Screen* shipGetScreen(const Ship* ship);   // the current one
bool shipShowsFullView(const Ship* ship);  // the only screen on which all of the display works
InterfaceControl* screenFindControl(Screen* screen, std::string_view name);

Screen& shipAddScreen(Ship* ship, std::string_view name, std::string_view background);
bool shipSetBridgeInterface(Ship* ship, std::string_view screen, std::string_view control,
                            int value, const ScreenArea& area, std::string_view picture);
// The pictures count only for a control that has none yet.
bool shipSetInterfaceRegion(Ship* ship, std::string_view screen, std::string_view control,
                            Flags<ControlKind> modes, std::span<const std::string> pictures);
bool shipAddBridgeAnimGroup(Ship* ship, std::string_view screen, std::string_view group, int x,
                            int y);
bool shipAddBridgeAnim(Ship* ship, std::string_view screen, std::string_view group,
                       std::string_view movie);
// For these two, an empty screen name means the current screen.
bool shipAddScreenAnim(Ship* ship, std::string_view screen, std::string_view name,
                       const ScreenArea& area);
bool shipSetInterfaceRect(Ship* ship, std::string_view screen, std::string_view picture,
                          const ScreenArea& area);
bool shipSetInterfacePicture(Ship* ship, std::string_view screen, std::string_view picture);
bool shipAddMenuItemPoint(Ship* ship, std::string_view screen, std::string_view item, int x, int y);
bool shipSetMenuItem(Ship* ship, std::string_view screen, std::string_view item,
                     std::string_view command, std::string_view pointer, int value);
