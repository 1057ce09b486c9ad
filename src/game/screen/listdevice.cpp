#include "game/screen/listdevice.h"

#include "base/ref.h"
#include "base/state.h"
#include "base/text.h"
#include "game/screen/editkeys.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "Wbx/font.h"
#include "Wbx/mouse.h"

#include <algorithm>

struct ListDevice : Referable {
    Rect rect;
    bool wrapped = false;
    std::span<const std::string> items;
    int visible = 0;  // items that the last redraw drew
    int top = 0, topLine = 0, selected = -1;
    ListCallback select, commit, doubleClick, topChanged, countChanged;
    DeviceRectCallback erase = deviceEraseBlack, refresh = deviceRefresh;
    std::function<int(const ListItemToDraw&)> drawItem;
    std::function<void()> pressOutside;
    int font = 0, spacing = 0, color = 0, selectedColor = 0;
    uint64_t clickTime = 0, keyTime = 0;
    // The press that opened a screen is not meant for what lies there.
    bool mouseHeld = deviceMouseIsDown();
    HeldKey key;
    bool commitPending = false, searching = false, keyNotify = false;
    size_t searchLength = 0;

    int count() const { return int(items.size()); }
    int firstShown() const { return std::max(top, 0); }
    const std::string& item(int index) const { return items[size_t(index)]; }
};

namespace {

constexpr uint64_t doubleClickMs = 250;

struct Lists {
    uint64_t clickTime = 1000;
};
ProgramState<Lists> lists;

// Returns whether the list is still there afterwards.
template <class Callback, class... Arguments>
bool call(ListDevice& list, Callback callback, Arguments... arguments) {
    const Ref<ListDevice> alive = &list;
    if (callback) callback(arguments...);
    return bool(alive);
}

bool callOver(ListDevice& list, const DeviceRectCallback& callback) {
    const Rect r = list.rect;
    return call(list, callback, r.x1, r.y1, r.width(), r.height());
}

int lineHeight(const ListDevice& list) {
    const SelectedFont font(list.font);
    return fontCurrent().lineHeight();
}

int itemHeight(const ListDevice& list, int item) {
    return listDevItemLines(&list, item) * lineHeight(list);
}

int wholeItemsFrom(const ListDevice& list, int first) {
    int item = first;
    for (int used = 0; item < list.count(); ++item, used += list.spacing) {
        used += itemHeight(list, item);
        if (used > list.rect.height()) break;
    }
    return item - first;
}

// Returns the number of lines. The offset counts from the top of the box.
int drawItem(const ListDevice& list, int index, int offset) {
    const int window = nwinGetWbxId(), x = list.rect.x1, y = list.rect.y1 + offset;
    const int width = list.rect.width(), room = list.rect.height() - offset;
    const int color = index == list.selected ? list.selectedColor : list.color;
    const std::string& text = list.item(index);
    if (!list.wrapped) {
        nwinDrawTextLine(window, text, width, y + room, x, y, color, justifyLeft);
        return 1;
    }
    if (list.drawItem) return list.drawItem({window, text, width, room, x, y, color, index});
    return nwinPrintBox(window, text, width, room, x, y, color, justifyLeft, 0,
                        index == list.firstShown() ? list.topLine : 0);
}

int firstOffset(const ListDevice& list) {
    return list.wrapped ? -list.topLine * lineHeight(list) : 0;
}

bool redraw(ListDevice& list) {
    const SelectedFont font(list.font);
    if (!callOver(list, list.erase)) return false;
    const int line = lineHeight(list);
    int item = list.firstShown();
    for (int offset = firstOffset(list);
         item < list.count() && list.rect.height() - offset >= line;)
        offset += drawItem(list, item++, offset) * line + list.spacing;
    const int drawn = item - list.firstShown();
    if (std::exchange(list.visible, drawn) != drawn && list.wrapped &&
        !call(list, list.countChanged, drawn))
        return false;
    return callOver(list, list.refresh);
}

bool scrollIntoView(ListDevice& list) {
    const int first = list.firstShown();
    const int shown = list.visible > 0 ? list.visible : std::max(wholeItemsFrom(list, first), 1);
    if (list.selected >= first && list.selected < first + shown) return true;
    list.top = list.selected < first ? list.selected : list.selected - shown + 1;
    list.topLine = 0;
    return call(list, list.topChanged, list.top);
}

bool showSelected(ListDevice& list, int item) {
    list.selected = item;
    return scrollIntoView(list) && redraw(list);
}

int itemAt(const ListDevice& list, int y) {
    const int end = std::min(list.firstShown() + list.visible, list.count());
    int bottom = list.rect.y1 + firstOffset(list);
    for (int item = list.firstShown(); item < end; ++item) {
        bottom += itemHeight(list, item) + list.spacing;
        if (y < bottom) return item;
    }
    return -1;
}

void click(ListDevice& list, int item) {
    const uint64_t sinceLast = tickCount64() - std::exchange(list.clickTime, tickCount64());
    if (std::exchange(list.selected, item) != item) {
        if (redraw(list)) call(list, list.select, item);
    } else if (list.keyNotify) {
        call(list, list.select, item);
    } else if (sinceLast < doubleClickMs) {
        call(list, list.doubleClick, item);
    }
}

int findItem(const ListDevice& list, int from, size_t at, int key) {
    for (int item = std::max(from, 0); item < list.count() && key < 256; ++item) {
        const std::string& text = list.item(item);
        if (at < text.size() && textLower(text[at]) == textLower(char(key))) return item;
    }
    return -1;
}

// The item that the letters typed so far lead to, or -1.
int continueSearch(ListDevice& list, int key) {
    if (!list.searching || list.selected == -1) return -1;
    const size_t typed = ++list.searchLength;
    const int item = findItem(list, list.selected, typed, key);
    const std::string_view start = std::string_view(list.item(list.selected)).substr(0, typed);
    return item != -1 && textStartsNoCase(list.item(item), start) ? item : -1;
}

bool search(ListDevice& list, int key) {
    list.keyTime = tickCount64();
    const bool goesOn = std::exchange(list.commitPending, true);
    if (!goesOn) list.searchLength = 0;
    const int item = goesOn ? continueSearch(list, key) : findItem(list, 0, 0, key);
    list.searching = item != -1;
    if (!list.searching) return false;
    if (!goesOn || item != list.selected) return listDevSelectNotify(&list, item);
    call(list, list.select, item);
    return false;
}

bool moveByKey(ListDevice& list, int key) {
    list.keyTime = tickCount64();
    list.commitPending = true;
    list.searching = false;
    return list.key.counts() && (key == editUp ? listDevSelectPrev : listDevSelectNext)(&list);
}

}  // namespace

ListDevicePtr listDevNew() { return ListDevicePtr(new ListDevice); }
void listDevFree(ListDevice* device) { delete device; }

void listDevSetRect(ListDevice* device, int x, int y, int width, int height) {
    if (device) device->rect = rectOf(x, y, width, height);
}

void listDevSetFlags(ListDevice* device, int flags) { device->wrapped = flags != 0; }

void listDevSetItems(ListDevice* device, std::span<const std::string> items, int font, int spacing,
                     int color, int selectedColor) {
    device->items = items;
    device->font = font;
    device->spacing = spacing;
    listDevSetColors(device, color, selectedColor);
    device->top = device->selected = -1;
    device->visible = device->topLine = 0;
}

void listDevSetColors(ListDevice* device, int color, int selectedColor) {
    device->color = color;
    device->selectedColor = selectedColor;
}

void listDevSetCallbacks(ListDevice* device, ListCallback select, DeviceRectCallback erase,
                         DeviceRectCallback refresh) {
    if (select) device->select = std::move(select);
    if (erase) device->erase = std::move(erase);
    if (refresh) device->refresh = std::move(refresh);
}

void listDevSetScrollCb(ListDevice* device, ListCallback topChanged) {
    device->topChanged = std::move(topChanged);
}

void listDevSetCountCb(ListDevice* device, std::function<void(int)> changed) {
    device->countChanged = std::move(changed);
}

void listDevSetActivateCb(ListDevice* device, ListCallback commit) {
    device->commit = std::move(commit);
}

void listDevSetCursorCb(ListDevice* device, ListCallback doubleClick) {
    device->doubleClick = std::move(doubleClick);
}

void listDevSetDrawDoneCb(ListDevice* device, std::function<void()> pressOutside) {
    device->pressOutside = std::move(pressOutside);
}

void listDevSetDrawItemCb(ListDevice* device, std::function<int(const ListItemToDraw&)> draw) {
    device->drawItem = std::move(draw);
}

void listDevSetKeyNotify(ListDevice* device, bool on) { device->keyNotify = on; }

void listDevSetClickTime(int milliseconds) {
    lists->clickTime = uint64_t(std::max(milliseconds, 0));
}

void listDevMouse(ListDevice* device) {
    if (!device) return;
    const bool down = deviceMouseIsDown();
    if (std::exchange(device->mouseHeld, down) || !down) return;
    int x, y;
    mouseGetPosition(x, y);
    if (!device->rect.contains(x, y))
        call(*device, device->pressOutside);
    else if (const int item = itemAt(*device, y); item != -1)
        click(*device, item);
}

bool listDevKey(ListDevice* device, int key, int accepted) {
    if (!device) return false;
    if (tickCount64() - device->keyTime > lists->clickTime && listDevFlushClick(device))
        return false;
    if (key < 0) return device->key.held = false;
    if (device->mouseHeld) return false;
    switch (key) {
        case editEnter:
            return device->searching = false;
        case editHome:
        case editEnd:
        case editPageUp:
        case editPageDown:
            return false;  // these are the scroll bar's
        case editUp:
        case editDown:
            return (accepted & deviceArrowKeys) && moveByKey(*device, key);
        default:
            return (accepted & deviceSearch) && search(*device, key);
    }
}

bool listDevFlushClick(ListDevice* device) {
    if (!std::exchange(device->commitPending, false)) return false;
    if (device->selected != -1) call(*device, device->commit, device->selected);
    return true;
}

bool listDevIsBrowsing(const ListDevice* device) { return device->commitPending; }

std::string_view listDevTypedPart(const ListDevice* device) {
    if (!device->commitPending || !device->searching || device->selected == -1) return {};
    return std::string_view(device->item(device->selected)).substr(0, device->searchLength + 1);
}

void listDevRedraw(ListDevice* device) {
    if (device) redraw(*device);
}

bool listDevSetTop(ListDevice* device, int item) {
    if (std::exchange(device->top, item) == item) return false;
    device->topLine = 0;
    redraw(*device);
    return true;
}

void listDevSetTopLine(ListDevice* device, int item, int line) {
    if (device->top == item && device->topLine == line) return;
    device->top = item;
    device->topLine = line;
    redraw(*device);
}

int listDevGetTop(const ListDevice* device) { return device->top; }

int listDevMaxTop(const ListDevice* device) {
    const int count = device->count();
    if (!device->wrapped) return wholeItemsFrom(*device, 0);
    for (int start = count - 1, used = 0; start >= 0; --start, used += device->spacing) {
        used += itemHeight(*device, start);
        if (used > device->rect.height()) return wholeItemsFrom(*device, start);
    }
    return count;
}

int listDevItemLines(const ListDevice* device, int item) {
    if (!device->wrapped || item < 0 || item >= device->count()) return 1;
    const SelectedFont font(device->font);
    return nwinCountTextLines(device->item(item), device->rect.width());
}

bool listDevSelect(ListDevice* device, int item) {
    if (item < 0 || item >= device->count()) return false;
    showSelected(*device, item);
    return true;
}

bool listDevSelectNotify(ListDevice* device, int item) {
    if (item < 0 || item >= device->count()) return false;
    if (showSelected(*device, item)) call(*device, device->select, item);
    return true;
}

bool listDevSelectPrev(ListDevice* device) {
    return listDevSelectNotify(device, device->selected == -1 ? 0 : device->selected - 1);
}

bool listDevSelectNext(ListDevice* device) {
    return listDevSelectNotify(device, device->selected + 1);
}

void listDevClearSelection(ListDevice* device) {
    device->selected = -1;
    redraw(*device);
}

int listDevGetSelected(const ListDevice* device) { return device->selected; }
