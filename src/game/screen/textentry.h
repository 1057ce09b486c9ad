// One line of text in a box of a window, and two ways to edit it.
//
// The edit line is fed with keys by its screen; there is one for the whole program. An entry zone
// opens on a click, and polls by itself until Enter or Esc. Both edit the caller's string, which
// has to outlive them, and both free their box when they end.
//
// Boxes and zones have numbers from 1 on; an operation on any other number gives false or 0.
#pragma once

#include <functional>
#include <string>
#include <string_view>

// --- Boxes

struct TextBoxStyle {
    int font = 0, justify = 0;
    int textFlags = 0;  // with the color in the low byte
    int fillColor = 0;
};

int widgetTextBoxAdd(int windowId, int x, int y, int width, const TextBoxStyle& style);
int nwinAddTextBox(int x, int y, int width, const TextBoxStyle& style);  // -1 without a window
bool widgetTextBoxSetStyle(int box, const TextBoxStyle& style);
bool widgetTextBoxSetText(int box, std::string_view text);  // into the window only
bool widgetTextBoxRefresh(int box);
bool widgetTextBoxDelete(int box);

// --- The edit line. The maximum counts characters.

// `onKey` is called for every code, before it is applied. With `takesKeys` the line reads the
// keyboard by itself, in each poll.
void widgetEditBegin(int box, std::string* text, int maxLength, std::function<void()> onKey = {},
                     bool takesKeys = false);
// Enter accepts the text and Esc goes back to what was accepted; neither ends the editing. The
// cursor blinks only while this is called, so pass "no key" too.
void widgetEditKey(int key);
void widgetEditRefresh();
void widgetEditEnd();

// --- Entry zones

int widgetTextEntryAdd(int box, std::string* text, int maxLength,
                       std::function<void()> everyPass = {});
bool widgetTextEntrySetCallback(int zone, std::function<void(const std::string& text)> ended);
void widgetTextEntryStart(int zone);  // as if it had been clicked
bool widgetTextEntryEnd(int zone);
void widgetTextEntryEndWindow(int windowId);
bool nwinEndTextEntry(int zone);  // -1: all of the current named window

// --- For widget.h

void widgetFreeWindowTexts(int windowId);
void widgetForgetTexts();
