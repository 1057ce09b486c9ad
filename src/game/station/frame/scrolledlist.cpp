#include "game/station/frame/scrolledlist.h"

#include "base/text.h"

ScrolledList::ScrolledList(const StationScreen& screen, stationLayout::Box box,
                           const stationLayout::ScrollBar& bar, int font, int spacing)
    : font_(font), spacing_(spacing), list_(listDevNew()) {
    listDevSetRect(list_, box.x, box.y, box.width, box.height);
    listDevSetFlags(list_, listWrapped);
    if (bar.track.height == 0) return;
    bar_ = screen.makeScrollBar(bar);
    listDevSetScrollCb(list_, [this](int top) { scrollDevShowPos(bar_, top); });
    scrollDevSetCallbacks(bar_, [this](int top) { listDevSetTop(list_, top); }, {}, {});
}

void ScrolledList::setItems(std::vector<std::string> items, int color, int selectedColor) {
    show(std::move(items), color, selectedColor, 0);
}

void ScrolledList::updateItems(std::vector<std::string> items, int color, int selectedColor) {
    if (items == items_) return;
    const int selected = listDevGetSelected(list_);
    const std::string chosen = selected < 0 ? "" : item(selected);
    show(std::move(items), color, selectedColor, listDevGetTop(list_));
    if (selected >= 0) listDevSelect(list_, find(chosen));
}

void ScrolledList::show(std::vector<std::string> items, int color, int selectedColor, int top) {
    items_ = std::move(items);
    listDevSetItems(list_, items_, font_, spacing_, color, selectedColor);
    listDevFlushClick(list_);  // what was typed for the old items
    // An item that is higher than the list still takes a position.
    const int page = std::max(listDevMaxTop(list_), 1);
    const int last = std::max(int(items_.size()) - page, 0);
    top = std::clamp(top, 0, last);
    listDevSetTop(list_, top);
    if (!bar_) return;
    scrollDevSetRange(bar_, last, page);
    scrollDevShowPos(bar_, top);
}

int ScrolledList::find(std::string_view text) const {
    const auto found = std::ranges::find_if(
        items_, [text](const std::string& item) { return textEqualNoCase(item, text); });
    return found == items_.end() ? -1 : int(found - items_.begin());
}
