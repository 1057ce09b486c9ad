// The lists of the menu's screens, and the text files that fill them.
#pragma once

#include "game/picture/images.h"
#include "game/screen/listdevice.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

struct FeListPlace {
    struct Bar {
        int x, y, height;  // of the track
        int arrowsX, upY, downY;
    };
    int x, y, width, height;
    std::optional<Bar> bar = {};
};

class FeList {
public:
    // It erases with a picture that begins at this height of the window, and outlives it.
    FeList(const FeListPlace& place, const Image& backdrop, int backdropTop);
    FeList(const FeList&) = delete;
    FeList& operator=(const FeList&) = delete;

    void setItems(std::vector<std::string> items);  // shown from the top, and none is selected
    void rename(int item, std::string text);
    const std::vector<std::string>& items() const { return items_; }

    void onSelect(ListCallback select) { listDevSetCallbacks(list_.get(), select, {}, {}); }
    void onDoubleClick(ListCallback open) { listDevSetCursorCb(list_.get(), open); }
    void select(int item) { listDevSelectNotify(list_.get(), item); }
    int selected() const { return listDevGetSelected(list_.get()); }
    int top() const { return std::max(listDevGetTop(list_.get()), 0); }

    void mouse();
    void key(int code, int accepted = deviceArrowKeys);
    void redraw();

private:
    std::vector<std::string> items_;
    ListDevicePtr list_;
    ScrollDevicePtr bar_;
};

// The list of savegames or missions, in its frame over the title picture.
struct FeSlotList {
    static constexpr FeListPlace place{68, 106, 248, 238, {{325, 122, 185, 325, 105, 308}}};
    static constexpr int frameTop = 53;

    explicit FeSlotList(std::vector<std::string> items);

    Image frame;
    FeList list;
};

struct FeListLine {
    std::string key, value;
};
// Each line of the file is split at its first separator. One without it is skipped, and told
// unless the game has written the list itself.
enum class ListMaker { person, game };
std::vector<FeListLine> feReadList(std::string_view fileName, char separator, size_t longestLine,
                                   ListMaker maker = ListMaker::person);
inline std::vector<FeListLine> feReadColonList(std::string_view fileName,
                                               ListMaker maker = ListMaker::person) {
    return feReadList(fileName, ':', 127, maker);
}
