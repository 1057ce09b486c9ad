#include "game/screen/controls/button.h"

#include "base/text.h"
#include "game/picture/aaf.h"
#include "game/screen/controls/container.h"
#include "game/screen/mousetarget.h"

namespace {

constexpr int labelDrop = 2;

void drawLook(const ScreenArea& area, ScreenPoint source) {
    screenContainer().DrawFromPressed(area.corner(), {source.x, source.y, area.width, area.height});
}

}  // namespace

ScreenButton::ScreenButton(int controlId, const ScreenArea& place, ScreenButtonKind kind,
                           Callback callback, bool autoRepeat)
    : ScreenControl(controlId, place),
      kind_(kind),
      callback_(std::move(callback)),
      autoRepeat_(autoRepeat) {}

void ScreenButton::Attach() {
    const auto handler = [this](int event) {
        if (kind_ == ScreenButtonKind::toggle)
            onToggleEvent(event);
        else if (kind_ == ScreenButtonKind::push)
            onPushEvent(event);
    };
    addHotButton(textFormat("w%03d", id), area, handler,
                 kind_ == ScreenButtonKind::toggle || kind_ == ScreenButtonKind::push);
}

void ScreenButton::Detach() {
    if (held_) SetPressed(false);  // it would never hear the release
    ScreenControl::Detach();
}

void ScreenButton::onToggleEvent(int event) {
    if (event != eventRelease) return;
    Toggle();
    Notify();
}

void ScreenButton::onPushEvent(int event) {
    if (event == eventPress) {
        held_ = held_ || !pressed_;
        SetPressed(true);
    } else if (event == eventRelease || event == eventExit) {
        SetPressed(false);
        if (event == eventRelease && !autoRepeat_) Notify();
    }
}

void ScreenButton::Notify() const {
    if (const Callback callback = callback_) callback(id);
}

void ScreenButton::Repeat() {
    if (pressed_ && autoRepeat_ && repeat_.due()) Notify();
}

void ScreenButton::SetPressed(bool pressed) {
    if (pressed == pressed_) return;
    Toggle();
    if (!pressed) {
        held_ = false;
        screenContainer().ClearPressedButton(*this);
        return;
    }
    repeat_.start();
    screenContainer().SetPressedButton(*this);
    if (autoRepeat_) Notify();
}

void ScreenButton::Toggle() {
    pressed_ = !pressed_;
    screenContainer().MarkDirty();
}

void ScreenButton::SetHighlight(bool on) {
    if (std::exchange(highlight_, on) != on && pressed_) screenContainer().MarkDirty();
}

void ScreenButton::SetLabel(std::string_view text) {
    label_ = text;
    screenContainer().MarkDirty();
}

void ScreenButton::SetImage(const ScreenArea& source) {
    icon_ = source;
    screenContainer().MarkDirty();
}

void ScreenButton::SetPressedImage(ScreenPoint normal, ScreenPoint pressed) {
    normalLook_ = normal;
    pressedLook_ = pressed;
    screenContainer().MarkDirty();
}

void ScreenButton::Draw() {
    if (normalLook_.x != -1)
        drawLook(area, pressed_ ? pressedLook_ : normalLook_);
    else if (pressed_ && highlight_)
        drawLook(area, area.corner());
    drawLabel();
    if (icon_.x == -1) return;
    screenContainer().DrawFromPressed(
        {area.x + (area.width - icon_.width) / 2, area.y + (area.height - icon_.height) / 2},
        icon_);
}

void ScreenButton::drawLabel() const {
    if (label_.empty()) return;
    const SelectedFont font(screenControlFont);
    const int room = area.width - 2 * labelMargin_, width = aafGetStringWidth(label_);
    screenControlPrint(label_, area.x + (width > room ? labelMargin_ : (area.width - width) / 2),
                       area.y + (area.height - aafGetLineHeight()) / 2 + labelDrop, room,
                       screenControlBlack());
}

void ScreenImage::Draw() {
    if (source_.x != -1) drawLook(area, source_);
}

void ScreenImage::SetImage(ScreenPoint source) {
    source_ = source;
    screenContainer().MarkDirty();
}
