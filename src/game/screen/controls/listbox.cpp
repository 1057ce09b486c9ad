#include "game/screen/controls/listbox.h"

#include "base/text.h"
#include "game/picture/aaf.h"
#include "game/screen/controls/container.h"
#include "game/screen/namedwindows.h"
#include "platform/clock.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int wholeFraction = 1024;
constexpr uint32_t doubleClickMs = 500;

int lineHeightOf(int fontId) {
    const SelectedFont font(fontId);
    return std::max(aafGetLineHeight(), 1);
}

std::string_view textAt(const ScreenTexts* texts, int index) {
    return texts && index < std::ssize(*texts) ? (*texts)[size_t(index)] : std::string_view();
}

}  // namespace

// ---- The list ----

ScreenListBox::ScreenListBox(int controlId, const ScreenArea& place, ScreenListSetup setup)
    : ScreenControl(controlId, place),
      setup_(std::move(setup)),
      lineHeight_(lineHeightOf(setup_.font)),
      visibleLines_(place.height / lineHeight_) {}

int ScreenListBox::count() const { return setup_.items ? int(setup_.items->size()) : 0; }
int ScreenListBox::hidden() const { return std::max(count() - visibleLines_, 0); }
int ScreenListBox::top() const { return std::min(top_, hidden()); }  // items may have gone
int ScreenListBox::FirstShown() const { return setup_.bottomAnchored ? hidden() - top() : top(); }

int ScreenListBox::flagOf(int index) const {
    const std::vector<uint8_t>* const flags = setup_.itemFlags;
    return flags && index < std::ssize(*flags) ? (*flags)[size_t(index)] : 1;
}

int ScreenListBox::ScrollFraction() const {
    const int fraction = hidden() == 0 ? 0 : top() * wholeFraction / hidden();
    return setup_.bottomAnchored ? wholeFraction - 1 - fraction : fraction;
}

void ScreenListBox::Attach() {
    for (int line = 0; line < visibleLines_; ++line)
        addHotButton(textFormat("wlb%03d%03d", id, line),
                     {area.x, area.y + line * lineHeight_, area.width, lineHeight_},
                     [this, line](int event) {
                         if (event == eventRelease) SelectLine(line);
                     });
    if (scrollBar_) attachScrollBar(*scrollBar_);
}

void ScreenListBox::attachScrollBar(ScreenScrollBar& bar) {
    using enum ScreenScrollBar::Arrow;
    for (const auto& [letter, arrow] : {std::pair{'u', up}, std::pair{'d', down}})
        addHotButton(textFormat("wsb%03d%c", id, letter), bar.arrowArea(arrow),
                     [&bar, which = arrow](int event) { bar.onArrowEvent(which, event); });
    addHotButton(textFormat("wsb%03dt", id), bar.trackArea(),
                 [&bar](int event) { bar.onTrackEvent(event); });
}

void ScreenListBox::Detach() {
    if (scrollBar_) scrollBar_->letGo();
    ScreenControl::Detach();
}

void ScreenListBox::SetScrollBar(const ScreenArea& place, int arrowHeight,
                                 const ScreenArea& thumb) {
    scrollBar_ = std::make_unique<ScreenScrollBar>(*this, place, arrowHeight, thumb);
}

void ScreenListBox::SetTop(int index) {
    if (std::exchange(selected_, index) != index) screenContainer().MarkDirty();
}

void ScreenListBox::SetSecondColumn(const ScreenTexts* texts, int x) {
    setup_.secondColumn = texts;
    setup_.secondColumnX = x;
}

void ScreenListBox::SetItemFlags(const std::vector<uint8_t>* flags, int disabledColor) {
    setup_.itemFlags = flags;
    setup_.disabledColor = disabledColor;
}

void ScreenListBox::SelectLine(int line) {
    int index = FirstShown() + line;
    if (index < 0 || index >= count()) index = -1;
    const uint32_t sinceLast = tickCount() - std::exchange(lastClick_, tickCount());
    if (index != -1 && index == selected_ && sinceLast < doubleClickMs && setup_.onDoubleClick) {
        const auto callback = setup_.onDoubleClick;  // it may leave the screen
        return callback();
    }
    if (index == selected_ || (index != -1 && flagOf(index) != 1)) return;
    SetTop(index);
    if (const auto callback = setup_.onSelect) callback(index);
}

void ScreenListBox::scrollBy(int lines) {
    const int before = top();
    top_ = std::clamp(before + (setup_.bottomAnchored ? -lines : lines), 0, hidden());
    if (top_ != before) screenContainer().MarkDirty();
}

void ScreenListBox::ScrollUp() { scrollBy(-1); }
void ScreenListBox::ScrollDown() { scrollBy(1); }

ScreenTexts ScreenListBox::WrapText(std::string_view text) const {
    return ScreenContainer::WrapText(setup_.font, area.width, text);
}

void ScreenListBox::Draw() {
    top_ = top();
    const SelectedFont font(setup_.font);
    const int first = FirstShown(), end = std::min(first + visibleLines_, count());
    for (int index = first, y = area.y; index < end; ++index, y += lineHeight_) {
        const int color = flagOf(index) == 0   ? setup_.disabledColor
                          : index == selected_ ? setup_.selectedColor
                                               : setup_.normalColor;
        screenControlPrint(textAt(setup_.items, index), area.x, y, nwinGetWidth(), color);
        screenControlPrint(textAt(setup_.secondColumn, index), area.x + setup_.secondColumnX, y,
                           nwinGetWidth(), color);
    }
    if (scrollBar_) scrollBar_->Draw();
}

// ---- Its scroll bar ----

ScreenArea ScreenScrollBar::arrowArea(Arrow arrow) const {
    const int y = arrow == Arrow::up ? area_.y : area_.y + area_.height - arrowHeight_;
    return {area_.x, y, area_.width, arrowHeight_};
}

ScreenArea ScreenScrollBar::trackArea() const {
    return {area_.x, area_.y + arrowHeight_, area_.width, area_.height - 2 * arrowHeight_};
}

int ScreenScrollBar::ThumbY() const {
    const ScreenArea track = trackArea();
    return track.y + 1 +
           (track.height - 2 - thumb_.height) * list_.ScrollFraction() / wholeFraction;
}

void ScreenScrollBar::Draw() const {
    if (pressed_ != Arrow::none)
        screenContainer().DrawFromPressed(arrowArea(pressed_).corner(), arrowArea(pressed_));
    screenContainer().DrawFromPressed({thumb_.x, ThumbY()}, thumb_);
}

void ScreenScrollBar::scroll(Arrow arrow) {
    arrow == Arrow::up ? list_.ScrollUp() : list_.ScrollDown();
}

void ScreenScrollBar::onArrowEvent(Arrow arrow, int event) {
    if (event == eventPress && pressed_ != arrow) {
        pressed_ = arrow;
        repeat_.start();
        scroll(arrow);
        screenContainer().SetActiveScrollBar(*this);
        screenContainer().MarkDirty();
    } else if ((event == eventRelease || event == eventExit) && pressed_ == arrow) {
        letGo();
    }
}

void ScreenScrollBar::onTrackEvent(int event) {
    if (event != eventPress) return;
    dragging_ = true;
    screenContainer().SetActiveScrollBar(*this);
}

// One line towards the mouse, unless that takes the thumb as far beyond it: it would swing around
// the mouse in every frame.
void ScreenScrollBar::follow(int mouseY) {
    const int before = mouseY - ThumbY();
    if (before == 0) return;
    scroll(before < 0 ? Arrow::up : Arrow::down);
    const int after = mouseY - ThumbY();
    if ((after < 0) != (before < 0) && std::abs(after) >= std::abs(before))
        scroll(before < 0 ? Arrow::down : Arrow::up);
}

void ScreenScrollBar::Track(int mouseY) {
    if (dragging_) follow(mouseY);
    if (pressed_ != Arrow::none && repeat_.due()) scroll(pressed_);
}

void ScreenScrollBar::Release(int mouseY) {
    Track(mouseY);
    letGo();
}

void ScreenScrollBar::letGo() {
    if (std::exchange(pressed_, Arrow::none) != Arrow::none) screenContainer().MarkDirty();
    dragging_ = false;
    screenContainer().ClearActiveScrollBar(*this);
}
