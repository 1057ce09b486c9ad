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
    items_ = std::move(items);
    listDevSetItems(list_, items_, font_, spacing_, color, selectedColor);
    listDevSetTop(list_, 0);
    // An item that is higher than the list still takes a position.
    const int page = std::max(listDevMaxTop(list_), 1);
    scrollDevSetRange(bar_, std::max(int(items_.size()) - page, 0), page);
    scrollDevShowPos(bar_, 0);
}
