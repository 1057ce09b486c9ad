#include "Wbx/dialogs.h"

#include "base/state.h"
#include "base/text.h"
#include "platform/process.h"
#include "platform/window.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"
#include "Wbx/dialogkeys.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <memory>
#include <utility>

namespace {

// Values of the list's buttons, above all keys.
enum ListEvent {
    rowEntered = 512,   // and the row
    rowPressed = 1024,  // and the row; the second button of an information box
    scrollPressed = 2048,
};

constexpr int gap = 8;  // between a dialog's edge and what it shows
constexpr size_t titleLimit = 255;

struct Dialogs {
    std::string title;
    std::unique_ptr<NamedLock> titleLock;
    bool secondInstance = false;
};
ProgramState<Dialogs> dialogs;

int lineHeight() { return fontCurrent().lineHeight(); }
int textWidth(std::string_view text) { return fontCurrent().stringWidth(text); }
int screenWidth() { return winsysWindowGetWidth(0); }
int boxColor(int color) { return color == -1 ? colorMessage | textNoBackground : color; }

// A dialog's window, for as long as the dialog runs.
class DialogWindow {
public:
    DialogWindow(int x, int y, int width, int height)
        : id_(winsysWindowCreate(x, y, std::min(width, screenWidth()), height, colorFill,
                                 {WindowFlag::topLayer, WindowFlag::modal})),
          window_(id_ == -1 ? nullptr : winsysWindowFind(id_)) {}
    ~DialogWindow() {
        if (window_) winsysWindowDelete(id_);
    }
    DialogWindow(const DialogWindow&) = delete;
    DialogWindow& operator=(const DialogWindow&) = delete;

    explicit operator bool() const { return bool(window_); }
    int id() const { return id_; }
    int width() const { return window_->width; }
    int height() const { return window_->height; }

    // Cut at the dialog's edge.
    void print(std::string_view text, int x, int y, int color) const {
        winsysWindowPrint(id_, text, std::min(textWidth(text), width() - gap - x), x, y, color);
    }
    void panel(int x, int y, int width, int height) const {
        winsysWindowFillRect(id_, x, y, width, height, colorFace);
        winsysWindowDrawBevel(id_, x - 1, y - 1, x + width, y + height, colorDark, colorLight);
    }
    // Moved so that it fits, since the player needs it to go on.
    void button(std::string_view text, int x, int y, int releaseValue, int pressValue = -1) const {
        x = std::max(std::min(x, width() - textWidth(text) - 16 - gap / 2), 0);
        winsysButtonAddText(id_, x, y, -1, -1, pressValue, releaseValue, text, {});
    }
    void area(int x, int y, int width, int height, int enter, int press,
              ButtonFlags flags = {}) const {
        winsysButtonAdd(id_, x, y, width, height, enter, -1, press, -1, nullptr, nullptr, nullptr,
                        flags);
    }
    void draw() const { winsysWindowDraw(id_); }
    // Another window may have its id by now.
    int event() const { return window_ ? winsysDialogEvent(id_) : keyEscape; }

private:
    int id_;
    Ref<WinsysWindow> window_;
};

// One line of text with a cursor behind it. What is too long for the field is seen from its end.
struct EditLine {
    int window, x, y, width, textColor, fillColor;

    void draw(std::string text, bool cursor) const {
        if (cursor) text += '_';
        while (text.size() > 1 && textWidth(text) > width) text.erase(0, 1);
        winsysWindowFillRect(window, x, y, width, lineHeight(), fillColor);
        winsysWindowPrint(window, text, width, x, y, textColor | textNoBackground);
        winsysWindowDrawRect(window, rectOf(x, y, width, lineHeight()));
    }

    // Calls edit(text, code) for every other key; it tells whether it took the key. 0 for Enter,
    // -1 for Esc.
    template <class Edit>
    int run(std::string& text, Edit edit) const {
        bool first = true;
        draw(text, true);
        kbTypeText(true);
        for (;;) {
            const int code = winsysDialogEvent(window);
            if (code == keyEnter || code == keyEscape) {
                kbTypeText(false);
                draw(text, false);
                return code == keyEnter ? 0 : -1;
            }
            if (code == keyBackspace) {
                // Typed first, it makes room for an answer of the player's own.
                if (first)
                    text.clear();
                else if (!text.empty())
                    text.pop_back();
            } else if (code < 0 || !edit(text, code)) {
                continue;
            }
            first = false;
            draw(text, true);
        }
    }
};

bool sameLetter(std::string_view item, int code) {
    return !item.empty() && textLower(item[0]) == textLower(static_cast<char>(code));
}

// The list dialog while it is open.
class ListBox {
public:
    ListBox(std::string_view title, std::span<const std::string> items, int x, int y, int color)
        : items_(items), color_(color) {
        const int width = std::max(winsysTextListWidth(items) + 16, textWidth(title));
        // A low screen takes fewer rows.
        for (rows_ = 10; rows_ >= 6; --rows_) {
            window_ =
                std::make_unique<DialogWindow>(x, y, width + 20, lineHeight() * (rows_ + 3) + 22);
            if (!*window_) continue;
            build(title);
            return;
        }
    }

    explicit operator bool() const { return bool(*window_); }

    int run(const ListChoice& callback, int start) {
        if (start < 0 || start >= count()) start = 0;
        top_ = std::min(start, lastTop());
        row_ = start - top_;
        draw();
        for (;;) {
            const int code = window_->event();
            if (code == keyEscape) return -1;
            if (code == keyEnter || (code >= rowPressed && code < rowPressed + rows_)) {
                const int index = top_ + row_;
                if (index >= count()) continue;
                if (!callback) return index;
                callback(items_, index);
            } else {
                handle(code == scrollPressed ? scrollKey() : code);
            }
        }
    }

private:
    int count() const { return static_cast<int>(items_.size()); }
    int lastTop() const { return std::max(count() - rows_, 0); }
    int listTop() const { return lineHeight() + 16; }
    int listBottom() const { return listTop() + rows_ * lineHeight() - 1; }

    void build(std::string_view title) {
        const DialogWindow& w = *window_;
        const int height = lineHeight(), id = w.id(), top = listTop(), bottom = listBottom();
        const int right = w.width() - 1, arrow = textWidth("\x18") + 16;
        winsysWindowDrawRectangle(id, 0, 0, right, w.height() - 1, winsysBlackIndex());
        winsysWindowDrawBevel(id, 1, 1, right - 1, w.height() - 2, colorLight, colorDark);
        w.panel(5, 5, w.width() - 11, height + 3);
        w.print(title, std::max((w.width() - textWidth(title)) / 2, gap), 8,
                colorTitle | textShadow | textNoBackground);

        const int arrowX = right - 4 - arrow;
        listWidth_ = arrowX - 2 - gap;
        barX_ = arrowX + (arrow - barWidth) / 2;
        w.panel(gap - 2, top, listWidth_ + 2, bottom - top + 1);
        w.button("\x18", arrowX, top, -1, keyUp);
        w.button("\x19", arrowX, bottom - height - 5, -1, keyDown);
        w.area(barX_, top + height + 6, barWidth, std::max(bottom - top - 2 * height - 11, 1), -1,
               scrollPressed);
        for (int i = 0; i < rows_; ++i)
            w.area(gap - 2, top + i * height, listWidth_ + 2, height, rowEntered + i,
                   rowPressed + i);
        w.button("Done", (w.width() - textWidth("Done") - 16) / 2, bottom + 4, keyEscape);
        w.area(5, 5, w.width() - 11, height + 3, -1, -1, ButtonFlag::dragHandle);
    }

    int thumbY() const {
        const int height = lineHeight(), top = listTop();
        const int room = std::max(listBottom() - 2 * height - top - 31, 0);
        return (lastTop() > 0 ? top_ * room / lastTop() : 0) + height + top + 7;
    }

    void draw() const {
        const int height = lineHeight(), id = window_->id(), top = listTop();
        winsysWindowFillRect(id, gap - 2, top, listWidth_ + 2, rows_ * height, colorFace);
        for (int i = 0; i < rows_ && top_ + i < count(); ++i)
            winsysWindowPrint(id, items_[static_cast<size_t>(top_ + i)], listWidth_, gap,
                              top + i * height, color_ | textNoBackground);
        if (row_ < rows_ && top_ + row_ < count())
            winsysWindowBrighten(id, gap - 2, top + row_ * height, listWidth_ + 2, height);
        const int barTop = top + height + 6, barBottom = listBottom() - height - 6;
        winsysWindowFillRect(id, barX_, barTop, barWidth, barBottom - barTop + 1, colorFace);
        if (lastTop() > 0) winsysWindowBrighten(id, barX_, thumbY(), thumbSize, thumbSize);
        window_->draw();
    }

    // A press in the scroll bar turns a page towards the mouse.
    int scrollKey() const {
        Rect rect;
        int x, y;
        inputGetEventMouse(x, y);
        winsysWindowGetRect(window_->id(), rect);
        const int row = y - rect.y1;
        return row < thumbY() ? keyPageUp : row >= thumbY() + thumbSize ? keyPageDown : -1;
    }

    void handle(int code) {
        const int oldTop = top_, oldRow = row_;
        if (code >= rowEntered && code < rowEntered + rows_) {
            if (top_ + code - rowEntered < count()) row_ = code - rowEntered;
        } else if (code == keyHome) {
            top_ = 0;
        } else if (code == keyEnd) {
            top_ = lastTop();
        } else if (code == keyPageUp) {
            top_ = std::max(top_ - rows_, 0);
        } else if (code == keyPageDown) {
            top_ = std::min(top_ + rows_, lastTop());
        } else if (code == keyUp) {
            if (row_ > 0)
                --row_;
            else if (top_ > 0)
                --top_;
        } else if (code == keyDown) {
            if (top_ + row_ + 1 >= count()) return;
            if (row_ + 1 < rows_)
                ++row_;
            else
                ++top_;
        } else if (code > 0 && code < 128 && std::isalpha(code) && count() > rows_) {
            const auto found = std::ranges::find_if(
                items_, [code](const std::string& item) { return sameLetter(item, code); });
            if (found == items_.end()) return;
            const int index = static_cast<int>(found - items_.begin());
            top_ = std::min(index, lastTop());
            row_ = index - top_;
        }
        if (top_ != oldTop || row_ != oldRow) draw();
    }

    static constexpr int barWidth = 15, thumbSize = 14;

    std::span<const std::string> items_;
    int color_;
    std::unique_ptr<DialogWindow> window_;
    int rows_ = 10;
    int top_ = 0, row_ = 0;  // the first item to be seen, and the highlighted row below it
    int listWidth_ = 0, barX_ = 0;
};

}  // namespace

// ---- The program's name ----

void winsysSetTitle(std::string_view title) {
    if (title.empty()) return;
    if (!dialogs->titleLock) {
        dialogs->titleLock = Process::get().lockName(title);
        dialogs->secondInstance = !dialogs->titleLock;
        if (dialogs->secondInstance) return;
    }
    dialogs->title = title.substr(0, titleLimit);
    if (Window::get().isOpen()) Window::get().setTitle(dialogs->title);
}

const std::string& winsysGetTitle() { return dialogs->title; }
void winsysReleaseTitle() { dialogs->titleLock.reset(); }
int winsysIsSecondInstance() { return dialogs->secondInstance; }

int winsysFatalMessage(std::string_view text) {
    if (Process::get().errorBox(text, dialogs->title) || !winsysIsRunning()) return 1;
    // Between two screens the display is black, and has no pointer.
    ColorPalette shown;
    std::ranges::copy(colorGetPalette(), shown.begin());
    const bool wasHidden = mouseIsHidden();
    colorSetPalette(colorGetTablePalette());
    mouseShowCursor();
    winsysMessageBox(text, (screenWidth() - textWidth(text)) / 2 - 16, 200, -1);
    if (wasHidden) mouseHideCursor();
    colorSetPalette(shown);
    return 1;
}

// ---- Messages and questions ----

int winsysMessageBox(std::string_view text, int x, int y, int color) {
    if (!winsysIsRunning()) return -1;
    const int width = textWidth(text) >= 64 ? textWidth(text) + 16 : 80, height = lineHeight();
    const DialogWindow window(x, y, width + 16, 3 * height + 16);
    if (!window) return -1;
    winsysWindowDrawBorder(window.id());
    window.print(text, 16, 8, boxColor(color));
    window.button("Done", window.width() / 2 - 32, 2 * height + 2, keyEscape);
    window.draw();
    while (window.event() != keyEscape) {
    }
    return 0;
}

int winsysYesNoBox(std::string_view question, int x, int y, int color) {
    if (!winsysIsRunning()) return -1;
    const int width = textWidth(question) >= 128 ? textWidth(question) + 16 : 144;
    const int height = lineHeight();
    const DialogWindow window(x, y, width + 16, 3 * height + 16);
    if (!window) return -1;
    winsysWindowDrawBorder(window.id());
    window.print(question, 16, 8, boxColor(color));
    window.button("Yes", window.width() / 2 - 64, 2 * height + 2, 'y');
    window.button("No", window.width() / 2 + 16, 2 * height + 2, 'n');
    window.draw();
    for (;;) {
        switch (window.event()) {
            case keyEnter:
            case keySpace:
            case 'Y':
            case 'y':
                return 1;
            case keyEscape:
            case 'N':
            case 'n':
                return 0;
            default:
                break;
        }
    }
}

int winsysInfoBox(std::string_view title, std::span<const std::string> lines, int x, int y,
                  int color, std::string_view secondButton) {
    if (!winsysIsRunning()) return -1;
    const int height = lineHeight(), count = static_cast<int>(lines.size());
    int width = std::max(winsysTextListWidth(lines), textWidth(title)) + 16;
    width = x + width + 16 > screenWidth() ? screenWidth() - x : width + 16;
    // Both buttons need their place beside the middle.
    const int half = std::max(textWidth("Done") + 32, textWidth(secondButton) + 32) + gap;
    const DialogWindow window(x, y, std::max(width, 2 * half), height * (count + 3) + 28);
    if (!window) return -1;
    width = window.width();
    const int id = window.id(), buttonY = window.height() - height - 14;
    winsysWindowDrawBorder(id);
    window.print(title, 8, 8, colorTitle | textShadow);
    window.panel(12, height + 13, width - 24, count * height + 7);
    for (int i = 0; i < count; ++i)
        window.print(lines[static_cast<size_t>(i)], 16, height + 16 + i * height,
                     color | textNoBackground);
    if (secondButton.empty()) {
        window.button("Done", width / 2 - 32, buttonY, keyEscape);
    } else {
        window.button(secondButton, width / 2 - textWidth(secondButton) - 32, buttonY, rowPressed);
        window.button("Done", width / 2 + 16, buttonY, keyEscape);
    }
    window.draw();
    for (;;) {
        const int code = window.event();
        if (code == keyEscape) return 0;
        if (code == rowPressed && !secondButton.empty()) return 1;
    }
}

// ---- Text and numbers ----

int winsysStringDialog(std::string& text, int maxLength, std::string_view prompt, int x, int y) {
    if (!winsysIsRunning()) return -1;
    const int height = lineHeight();
    const int64_t field = (int64_t{maxLength} + 1) * fontCurrent().maxCharWidth();
    int width =
        std::max(textWidth(prompt) + 12, static_cast<int>(std::min<int64_t>(field, screenWidth())));
    width = width >= 144 ? width + 16 : 160;
    const DialogWindow window(x, y, width, 5 * height + 16);
    if (!window) return -1;
    width = window.width();
    winsysWindowDrawBorder(window.id());
    window.panel(14, height + 14, width - 28, height + 2);
    window.print(prompt, 8, 8, colorMessage);
    window.button("Done", width / 2 - 72, 4 * height + 2, keyEnter);
    window.button("Cancel", width / 2 + 8, 4 * height + 2, keyEscape);
    window.draw();
    return winsysEditField(window.id(), text, maxLength, 16, height + 16, colorMessage, colorFace);
}

int winsysEditField(int window, std::string& text, int maxLength, int x, int y, int textColor,
                    int fillColor) {
    const int width = winsysWindowGetWidth(window);
    if (width == -1) return -1;
    const size_t limit = static_cast<size_t>(std::max(maxLength, 0));
    if (text.size() > limit) text.resize(limit);
    const EditLine line{window, x, y, width - x - std::min(x, 16), textColor, fillColor};
    return line.run(text, [limit](std::string& edited, int code) {
        if (code < keySpace || code > 255 || edited.size() >= limit) return false;
        edited += static_cast<char>(code);
        return true;
    });
}

int winsysNumberDialog(int& value, int minimum, int maximum, int flags, std::string_view prompt,
                       int x, int y) {
    if (!winsysIsRunning() || maximum < minimum) return -1;
    value = std::clamp(value, minimum, maximum);
    const int entryValue = value, height = lineHeight();
    const size_t digits = std::max(std::to_string(minimum).size(), std::to_string(maximum).size());
    const int fieldWidth = static_cast<int>(digits + 1) * fontCurrent().maxCharWidth();
    int width = std::max(textWidth(prompt), fieldWidth);
    width = width >= 144 ? width + 16 : 160;
    const DialogWindow window(x, y, width, 5 * height + 16);
    if (!window) return -1;
    width = window.width();
    const int fieldX = std::max((width - fieldWidth) / 2, gap);
    const EditLine line{window.id(),  fieldX,   height + 14, std::min(fieldWidth, width - 2 * gap),
                        colorMessage, colorFace};
    winsysWindowDrawBorder(window.id());
    window.panel(fieldX, height + 14, line.width, height);
    window.print(prompt, 8, 8, colorMessage);
    window.button("Done", width / 2 - 72, 4 * height + 2, keyEnter);
    window.button("Cancel", width / 2 + 16, 4 * height + 2, keyEscape);
    window.draw();

    for (;;) {
        std::string text = flags & numberStartsEmpty ? "" : std::to_string(value);
        const int result = line.run(text, [&](std::string& edited, int code) {
            if (code == keyLeft) {
                if (!edited.empty()) edited.pop_back();
                return true;
            }
            const bool sign = code == '-' && edited.empty() && minimum < 0;
            if (!sign && (code < '0' || code > '9')) return false;
            if (edited.size() >= digits) return false;
            edited += static_cast<char>(code);
            return true;
        });
        if (result != 0) {
            value = entryValue;
            return -1;
        }
        // At most eleven characters, so this can't overflow.
        const long long entered = std::strtoll(text.c_str(), nullptr, 10);
        if (entered >= minimum && entered <= maximum) {
            value = static_cast<int>(entered);
            return 0;
        }
        winsysMessageBox(textFormat("Please enter a number between %d and %d.", minimum, maximum),
                         x - 70, y + 100, colorWarning);
        value = entryValue;
    }
}

// ---- Lists ----

int winsysListDialog(std::string_view title, std::span<const std::string> items,
                     const ListChoice& callback, int x, int y, int color) {
    return winsysListDialogRun(title, items, callback, x, y, color, 0);
}

int winsysListDialogRun(std::string_view title, std::span<const std::string> items,
                        const ListChoice& callback, int x, int y, int color, int start) {
    if (!winsysIsRunning()) return -1;
    ListBox list(title, items, x, y, color);
    return list ? list.run(callback, start) : -1;
}

int winsysTextListWidth(std::span<const std::string> texts) {
    int widest = 0;
    for (const std::string& text : texts) widest = std::max(widest, textWidth(text));
    return widest;
}

int winsysDialogEvent(int window) {
    const Ref<WinsysWindow> waiting = winsysWindowFind(window);
    if (!waiting || inputQuitRequested()) return keyEscape;
    const int code = winsysPollInput();
    if (!waiting || inputQuitRequested()) return keyEscape;
    if (code == eventNone) frameWait();
    return code;
}
