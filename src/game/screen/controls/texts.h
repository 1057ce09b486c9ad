// Texts of the network screens: a line to read, and a line to type into.
#pragma once

#include "game/screen/controls/control.h"
#include "game/screen/windowtext.h"

class ScreenTextControl : public ScreenControl {
public:
    ScreenTextControl(int id, const ScreenArea& area, std::string_view text, int font, int color);

    void Draw() override;
    void Attach() override;  // for its help

    void SetText(std::string_view text, int color = 0);  // 0 keeps the color
    void SetAlignLeft() { alignment_ = justifyLeft; }
    void SetAlignRight() { alignment_ = justifyRight; }
    void SetAlignCentre() { alignment_ = justifyCenter; }
    const std::string& Text() const { return text_; }

private:
    std::string text_;
    const int font_;
    int color_;
    TextJustify alignment_ = justifyLeft;
};

struct ScreenInputSetup {
    std::string* text = nullptr;  // the screen's, edited in place; it must outlive the control
    int maxLength = 0;            // in characters
    int color = 0;
    bool takeFocus = false;  // a screen's first input always does
    bool keepFocus = false;  // on Enter and Esc
    int font = screenControlFont;
    bool masked = false;    // shows stars
    bool proposal = false;  // the text gives way to what is typed
};

class ScreenTextInputControl : public ScreenControl {
public:
    ScreenTextInputControl(int id, const ScreenArea& area, const ScreenInputSetup& setup);

    void Draw() override;
    void Attach() override;

    void Clear();
    void SetFocus(bool on);
    bool KeepsFocus() const { return setup_.keepFocus; }
    int Cursor() const;

    void InsertChar(char character);  // at the cursor, which stays; a full text loses its last one
    void DeleteChar();
    void Backspace();
    void CursorLeft() { moveTo(Cursor() - 1); }
    void CursorRight() { moveTo(Cursor() + 1); }
    void CursorHome() { moveTo(0); }
    void CursorEnd() { moveTo(length()); }

private:
    void moveTo(int cursor);
    bool dropProposal();
    std::string& text() const { return *setup_.text; }
    int length() const { return int(text().size()); }
    std::string visibleText() const;
    int firstShown() const;

    ScreenInputSetup setup_;
    int cursor_;
    bool focused_ = false;
};
