#include "game/frontend/menu/slotlist.h"

#include "base/log.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/frontend/menu/skin.h"
#include "game/screen/windowimages.h"

namespace {

constexpr int barWidth = 14, arrowHeight = 16, thumbHeight = 9;
constexpr int restingRow = 116, pressedRow = 134, thumbRow = 152, downColumn = 16;  // of the sheet

ScrollDevicePtr makeBar(const FeListPlace::Bar& place) {
    const ImageRec& sheet = feGetButtonPicture();
    const auto arrow = [&](int x, int y) {
        return imageRecPixel(sheet, x, y, barWidth, arrowHeight);
    };
    ScrollDevicePtr bar = scrollDevNew();
    scrollDevSetFlags(bar.get(), scrollVertical | scrollTransparent);
    scrollDevSetRect(bar.get(), place.x, place.y, barWidth, place.height);
    scrollDevSetUpArrow(bar.get(), arrow(0, restingRow), arrow(0, pressedRow), place.arrowsX,
                        place.upY, barWidth, arrowHeight, sheet.width);
    scrollDevSetDownArrow(bar.get(), arrow(downColumn, restingRow), arrow(downColumn, pressedRow),
                          place.arrowsX, place.downY, barWidth, arrowHeight, sheet.width);
    scrollDevSetThumb(bar.get(), imageRecPixel(sheet, 0, thumbRow, barWidth, thumbHeight), barWidth,
                      thumbHeight, sheet.width);
    return bar;
}

Image showFrame() {
    feShowTitle();
    Image frame = imageLoadRemapped("MainS.gfx");
    if (frame)
        nwinBlitTransparent(frame.pixels.data(), frame.width, frame.height, 0, FeSlotList::frameTop,
                            frame.width, frame.height);
    return frame;
}

}  // namespace

FeList::FeList(const FeListPlace& place, const Image& backdrop, int backdropTop)
    : list_(listDevNew()) {
    const auto erase = [&backdrop, backdropTop](int x, int y, int width, int height) {
        feRestoreFrom(backdrop, backdropTop, x, y, width, height);
    };
    listDevSetRect(list_.get(), place.x, place.y, place.width, place.height);
    listDevSetCallbacks(list_.get(), {}, erase, {});
    if (!place.bar) return;
    bar_ = makeBar(*place.bar);
    scrollDevSetCallbacks(bar_.get(), [this](int top) { listDevSetTop(list_.get(), top); }, erase,
                          {});
    listDevSetScrollCb(list_.get(), [this](int top) { scrollDevShowPos(bar_.get(), top); });
}

void FeList::setItems(std::vector<std::string> items) {
    items_ = std::move(items);
    listDevSetItems(list_.get(), items_, feListFont, 1, feNormalColor(), feSelectedColor());
    listDevSetTop(list_.get(), 0);
    if (!bar_) return;
    const int visible = listDevMaxTop(list_.get());
    scrollDevSetRange(bar_.get(), std::max(int(items_.size()) - visible, 0), visible);
    scrollDevSetPos(bar_.get(), 0);
    redraw();
}

void FeList::rename(int item, std::string text) {
    items_.at(size_t(item)) = std::move(text);
    select(item);
}

void FeList::mouse() {
    if (bar_) scrollDevMouse(bar_.get());
    listDevMouse(list_.get());
}

void FeList::key(int code, int accepted) {
    if (bar_) scrollDevKey(bar_.get(), code, devicePageKeys | deviceHomeEnd);
    listDevKey(list_.get(), code, accepted);
}

void FeList::redraw() {
    listDevRedraw(list_.get());
    if (!bar_) return;
    scrollDevDraw(bar_.get());
    scrollDevDrawArrows(bar_.get(), false, false);
}

FeSlotList::FeSlotList(std::vector<std::string> items)
    : frame(showFrame()), list(place, frame, frameTop) {
    list.setItems(std::move(items));
}

std::vector<FeListLine> feReadList(std::string_view fileName, char separator, size_t longestLine,
                                   ListMaker maker) {
    std::vector<FeListLine> lines;
    const GamePath path = mainResolvePath(fileName);
    const DbFilePtr file = fileOpen(path, "r");
    int number = 0;
    for (std::string line; dbfReadLine(line, dbfAnyLength, file);) {
        ++number;
        line.resize(std::min({line.find_first_of("\r\n"), line.size(), longestLine}));
        if (const size_t at = line.find(separator); at != line.npos)
            lines.push_back({line.substr(0, at), line.substr(at + 1)});
        else if (maker == ListMaker::person && !textTrim(line).empty())
            logDataFault(path.text(), number, {}, textFormat("this line has no \"%c\"", separator));
    }
    return lines;
}
