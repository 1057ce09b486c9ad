#include "Wbx/menus.h"

#include "base/state.h"
#include "Wbx/buttons.h"
#include "Wbx/dialogkeys.h"
#include "Wbx/dialogs.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int marginX = 2, marginY = 8;

struct Menus {
    bool barIsOpen = false;
};
ProgramState<Menus> menus;

// The items of a pop-up window, one of them highlighted or none.
class ItemList {
public:
    ItemList(int window, const Rect& rect, std::span<const std::string> items, int color,
             int fillColor)
        : window_(window), rect_(rect), items_(items), color_(color), fillColor_(fillColor) {}

    int highlighted() const { return highlighted_; }

    void highlight(int item) {
        if (item == highlighted_) return;
        highlighted_ = item;
        const int height = fontCurrent().lineHeight(), width = rect_.width() - 2 * marginX;
        winsysWindowFillRect(window_, marginX, marginY, width, height * count(), fillColor_);
        winsysWindowPrintList(window_, items_, width, marginX, marginY, color_);
        if (item >= 0)
            winsysWindowBrighten(window_, marginX, marginY + item * height, width, height);
        winsysWindowDraw(window_);
    }

    // To the next item that is no separator; stays where it is when there is none.
    void step(int direction) {
        int item = highlighted_ >= 0 ? highlighted_ : direction > 0 ? -1 : count();
        for (int i = 0; i < count(); ++i) {
            item = (item + direction + count()) % count();
            if (!items_[static_cast<size_t>(item)].empty()) return highlight(item);
        }
    }

    // The item under the mouse: -1 for a separator, -2 when the mouse is beside the items.
    int atMouse() const {
        int x, y;
        mouseGetPosition(x, y);
        const int item = (y - rect_.y1 - marginY) / fontCurrent().lineHeight();
        if (!rect_.contains(x, y) || y < rect_.y1 + marginY || item >= count()) return -2;
        return items_[static_cast<size_t>(item)].empty() ? -1 : item;
    }

private:
    int count() const { return static_cast<int>(items_.size()); }

    int window_;
    Rect rect_;
    std::span<const std::string> items_;
    int color_, fillColor_;
    int highlighted_ = -1;
};

// The pull-down whose title lies under the mouse, or -1.
int titleAtMouse(const MenuBar& bar) {
    Rect window;
    int x, y;
    if (winsysWindowGetRect(bar.window, window) != 0) return -1;
    mouseGetPosition(x, y);
    for (size_t i = 0; i < bar.pullDowns.size(); ++i)
        if (bar.pullDowns[i].title.contains(x - window.x1, y - window.y1))
            return static_cast<int>(i);
    return -1;
}

int runItems(int window, ItemList& list, const MenuBar* bar, int pullDown) {
    const int pullDowns = bar ? static_cast<int>(bar->pullDowns.size()) : 0;
    int startX, startY, x, y;
    mouseGetPosition(startX, startY);
    // The release of the click that opened the menu doesn't answer it.
    bool waiting = true;
    int lastX = startX, lastY = startY;
    for (;;) {
        const int code = winsysDialogEvent(window);
        if (code == keyEscape) return -1;
        const int buttons = mouseGetButtons();
        mouseGetPosition(x, y);
        if (waiting) {
            const bool moved = std::abs(x - startX) > 4 || std::abs(y - startY) > 4;
            if (code == eventNone && !moved) continue;
            waiting = false;
            if (code == eventMouse && !moved) continue;
        }
        if (bar && buttons & (mouseLeftPress | mouseLeftHeld)) {
            const int title = titleAtMouse(*bar);
            if (title >= 0 && title != pullDown) return popupRequest(title);
        }
        if (x != lastX || y != lastY) {
            lastX = x, lastY = y;
            if (const int item = list.atMouse(); item != -2) list.highlight(item);
        }
        switch (code) {
            case keyEnter:
                return list.highlighted();
            case keyUp:
                list.step(-1);
                break;
            case keyDown:
                list.step(1);
                break;
            case keyLeft:
                if (bar && pullDown > 0) return popupRequest(pullDown - 1);
                break;
            case keyRight:
                if (bar && pullDown + 1 < pullDowns) return popupRequest(pullDown + 1);
                break;
            case eventMouse: {
                const bool freshPress = buttons & mouseLeftPress && !(buttons & mouseLeftHeld);
                if (freshPress || buttons & mouseLeftRelease) return std::max(list.atMouse(), -1);
                break;
            }
            default:
                break;
        }
    }
}

}  // namespace

int winsysPopupMenu(std::span<const std::string> items, int x, int y, int color) {
    Rect rect;
    const int window = winsysPopupCreate(items, x, y, color, colorFace, rect);
    return window == -1 ? -1 : winsysPopupRun(window, rect, items, color, colorFace, nullptr, 0);
}

int winsysPopupCreate(std::span<const std::string> items, int x, int y, int itemColor,
                      int fillColor, Rect& out) {
    if (!winsysIsRunning() || items.empty()) return -1;
    const int textWidth =
        std::min(winsysTextListWidth(items), winsysWindowGetWidth(0) - 2 * marginX);
    const int width = textWidth + 2 * marginX;
    const int height = fontCurrent().lineHeight() * static_cast<int>(items.size()) + 2 * marginY;
    if (textWidth < 1) return -1;
    const int window = winsysWindowCreate(x, y, width, height, fillColor,
                                          {WindowFlag::topLayer, WindowFlag::modal});
    if (window == -1) return -1;
    winsysWindowPrintList(window, items, textWidth, marginX, marginY, itemColor);
    winsysWindowDrawRectangle(window, 0, 0, width - 1, height - 1, winsysBlackIndex());
    winsysWindowDrawRectangle(window, 1, 1, width - 2, height - 2, itemColor);
    winsysWindowDraw(window);
    winsysWindowGetRect(window, out);
    return window;
}

int winsysPopupRun(int window, const Rect& rect, std::span<const std::string> items, int itemColor,
                   int fillColor, const MenuBar* bar, int pullDown) {
    if (!winsysWindowFind(window)) return -1;
    ItemList list(window, rect, items, itemColor, fillColor);
    const int result = runItems(window, list, bar, pullDown);
    winsysWindowDelete(window);
    return result;
}

int winsysMenuBarCreate(int window, int x, int y, int width, int height, int textColor,
                        int fillColor) {
    WinsysWindow* owner = winsysWindowFind(window);
    if (!owner || !owner->buffer || owner->menuBar || x < 0 || y < 0 || width < 1 || height < 1 ||
        width > owner->width - x || height > owner->height - y)
        return -1;
    owner->menuBar = std::make_unique<MenuBar>();
    *owner->menuBar = {window, rectOf(x, y, width, height), {}, textColor, fillColor};
    winsysWindowFillRect(window, x, y, width, height, fillColor);
    winsysWindowDrawRectangle(window, x, y, x + width - 1, y + height - 1, textColor);
    return 0;
}

int winsysMenuBarAdd(int window, int x, std::string_view title, int hotKey,
                     std::span<const std::string> items, int itemColor, int fillColor) {
    const WinsysWindow* owner = winsysWindowFind(window);
    if (!owner || !owner->menuBar || owner->menuBar->pullDowns.size() >= maxPullDowns) return -1;
    MenuBar& bar = *owner->menuBar;
    const int width = fontCurrent().stringWidth(title), height = fontCurrent().lineHeight();
    const int left = bar.rect.x1 + x, top = (bar.rect.y1 + bar.rect.y2 - height) / 2;
    const int button = winsysButtonAdd(window, left, top, width, height, -1, -1, hotKey, -1,
                                       nullptr, nullptr, nullptr, {});
    if (button == -1) return -1;
    winsysWindowPrint(window, title, 0, left, top, bar.textColor | textNoBackground);
    bar.pullDowns.push_back({rectOf(left, top, width, height),
                             button,
                             hotKey,
                             {items.begin(), items.end()},
                             itemColor,
                             fillColor});
    return 0;
}

void winsysMenuBarDelete(int window) {
    WinsysWindow* owner = winsysWindowFind(window);
    if (!owner || !owner->menuBar) return;
    const std::unique_ptr<MenuBar> bar = std::move(owner->menuBar);
    for (const PullDown& pullDown : bar->pullDowns) winsysButtonDelete(pullDown.button);
    winsysWindowFillRect(window, bar->rect.x1, bar->rect.y1, bar->rect.width(), bar->rect.height(),
                         owner->fillColor);
}

int winsysMenuBarOpen(const MenuBar& opened, int pullDown) {
    if (menus->barIsOpen || pullDown < 0 || pullDown >= static_cast<int>(opened.pullDowns.size()))
        return -1;
    menus->barIsOpen = true;
    // The game runs on meanwhile and may close the window with its bar.
    const MenuBar bar = opened;
    int choice = popupRequest(pullDown);
    while (choice < -1) {
        pullDown = -2 - choice;
        choice = -1;
        const PullDown& menu = bar.pullDowns[static_cast<size_t>(pullDown)];
        Rect owner, rect;
        if (winsysWindowGetRect(bar.window, owner) != 0) break;
        const int window =
            winsysPopupCreate(menu.items, owner.x1 + menu.title.x1, owner.y1 + bar.rect.y2 + 1,
                              menu.itemColor, menu.fillColor, rect);
        if (window == -1) break;
        choice = winsysPopupRun(window, rect, menu.items, menu.itemColor, menu.fillColor, &bar,
                                pullDown);
    }
    menus->barIsOpen = false;
    if (choice < 0) return -1;
    inputFlushEvents();
    inputPostEvent(choice);
    return bar.pullDowns[static_cast<size_t>(pullDown)].hotKey;
}

int winsysMenuKey(int key) {
    if (!winsysIsRunning() || key == -1) return -1;
    for (int i = winsysWindowCount(); i-- > 1;) {
        const WinsysWindow& window = *winsysWindowAtPosition(i);
        if (window.flags.has(WindowFlag::hidden)) continue;
        if (window.menuBar) {
            const auto& pullDowns = window.menuBar->pullDowns;
            const auto found = std::ranges::find(pullDowns, key, &PullDown::hotKey);
            if (found != pullDowns.end())
                return winsysMenuBarOpen(*window.menuBar,
                                         static_cast<int>(found - pullDowns.begin()));
        }
        if (window.flags.has(WindowFlag::modal)) break;
    }
    return key;
}
