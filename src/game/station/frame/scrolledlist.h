// A list of wrapped texts, and the scroll bar that moves it, unless that has no track.
#pragma once

#include "game/screen/listdevice.h"
#include "game/station/frame/screen.h"

class ScrolledList {
public:
    ScrolledList(const StationScreen& screen, stationLayout::Box box,
                 const stationLayout::ScrollBar& bar, int font, int spacing);
    ScrolledList(const ScrolledList&) = delete;

    // Shows them from the top, with none selected. The colors are palette indices.
    void setItems(std::vector<std::string> items, int color, int selectedColor);
    // The same, but it stays where it was scrolled to, and its selected text stays so.
    void updateItems(std::vector<std::string> items, int color, int selectedColor);
    const std::string& item(int index) const { return items_[size_t(index)]; }

    std::span<const std::string> items() const { return items_; }
    int find(std::string_view text) const;  // in any letter case; -1: no such item

    ListDevice* list() const { return list_.get(); }  // for its callbacks, mouse and keys
    ScrollDevice* bar() const { return bar_.get(); }

private:
    void show(std::vector<std::string> items, int color, int selectedColor, int top);

    int font_, spacing_;
    std::vector<std::string> items_;
    ListDevicePtr list_;
    ScrollDevicePtr bar_;
};
