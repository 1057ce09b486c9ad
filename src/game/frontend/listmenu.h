// A list box with a scroll bar beside it, as the front end's screens use it.
#pragma once

#include "game/screen/listdevice.h"
#include "game/screen/scrolldevice.h"

#include <functional>
#include <span>
#include <string>

struct ListMenu {
    ScrollDevice* scroll = nullptr;
    ListDevice* list = nullptr;
};

struct ListMenuCallbacks {
    std::function<void(int position)> scrolled;  // the bar moved
    std::function<void(int top)> topChanged;     // the list moved
    std::function<void(int item)> cursor;
    std::function<void(int item)> select;
    DeviceRectCallback erase, refresh;
};

struct ListMenuColors {
    int normal = 0, selected = 0;
};
void listMenuSetColors(const ListMenuColors& colors);  // for the lists built from now on

// The bar alone, with its arrows. Their pictures lie one above the other on a sheet.
enum class ArrowAtRest { upperCell, lowerCell };
ScrollDevicePtr listMenuScrollBar(int x, int y, int height, ArrowAtRest atRest);

// Built only, or also at its top. The items stay the caller's as long as the list lives.
ListMenu listMenuBuild(int x, int y, int width, int height, std::span<const std::string> items,
                       const ListMenuCallbacks& callbacks, int flags);
ListMenu listMenuCreate(int x, int y, int width, int height, std::span<const std::string> items,
                        const ListMenuCallbacks& callbacks, int flags);
void listMenuFree(ListMenu& menu);
void listMenuSetItems(const ListMenu& menu, std::span<const std::string> items, int top, int color);
void listMenuSelect(const ListMenu& menu, int row);
