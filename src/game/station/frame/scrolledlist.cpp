#include "game/station/frame/scrolledlist.h"

ScrolledList::ScrolledList(const StationScreen& screen, stationLayout::Box box,
                           const stationLayout::ScrollBar& bar, int font, int spacing)
    : font_(font), spacing_(spacing), list_(listDevNew()), bar_(screen.makeScrollBar(bar)) {
    listDevSetRect(list_, box.x, box.y, box.width, box.height);
    listDevSetFlags(list_, listWrapped);
    listDevSetScrollCb(list_, [this](int top) { scrollDevShowPos(bar_, top); });
    scrollDevSetCallbacks(bar_, [this](int top) { listDevSetTop(list_, top); }, {}, {});
}

void ScrolledList::setItems(std::vector<std::string> items, int color, int selectedColor) {
    show(std::move(items), color, selectedColor, 0);
}

void ScrolledList::updateItems(std::vector<std::string> items, int color, int selectedColor) {
    if (items != items_) show(std::move(items), color, selectedColor, listDevGetTop(list_));
}

void ScrolledList::show(std::vector<std::string> items, int color, int selectedColor, int top) {
    items_ = std::move(items);
    listDevSetItems(list_, items_, font_, spacing_, color, selectedColor);
    // An item that is higher than the list still takes a position.
    const int page = std::max(listDevMaxTop(list_), 1);
    const int last = std::max(int(items_.size()) - page, 0);
    top = std::clamp(top, 0, last);
    listDevSetTop(list_, top);
    scrollDevSetRange(bar_, last, page);
    scrollDevShowPos(bar_, top);
}
