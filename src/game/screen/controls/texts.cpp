#include "game/screen/controls/texts.h"

#include "base/text.h"
#include "game/picture/aaf.h"
#include "game/screen/controls/container.h"
#include "game/screen/mousetarget.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::string_view cursorMark = "_";

}  // namespace

ScreenTextControl::ScreenTextControl(int controlId, const ScreenArea& place, std::string_view text,
                                     int font, int color)
    : ScreenControl(controlId, place), text_(text), font_(font), color_(color) {}

void ScreenTextControl::Attach() {
    addHotButton(textFormat("wt%03d", id), area, [](int) {});
}

void ScreenTextControl::SetText(std::string_view text, int color) {
    text_ = text;
    if (color != 0) color_ = color;
    screenContainer().MarkDirty();
}

void ScreenTextControl::Draw() {
    const SelectedFont font(font_);
    const int spare = area.width - aafGetStringWidth(text_);
    const int indent = alignment_ == justifyLeft    ? 0
                       : alignment_ == justifyRight ? spare
                                                    : spare / 2;
    screenControlPrint(text_, area.x + indent, area.y, area.width, color_);
}

ScreenTextInputControl::ScreenTextInputControl(int controlId, const ScreenArea& place,
                                               const ScreenInputSetup& setup)
    : ScreenControl(controlId, place), setup_(setup), cursor_(length()) {}

void ScreenTextInputControl::Attach() {
    addHotButton(textFormat("wti%03d", id), area, [this](int event) {
        if (event == eventRelease) screenContainer().SetTextInputFocus(id);
    });
}

// The screen may have shortened its text.
int ScreenTextInputControl::Cursor() const { return std::min(cursor_, length()); }

void ScreenTextInputControl::Clear() {
    text().clear();
    cursor_ = 0;
    screenContainer().MarkDirty();
}

void ScreenTextInputControl::SetFocus(bool on) {
    if (std::exchange(focused_, on) != on) screenContainer().MarkDirty();
}

bool ScreenTextInputControl::dropProposal() {
    if (!std::exchange(setup_.proposal, false)) return false;
    Clear();
    return true;
}

void ScreenTextInputControl::InsertChar(char character) {
    dropProposal();
    cursor_ = Cursor();
    if (cursor_ >= setup_.maxLength) return;
    text().insert(size_t(cursor_), 1, character);
    if (length() > setup_.maxLength) text().resize(size_t(setup_.maxLength));
}

void ScreenTextInputControl::DeleteChar() {
    if (!dropProposal()) text().erase(size_t(Cursor()), 1);
}

void ScreenTextInputControl::Backspace() {
    if (dropProposal() || Cursor() == 0) return;
    CursorLeft();
    DeleteChar();
}

// Whoever moves the cursor wants to change the text, not to replace it.
void ScreenTextInputControl::moveTo(int cursor) {
    setup_.proposal = false;
    cursor_ = std::clamp(cursor, 0, length());
}

// The text moves left until the cursor's place is in the control.
std::string ScreenTextInputControl::visibleText() const {
    return setup_.masked ? std::string(text().size(), '*') : text();
}

int ScreenTextInputControl::firstShown() const {
    const std::string upToCursor =
        (visibleText() + std::string(cursorMark)).substr(0, size_t(Cursor()) + 1);
    std::string_view shown = upToCursor;
    while (shown.size() > 1 && aafGetStringWidth(shown) > area.width) shown.remove_prefix(1);
    return int(upToCursor.size() - shown.size());
}

void ScreenTextInputControl::Draw() {
    const SelectedFont font(setup_.font);
    const int first = focused_ ? firstShown() : 0;
    const std::string shown = visibleText().substr(size_t(first));
    screenControlPrint(shown, area.x, area.y, area.width, setup_.color);
    if (!focused_) return;
    const int indent = aafGetStringWidthN(shown, Cursor() - first);
    if (indent < area.width)
        screenControlPrint(cursorMark, area.x + indent, area.y, area.width - indent, setup_.color);
}
