#include "game/screen/controls/slider.h"

#include "base/text.h"
#include "game/screen/controls/container.h"
#include "game/screen/mousetarget.h"

ScreenSlider::ScreenSlider(int controlId, const ScreenArea& place, const ScreenArea& thumb,
                           Callback onChange)
    : ScreenControl(controlId, place), thumb_(thumb), onChange_(std::move(onChange)) {}

void ScreenSlider::Draw() {
    screenContainer().DrawFromPressed({area.x + position_, area.y}, thumb_);
}

void ScreenSlider::Attach() {
    const auto handler = [this](int event) {
        if (event != eventPress) return;
        dragging_ = true;
        screenContainer().SetActiveSlider(*this);
    };
    addHotButton(textFormat("wsb%03dt", id), area, handler, false);
}

void ScreenSlider::Detach() {
    dragging_ = false;
    screenContainer().ClearActiveSlider(*this);
    ScreenControl::Detach();
}

void ScreenSlider::SetValue(int position) {
    position_ = position;
    screenContainer().MarkDirty();
}

void ScreenSlider::Track(int mouseX) {
    if (dragging_ && mouseX != area.x + position_) Step(mouseX - area.x - position_);
}

void ScreenSlider::Release(int mouseX) {
    screenContainer().ClearActiveSlider(*this);
    if (std::exchange(dragging_, false)) Step(mouseX - area.x - position_);
}

void ScreenSlider::Step(int delta) {
    const int position = std::max(std::min(position_ + delta / 3, GetRange().maximum), 0);
    if (position == position_) return;
    SetValue(position);
    Notify();
}

void ScreenSlider::Notify() const {
    if (const Callback callback = onChange_) callback(position_, 0, GetRange().maximum);
}
