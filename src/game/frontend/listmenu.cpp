#include "game/frontend/listmenu.h"

#include "base/state.h"
#include "game/screen/sheet.h"
#include "Wbx/font.h"

#include <algorithm>

namespace {

constexpr int barWidth = 14, arrowHeight = 17, thumbHeight = 14, gap = 3, trackInset = 20;

struct ListMenus {
    ListMenuColors colors;
};
ProgramState<ListMenus> menus;

const uint8_t* cell(const ImageRec& strip, int x, int y, int height) {
    return imageRecPixel(strip, x, y, barWidth, height);
}

void setRange(const ListMenu& menu, size_t items) {
    const int count = static_cast<int>(items);
    const int visible = listDevMaxTop(menu.list);
    scrollDevSetRange(menu.scroll, std::max(count - visible, 0), visible);
}

}  // namespace

ScrollDevicePtr listMenuScrollBar(int x, int y, int height, ArrowAtRest atRest) {
    const ImageRec strip = imageRecLoad("mainbtns.gfx");
    const int resting = atRest == ArrowAtRest::upperCell ? 0 : arrowHeight;
    const int pressed = arrowHeight - resting;
    ScrollDevicePtr bar = scrollDevNew();
    scrollDevSetFlags(bar.get(), scrollVertical);
    scrollDevSetRect(bar.get(), x, y + trackInset, barWidth, height - 2 * trackInset);
    scrollDevSetUpArrow(bar.get(), cell(strip, 0, resting, arrowHeight),
                        cell(strip, 0, pressed, arrowHeight), x, y, barWidth, arrowHeight,
                        strip.width);
    scrollDevSetDownArrow(bar.get(), cell(strip, barWidth, resting, arrowHeight),
                          cell(strip, barWidth, pressed, arrowHeight), x, y + height - arrowHeight,
                          barWidth, arrowHeight, strip.width);
    scrollDevSetThumb(bar.get(), cell(strip, 0, 2 * arrowHeight, thumbHeight), barWidth,
                      thumbHeight, strip.width);
    return bar;
}

void listMenuSetColors(const ListMenuColors& colors) { menus->colors = colors; }

ListMenu listMenuBuild(int x, int y, int width, int height, std::span<const std::string> items,
                       const ListMenuCallbacks& callbacks, int flags) {
    ListMenu menu;
    menu.scroll = listMenuScrollBar(x + width + gap, y, height, ArrowAtRest::upperCell).release();
    menu.list = listDevNew().release();
    scrollDevSetCallbacks(menu.scroll, callbacks.scrolled, {}, {});
    listDevSetRect(menu.list, x, y, width, height);
    listDevSetFlags(menu.list, flags);
    listDevSetCallbacks(menu.list, callbacks.select, callbacks.erase, callbacks.refresh);
    listDevSetScrollCb(menu.list, callbacks.topChanged);
    listDevSetCursorCb(menu.list, callbacks.cursor);
    listDevSetItems(menu.list, items, fontGetCurrent(), 0, menus->colors.normal,
                    menus->colors.selected);
    setRange(menu, items.size());
    return menu;
}

ListMenu listMenuCreate(int x, int y, int width, int height, std::span<const std::string> items,
                        const ListMenuCallbacks& callbacks, int flags) {
    const ListMenu menu = listMenuBuild(x, y, width, height, items, callbacks, flags);
    listDevSetTop(menu.list, 0);
    scrollDevSetPos(menu.scroll, 0);
    return menu;
}

void listMenuFree(ListMenu& menu) {
    if (menu.scroll) scrollDevFree(menu.scroll);
    if (menu.list) listDevFree(menu.list);
    menu = {};
}

void listMenuSetItems(const ListMenu& menu, std::span<const std::string> items, int top,
                      int color) {
    listDevSetItems(menu.list, items, fontGetCurrent(), 0, color, menus->colors.selected);
    listDevSetTop(menu.list, top);
    setRange(menu, items.size());
}

void listMenuSelect(const ListMenu& menu, int row) { listDevSelect(menu.list, row); }
