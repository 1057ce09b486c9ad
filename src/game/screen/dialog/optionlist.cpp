#include "game/screen/dialog/optionlist.h"

#include "game/frontend/pointer.h"
#include "game/picture/images.h"
#include "game/screen/dialog/media.h"
#include "game/screen/namedwindows.h"
#include "game/text/stringsfile.h"
#include "Wbx/font.h"
#include "Wbx/mouse.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int eventChoose = 256, eventScrollUp = 512, eventScrollDown = 1024;
constexpr int mostLines = 2, ellipsisEntry = 416;
constexpr int arrowSize = 11;

Image drawnArrow(bool up, int color) {
    Image arrow;
    arrow.width = arrow.height = arrowSize;
    arrow.pixels.resize(arrowSize * arrowSize);
    for (int half = 0; half <= arrowSize / 2; ++half) {
        const int row = up ? 2 + half : arrowSize - 3 - half;
        std::fill_n(arrow.pixels.begin() + row * arrowSize + arrowSize / 2 - half, 2 * half + 1,
                    static_cast<uint8_t>(color));
    }
    return arrow;
}

class OptionList {
public:
    OptionList(std::span<const DialogOption> options, int& first)
        : options_(options), first_(first), rows_(options.size()) {}
    ~OptionList() {
        winsysWindowDelete(window_);
        closePopUp();
    }

    int run() {
        if (!open()) return -1;
        while (true) {
            const int event = dialogPoll();
            if (dialogQuitRequested()) return -1;
            if (event == eventScrollUp) scrollTo(std::max(0, first_ - 1));
            if (event == eventScrollDown && first_ + visible_ < count()) scrollTo(first_ + 1);
            highlight(optionUnderPointer());
            if (event == eventChoose && highlighted_ != -1) return highlighted_;
        }
    }

private:
    struct Row {
        int top = 0, height = 0;
    };
    struct Arrow {
        Image up, down, hover;
    };

    int count() const { return static_cast<int>(options_.size()); }
    const DialogOption& option(int index) const { return options_[static_cast<size_t>(index)]; }
    Row& row(int index) { return rows_[static_cast<size_t>(index)]; }
    int textWidth() const { return width_ - 2 * look_.borderX; }

    int heightOfAll() const {
        int height = 2 * look_.borderY + (count() - 1) * look_.spacing;
        for (const DialogOption& each : options_) {
            const DialogFont font(each.font);
            const int lines = nwinCountTextLines(each.text.value_or(""), textWidth());
            height += std::min(lines, mostLines) * fontCurrent().lineHeight();
        }
        return height;
    }

    bool open() {
        const DialogWindowLook& wish = look_.option;
        const int screenHeight = nwinScreenHeight();
        width_ = wish.widthOrUsual();
        const int needed = heightOfAll();
        height_ = std::min(wish.height != 0 ? wish.height : needed, screenHeight);
        const int x = wish.x != 0 ? wish.x : (nwinScreenWidth() - width_) / 2;
        const int y =
            wish.y != 0 ? wish.y : std::min(screenHeight * 320 / 480, screenHeight - height_);
        window_ = dialogCreateFramedWindow(x, y, width_, height_, wish.colorIndex(), wish.frame);
        if (window_ == -1) return false;

        winsysButtonAdd(window_, 0, 0, width_, height_, -1, -1, -1, eventChoose, nullptr, nullptr,
                        nullptr, {});
        if (needed > height_ || first_ > 0) {
            addArrow(arrows_[0], look_.scrollUp, eventScrollUp);
            addArrow(arrows_[1], look_.scrollDown, eventScrollDown);
        }
        scrollTo(first_);
        mouseRefresh();
        mouseShow();
        mouseBeginScreen();
        return visible_ > 0;
    }

    // The script's pictures at its place; without them, or when they don't fit, drawn ones in the
    // right border.
    void addArrow(Arrow& arrow, const DialogArrow& wish, int event) {
        const auto load = [&](size_t number) {
            const std::string& name = wish.pictures[number];
            return name.empty() ? Image{} : imageLoadRemapped(name);
        };
        const auto add = [&](int x, int y) {
            const auto pixels = [&](const Image& image) {
                const bool fits = image.width == arrow.up.width && image.height == arrow.up.height;
                return fits ? image.pixels.data() : arrow.up.pixels.data();
            };
            return winsysButtonAdd(window_, x, y, arrow.up.width, arrow.up.height, -1, -1, -1,
                                   event, pixels(arrow.up), pixels(arrow.down), pixels(arrow.hover),
                                   ButtonFlag::transparent) != -1;
        };
        arrow = {load(0), load(1), load(2)};
        if (arrow.up && add(wish.x, wish.y)) return;

        const bool up = event == eventScrollUp;
        const Image lit = drawnArrow(up, nwinGetHighlightColorIndex());
        arrow = {drawnArrow(up, nwinGetTextColorIndex()), lit, lit};
        add(width_ - std::max(look_.borderX - 5, arrowSize),
            up ? look_.borderY : height_ - look_.borderY - arrowSize);
    }

    void scrollTo(int first) {
        first_ = first;
        highlighted_ = -1;
        closePopUp();
        visible_ = dialogDraw();
        dialogShowWindow(window_);
    }

    // Returns how many options fit.
    int dialogDraw() {
        dialogPaintFrame(window_, look_.option.frame, look_.option.colorIndex(),
                         !look_.option.color);
        int y = look_.borderY, drawn = 0;
        for (int index = first_; index < count(); ++index) {
            const DialogFont font(option(index).font);
            const size_t lines =
                dialogWrapReply(option(index).text.value_or(""), textWidth()).size();
            row(index) = {y, static_cast<int>(lines) * fontCurrent().lineHeight()};
            if (y + row(index).height <= height_ - look_.borderY) {
                drawOption(index, nwinGetTextColorIndex());
                ++drawn;
            }
            y += row(index).height + look_.spacing;
        }
        return drawn;
    }

    void drawLines(int window, std::span<const std::string> lines, Row place, int color,
                   int justification) const {
        for (int y = place.top; const std::string& line : lines) {
            nwinDrawTextLine(window, line, textWidth(), place.top + place.height, look_.borderX, y,
                             nwinGetTextFlags() | color, justification);
            y += fontCurrent().lineHeight();
        }
    }

    void drawOption(int index, int color) {
        const DialogFont font(option(index).font);
        drawLines(window_, dialogWrapReply(option(index).text.value_or(""), textWidth()),
                  row(index), color, option(index).justification);
    }

    // Smoothed letters mix with what lies below them, so they are drawn on a clean ground.
    void recolor(int index, int color) {
        dialogPaintFrame(window_, look_.option.frame, look_.option.colorIndex(),
                         !look_.option.color);
        for (int each = first_; each < first_ + visible_; ++each)
            drawOption(each, each == index ? color : nwinGetTextColorIndex());
        const Row& place = row(index);
        winsysWindowDrawRect(
            window_, {look_.borderX, place.top, width_ - look_.borderX, place.top + place.height});
    }

    int optionUnderPointer() {
        int x, y;
        mouseGetPosition(x, y);
        Rect window;
        if (winsysWindowAt(x, y) != window_ || winsysWindowGetRect(window_, window) != 0) return -1;
        y -= window.y1;
        for (int index = first_; index < first_ + visible_; ++index)
            if (y >= row(index).top && y <= row(index).top + row(index).height) return index;
        return -1;
    }

    void highlight(int index) {
        if (index == highlighted_) return;
        if (highlighted_ != -1) recolor(highlighted_, nwinGetTextColorIndex());
        closePopUp();
        highlighted_ = index;
        if (index == -1) return;
        const std::string& media = option(index).media;
        if (dialogFindMedia(media, MediaSearch::soundsOnly) == MediaKind::sound)
            dialogShowMedia(media);
        recolor(index, nwinGetHighlightColorIndex());
        openPopUp(option(index));
    }

    // The whole text of an option that the list cuts short.
    void openPopUp(const DialogOption& shown) {
        const DialogFont font(shown.font);
        const std::vector<std::string> lines = nwinWrapText(shown.text.value_or(""), textWidth());
        if (lines.size() <= mostLines) return;
        const int textHeight = static_cast<int>(lines.size()) * fontCurrent().lineHeight();
        const int height = std::min(textHeight + 2 * look_.borderY, nwinScreenHeight());
        Rect list;
        winsysWindowGetRect(window_, list);
        popUp_ = dialogCreateFramedWindow(list.x1, std::max(0, list.y1 - height), width_, height, 0,
                                          look_.reply.frame);
        if (popUp_ == -1) return;
        drawLines(popUp_, lines, {look_.borderY, textHeight}, nwinGetHighlightColorIndex(),
                  shown.justification);
        dialogShowWindow(popUp_);
    }

    void closePopUp() { winsysWindowDelete(std::exchange(popUp_, -1)); }

    const DialogLook look_ = dialogLook();  // scripts may change it while the list is up
    std::span<const DialogOption> options_;
    int& first_;
    std::vector<Row> rows_;
    std::array<Arrow, 2> arrows_;
    int window_ = -1, popUp_ = -1;
    int width_ = 0, height_ = 0, visible_ = 0, highlighted_ = -1;
};

}  // namespace

int dialogRunOptionList(std::span<const DialogOption> options, int& first) {
    return OptionList(options, first).run();
}

std::vector<std::string> dialogWrapReply(std::string_view text, int width) {
    std::vector<std::string> lines = nwinWrapText(text, width);
    if (lines.size() <= mostLines) return lines;
    lines.resize(mostLines);

    const std::string ellipsis = stringsText(ellipsisEntry), suffix = " " + ellipsis;
    const FontFunctions& font = fontCurrent();
    std::string& last = lines.back();
    if (font.stringWidth(last) < font.stringWidth(suffix) || last.size() < suffix.size()) {
        last = ellipsis;
        return lines;
    }
    size_t end = last.size();
    for (int freed = 0; freed < font.stringWidth(suffix) && end > 0;)
        freed += font.charWidth(static_cast<uint8_t>(last[--end])) + font.spacing();
    const size_t space = last.rfind(' ', end);
    last = last.substr(0, space == last.npos ? 0 : space) + suffix;
    return lines;
}
