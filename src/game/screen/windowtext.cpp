#include "game/screen/windowtext.h"

#include "base/state.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/windows.h"

#include <algorithm>

namespace {

constexpr int white = 0x7FFF, yellow = 0x7FE0;
constexpr size_t lineLimit = 255;

struct TextState {
    int color = white, highlight = yellow;  // 15 bits
    int flags = 0;
    int font = 0;
    bool shrinkToFit = false;
    int minFont = 0;
};
ProgramState<TextState> text_;

// Where the line that begins at `start` ends, and whether it is the last one.
struct LineEnd {
    size_t end;
    bool last;
};

LineEnd findLineEnd(std::string_view text, size_t start, int width, int used) {
    const FontFunctions& font = fontCurrent();
    const int spacing = font.spacing();
    const auto widthAt = [&](size_t i) { return font.charWidth(static_cast<uint8_t>(text[i])); };
    int lineWidth = used;
    size_t i = start;
    for (;; ++i) {
        if (i == text.size()) return {i, true};
        lineWidth += widthAt(i);
        if (text[i] == '\n' || lineWidth > width) break;
        lineWidth += spacing;
    }
    // Back to the last character that fits; there is at least one in each line.
    while (lineWidth > width && i > start) lineWidth -= widthAt(i--);
    if (text[i] == '\n') return {i + 1, false};
    const size_t space = text.substr(start, i - start + 1).rfind(' ');
    return {space == std::string_view::npos ? i + 1 : start + space, false};
}

// Calls line(text of the line) for each; gives the number of breaks.
template <class Line>
int eachLine(std::string_view text, int width, int used, bool usedOnAll, Line line) {
    int breaks = 0;
    for (size_t start = 0;;) {
        const auto [end, last] = findLineEnd(text, start, width, used);
        if (end > start || !last) line(text.substr(start, end - start));
        if (last) return breaks;
        ++breaks;
        start = std::min(text.find_first_not_of(' ', end), text.size());
        if (!usedOnAll) used = 0;
    }
}

// Finds the largest font, from the present one down, in which the text takes one line. The present
// one stays when there is none.
std::vector<std::string> shrinkToOneLine(std::string_view text, int width) {
    const int font = fontGetCurrent();
    for (int smaller = font - 1; smaller >= text_->minFont; --smaller) {
        fontSelect(smaller);
        std::vector<std::string> lines = nwinWrapText(text, width);
        if (lines.size() <= 1) return lines;
    }
    fontSelect(font);
    return nwinWrapText(text, width);
}

}  // namespace

// ---- What all texts share ----

int nwinSetFont(int font) {
    text_->font = font;
    fontSelect(font);
    return 1;
}
int nwinGetFont() { return text_->font; }

int nwinSetTextColor(float red, float green, float blue) {
    text_->color = nwinColor15(red, green, blue);
    return 1;
}
int nwinSetHighlightColor(float red, float green, float blue) {
    text_->highlight = nwinColor15(red, green, blue);
    return 1;
}
int nwinResetTextColor() {
    text_->color = white;
    text_->flags = textShadow | textNoBackground;
    return 1;
}
int nwinSetTextFlags(int flags) {
    text_->flags = flags;
    return 1;
}
int nwinGetTextFlags() { return text_->flags; }

int nwinGetTextColorIndex() {
    const int index = colorRgb15ToIndex(text_->color);
    return index == 0 ? 2 : index;
}
int nwinGetHighlightColorIndex() { return colorRgb15ToIndex(text_->highlight); }

void nwinSetShrinkToFit(int on) { text_->shrinkToFit = on != 0; }
void nwinSetMinFont(int font) { text_->minFont = font; }
int nwinShrinkToFit() { return text_->shrinkToFit; }
int nwinMinFont() { return text_->minFont; }

// ---- In the current window ----

int nwinGotoXY(int x, int y) {
    NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    window->textX = window->pixelsX(x);
    window->textY = window->pixelsY(y);
    return 1;
}

int nwinPrintAtCursor(std::string_view text) {
    const NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    winsysWindowPrint(window->windowId, text, 0, window->textX, window->textY,
                      text_->flags + nwinGetTextColorIndex());
    return 1;
}

int nwinPrintRect(std::string_view text, int width, int justify) {
    const NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    return nwinPrint(text, window->textX, window->textY, window->pixelsX(width), window->height,
                     justify);
}

int nwinPrint(std::string_view text, int x, int y, int width, int height, int justify) {
    return nwinPrintColored(text, x, y, width, height, justify,
                            nwinGetTextColorIndex() | textNoBackground);
}

int nwinPrintColored(std::string_view text, int x, int y, int width, int height, int justify,
                     int flags) {
    const NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    nwinPrintBoxIn(window->windowId, text, width, height, x, y, flags, justify);
    return 1;
}

int nwinDrawString(std::string_view text, int width, int x, int y, int flags) {
    const NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    winsysWindowPrint(window->windowId, text, width, window->pixelsX(x), window->pixelsY(y), flags);
    return 1;
}

int nwinDrawStringFont(std::string_view text, int width, int x, int y, int flags, int font) {
    const SelectedFont selected(font);
    return nwinDrawString(text, width, x, y, flags);
}

// ---- Boxes ----

int nwinPrintBox(int window, std::string_view text, int width, int height, int x, int y, int flags,
                 int justify, int lineSpacing, int firstLine) {
    if (!text.data()) return 1;
    const SelectedFont selected(fontGetCurrent());  // a smaller one may take its place
    const int bottom = y + height;
    int lineHeight = fontCurrent().lineHeight();
    std::vector<std::string> lines = nwinWrapText(text, width);
    if (text_->shrinkToFit && lines.size() > 1) {
        lines = shrinkToOneLine(text, width);
        const int smaller = fontCurrent().lineHeight();
        y += (lineHeight - smaller) / 2;
        lineHeight = smaller;
    }
    for (size_t i = static_cast<size_t>(std::max(firstLine, 0)); i < lines.size(); ++i)
        nwinDrawTextLine(window, lines[i], width, bottom, x,
                         y + static_cast<int>(i) * (lineHeight + lineSpacing), flags, justify);
    return static_cast<int>(lines.size());
}

int nwinPrintBoxEx(int window, std::string_view text, int width, int height, int x, int y,
                   int flags, int justify, int lineSpacing) {
    return nwinPrintBox(window, text, width, height, x, y, flags, justify, lineSpacing, 0);
}

int nwinPrintBoxIn(int window, std::string_view text, int width, int height, int x, int y,
                   int flags, int justify) {
    return nwinPrintBox(window, text, width, height, x, y, flags, justify, 0, 0);
}

void nwinDrawTextLine(int window, std::string_view line, int width, int bottom, int x, int y,
                      int flags, int justify) {
    const FontFunctions& font = fontCurrent();
    line = line.substr(0, lineLimit);
    if (line.ends_with('\n')) line.remove_suffix(1);
    int textWidth = font.stringWidth(line), height = font.lineHeight();
    uint8_t* buffer = winsysWindowGetBuffer(window);
    if (!buffer || y + height > bottom || textWidth < 1 || height < 1) return;
    if (flags & textShadow) ++textWidth, ++height;
    std::vector<uint8_t> drawn(static_cast<size_t>(textWidth) * static_cast<size_t>(height));
    font.print({drawn.data(), textWidth, height, textWidth, 0, 0}, line, textWidth,
               winsysColorIndex(flags));

    // The part of a line that is wider than its box depends on the justification.
    int from = 0;
    const int surplus = textWidth - width;
    if (justify == justifyRight || justify == justifyCenter) {
        const int shift = justify == justifyRight ? surplus : surplus / 2;
        if (surplus > 0)
            from = shift;
        else
            x -= shift;
    }
    imageCopyCut({drawn.data() + from, std::min(width, textWidth), height, textWidth},
                 {buffer, winsysWindowGetWidth(window), winsysWindowGetHeight(window)}, x, y,
                 flags & textNoBackground ? drawCopyTransparent : drawCopy);
    const WinsysWindow& target = *winsysWindowFind(window);
    fontReport({buffer, target.width, target.height, target.width, x - from, y}, line,
               fontGetCurrent());
}

std::vector<std::string> nwinWrapText(std::string_view text, int width, int used) {
    std::vector<std::string> lines;
    eachLine(text, width, used, false, [&](std::string_view line) { lines.emplace_back(line); });
    return lines;
}

int nwinCountTextLines(std::string_view text, int width, int used) {
    return eachLine(text, width, used, true, [](std::string_view) {}) + 1;
}
