// Sliders of the network screens. The position is the thumb's distance from the left end, in
// pixels; while it is dragged, the thumb closes a third of its distance to the mouse each frame.
#pragma once

#include "game/screen/controls/control.h"

struct ScreenRange {
    int minimum = 0, maximum = 0;
};

class ScreenSlider : public ScreenControl {
public:
    using Callback = std::function<void(int position, int minimum, int maximum)>;

    ScreenSlider(int id, const ScreenArea& area, const ScreenArea& thumb, Callback onChange);

    void Draw() override;
    void Attach() override;
    void Detach() override;

    void SetValue(int position);  // neither clamped nor reported
    int Value() const { return position_; }
    ScreenRange GetRange() const { return {0, area.width - thumb_.width}; }

    // These may call the callback, which may delete the slider.
    void Track(int mouseX);
    void Release(int mouseX);
    void Step(int delta);  // by a third of it
    void Notify() const;

private:
    const ScreenArea thumb_;
    const Callback onChange_;
    int position_ = 0;
    bool dragging_ = false;
};
