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

ScrollDevice* makeScrollBar(int x, int y, int height, const Image& strip) {
    ScrollDevice* const bar = scrollDevNew().release();
    scrollDevSetFlags(bar, scrollVertical);
    scrollDevSetRect(bar, x, y + trackInset, barWidth, height - 2 * trackInset);
    const uint8_t* const up = cell(strip, 0, 0, arrowHeight);
    const uint8_t* const upPressed = cell(strip, 0, arrowHeight, arrowHeight);
    const uint8_t* const down = cell(strip, barWidth, 0, arrowHeight);
    const uint8_t* const downPressed = cell(strip, barWidth, arrowHeight, arrowHeight);
    const uint8_t* const thumb = cell(strip, 0, 2 * arrowHeight, thumbHeight);
    if (upPressed && downPressed && thumb) {
        scrollDevSetUpArrow(bar, up, upPressed, x, y, barWidth, arrowHeight, strip.width);
        scrollDevSetDownArrow(bar, down, downPressed, x, y + height - arrowHeight, barWidth,
                              arrowHeight, strip.width);
        scrollDevSetThumb(bar, thumb, barWidth, thumbHeight, strip.width);
    }
    return bar;
}

void setRange(const ListMenu& menu, size_t items) {
    const int count = static_cast<int>(items);
    const int visible = listDevMaxTop(menu.list);
    scrollDevSetRange(menu.scroll, std::max(count - visible, 0), visible);
}

}  // namespace

void listMenuSetColors(const ListMenuColors& colors) { menus->colors = colors; }

ListMenu listMenuBuild(int x, int y, int width, int height, std::span<const std::string> items,
                       const ListMenuCallbacks& callbacks, int flags) {
    const Image strip = imageLoadRemapped("mainbtns.gfx");
    ListMenu menu;
    menu.scroll = makeScrollBar(x + width + gap, y, height, strip);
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
