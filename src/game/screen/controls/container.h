// The one container of the network screen that is up: its pictures, its controls, a message box
// and the help mode. Everything happens in the current named window, of 640 x 480.
//
//     Begin, Add..., then each frame Draw and HandleInput, at last RemoveAll
//
// Ids are the screen's own, and unique within a kind of control; a slider can't share its id with
// a list that has a scroll bar. An id that names nothing is ignored. Any callback may leave the
// screen or enter another.
#pragma once

#include "game/picture/images.h"
#include "game/screen/controls/button.h"
#include "game/screen/controls/listbox.h"
#include "game/screen/controls/shipdisplay.h"
#include "game/screen/controls/slider.h"
#include "game/screen/controls/texts.h"

class ScreenContainer {
public:
    // Color 0 of the background shows "mp/bg.gfx".
    void Begin(std::string_view pressedFile, std::string_view backgroundFile);
    // The callback of an open message box runs; whatever that builds is removed as well.
    void RemoveAll();
    void RemoveAllFinal();  // at the network's shut-down, while there still are windows

    void Draw();
    int HandleInput(int key);  // returns the key, or -1 when the message box has taken it

    // ---- Adding. Thumbs and sources are places in the pressed picture. ----

    // Returns the number of buttons.
    int AddButton(int id, const ScreenArea& area, ScreenButtonKind kind,
                  ScreenButton::Callback callback, bool autoRepeat = false);
    void AddImage(int id, const ScreenArea& area, ScreenPoint source);
    void AddTextInput(int id, const ScreenArea& area, const ScreenInputSetup& setup);
    void AddText(int id, const ScreenArea& area, int font, int color, std::string_view text);
    void AddListBox(int id, const ScreenArea& area, ScreenListSetup setup);
    void AddListScrollBar(int listId, const ScreenArea& area, int arrowHeight,
                          const ScreenArea& thumb);
    void AddSlider(int id, const ScreenArea& area, const ScreenArea& thumb,
                   ScreenSlider::Callback onChange);
    void SetShipDisplay(int id, const ScreenArea& area);

    // ---- Changing ----

    void SetText(int id, std::string_view text, int color = 0);
    void SetTextAlignLeft(int id);
    void SetTextAlignRight(int id);
    void SetTextAlignCentre(int id);
    void SetTextHelp(int id, std::string_view title, std::string_view text);
    void ClearTextInput(int id);
    void SetTextInputFocus(int id);
    void SetTextInputHelp(int id, std::string_view title, std::string_view text);
    void SetButtonLabel(int id, std::string_view text);
    void SetButtonPressedImage(int id, ScreenPoint normal, ScreenPoint pressed);
    void SetButtonImage(int id, const ScreenArea& source);
    void SetButtonPressed(int id, bool pressed);
    void SetButtonHighlight(int id, bool on);
    void SetButtonHelp(int id, std::string_view title, std::string_view text);
    void SetImage(int id, ScreenPoint source);
    void SetListTop(int id, int index);  // really the selected item
    void SetListSecondColumn(int id, int x, const ScreenTexts* texts);
    void SetListHelp(int id, std::string_view title, std::string_view text);
    void SetSliderValue(int id, int position);
    void SetDisplayShip(int id, Ship* ship);

    // ---- Asking ----

    ScreenButton* FindButton(int id) const;
    ScreenImage* FindImage(int id) const;
    ScreenTextInputControl* FindTextInput(int id) const;
    ScreenTextControl* FindText(int id) const;
    ScreenListBox* FindListBox(int id) const;
    ScreenSlider* FindSlider(int id) const;
    ScreenRange GetSliderRange(int id) const;
    ScreenTexts WrapListText(int id, std::string_view text) const;
    // At most 16 lines; the last one has the rest.
    static ScreenTexts WrapText(int font, int width, std::string_view text);

    // ---- The message box, which any click closes, Enter and Esc too, and help ----

    void MessageBox(std::string_view title, std::string_view text,
                    std::function<void()> onClose = {});
    // Only a click on that answer, or Enter, agrees.
    void Ask(std::string_view title, std::string_view text, std::string_view answer,
             std::function<void()> onAgree);
    void CloseMessageBox();
    bool IsMessageBoxShown() const { return box_.has_value(); }
    ScreenTexts MessageBoxLines() const { return box_ ? box_->lines : ScreenTexts(); }
    void SetHelpMode(bool on);
    bool IsHelpMode() const { return helpMode_; }
    void ShowHelp(const ScreenControl& control);

    // ---- For the controls ----

    void MarkDirty() { dirty_ = true; }
    void DrawFromPressed(ScreenPoint to, const ScreenArea& source) const;
    void SetPressedButton(ScreenButton& button) { pressedButton_ = &button; }
    void SetActiveScrollBar(ScreenScrollBar& bar) { activeScrollBar_ = &bar; }
    void SetActiveSlider(ScreenSlider& slider) { activeSlider_ = &slider; }
    void ClearPressedButton(const ScreenButton& button);
    void ClearActiveScrollBar(const ScreenScrollBar& bar);
    void ClearActiveSlider(const ScreenSlider& slider);

private:
    template <class Control>
    using Controls = std::vector<std::unique_ptr<Control>>;
    struct Box {
        std::string title;
        ScreenTexts lines;
        std::function<void()> onClose;
        std::string answer;  // of a question
        std::function<void()> onAgree;
    };

    template <class Control, class... Arguments>
    Control& add(Controls<Control>& controls, Arguments&&... arguments);
    void forEachControl(void (ScreenControl::*operation)());
    void AttachAll() { forEachControl(&ScreenControl::Attach); }
    void DetachAll() { forEachControl(&ScreenControl::Detach); }
    std::function<void()> takeBoxDown();
    ScreenArea answerArea() const;
    void agree();
    std::function<void()> empty();
    void DrawMessageBox() const;
    void refreshAroundShip() const;
    void followMouse();
    void focus(ScreenTextInputControl* input);
    void edit(ScreenTextInputControl& input, int key);

    Controls<ScreenButton> buttons_;
    Controls<ScreenImage> images_;
    Controls<ScreenTextInputControl> inputs_;
    Controls<ScreenTextControl> texts_;
    Controls<ScreenListBox> lists_;
    Controls<ScreenSlider> sliders_;
    std::unique_ptr<ScreenShipDisplay> shipDisplay_;

    Ref<ScreenButton> pressedButton_;
    Ref<ScreenTextInputControl> focused_;
    Ref<ScreenScrollBar> activeScrollBar_;
    Ref<ScreenSlider> activeSlider_;

    Image background_, pressed_, boxPicture_;  // 640 x 480, or empty
    std::optional<Box> box_;
    bool dirty_ = false, helpMode_ = false;
    bool shipFramePending_ = false;  // the screen around the ship is drawn
};

ScreenContainer& screenContainer();
