// Buttons and images of the network screens.
//
// A button's normal look is part of the background; while it is pressed, the same rectangle of the
// pressed picture lies over it. A button with state pictures takes both looks from elsewhere in
// the pressed picture. A source whose x is -1 means "none".
#pragma once

#include "game/screen/controls/control.h"

enum class ScreenButtonKind { toggle = 0, push = 1, inert = 2 };

class ScreenButton : public ScreenControl {
public:
    using Callback = std::function<void(int id)>;

    ScreenButton(int id, const ScreenArea& area, ScreenButtonKind kind, Callback callback,
                 bool autoRepeat);

    void Draw() override;
    void Attach() override;
    void Detach() override;

    void SetLabel(std::string_view text);
    void SetLabelMargin(int pixels) { labelMargin_ = pixels; }
    void SetImage(const ScreenArea& source);  // an icon in its middle
    void SetPressedImage(ScreenPoint normal, ScreenPoint pressed);
    void SetPressed(bool pressed);
    void SetHighlight(bool on);  // off: it doesn't look pressed
    void Toggle();               // without the callback
    void Repeat();
    void Notify() const;  // calls the callback, which may delete the button

    bool IsPressed() const { return pressed_; }
    const std::string& Label() const { return label_; }

private:
    void onToggleEvent(int event);
    void onPushEvent(int event);
    void drawLabel() const;

    const ScreenButtonKind kind_;
    const Callback callback_;
    const bool autoRepeat_;
    bool pressed_ = false, highlight_ = true;
    bool held_ = false;  // pressed by the mouse
    std::string label_;
    int labelMargin_ = 10;
    ScreenArea icon_{-1};
    ScreenPoint normalLook_{-1}, pressedLook_{-1};
    ScreenRepeat repeat_;
};

class ScreenImage : public ScreenControl {
public:
    ScreenImage(int controlId, const ScreenArea& place, ScreenPoint source)
        : ScreenControl(controlId, place), source_(source) {}

    void Draw() override;
    void SetImage(ScreenPoint source);

private:
    ScreenPoint source_;
};
