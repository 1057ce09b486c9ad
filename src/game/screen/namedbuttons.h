// Named buttons of the current named window.
//
// The layer owns a button's pictures, draws its default look and its label, and reports what
// happens to it twice: to a procedure of a script, and to a callback of the game. Coordinates are
// scaled by the window. Results are 1 and 0 unless said otherwise.
#pragma once

#include "game/screen/mousetarget.h"
#include "Wbx/buttons.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

struct NamedWindow;

// Called with the value that came with the callback, and the event.
using NamedButtonCallback = std::function<void(int value, int event)>;

// In the state word. What a transparent one covers shows through colour 0 of its pictures.
constexpr int namedButtonDisabled = 0x2, namedButtonTransparent = 0x20;

struct NamedButton : MouseTarget {
    int buttonId = -1;  // of the window system; -1: it lies outside its window
    int x = 0, y = 0, width = 0, height = 0;
    int state = 0;
    ButtonFlags creationFlags;
    std::vector<uint8_t> downImage, upImage, hoverImage, hitMask;  // empty: none
    std::vector<uint8_t> covered;  // what the window showed there before
    NamedButtonCallback callback, rightCallback;
    int callbackValue = 0, rightCallbackValue = 0;
};

int nwinAddButton(std::string_view name, int x, int y, int width, int height, ButtonFlags flags);
// A clickable area without a picture.
int nwinAddHotButton(std::string_view name, int x, int y, int width, int height, ButtonFlags flags);
int nwinDeleteButton(std::string_view name);
int nwinDeleteAllButtons();
int nwinFindButton(std::string_view name);  // the window system's id, or -1
int nwinEnableButton(std::string_view name, int enable);
int nwinSetButtonFlag(std::string_view name, int bits);
int nwinClearButtonFlag(std::string_view name, int bits);
// Called when any button changes its picture; the last one stands in for the first on disabled
// buttons.
void nwinSetEnableImages(ButtonProc pressFeedback, ButtonProc releaseFeedback,
                         ButtonProc disabledFeedback);

// Picture files, scaled to the button; an empty name leaves that picture.
int nwinSetButtonGfx(std::string_view name, std::string_view down, std::string_view up,
                     std::string_view hover);
int nwinSetButtonImages(std::string_view name, const uint8_t* down, const uint8_t* up,
                        const uint8_t* hover, int sourceWidth, int sourceHeight, int sourcePitch);
// Where the button can be hit: pixels of its size, 0 is beside it.
int nwinSetButtonImage(std::string_view name, const uint8_t* pixels);

int nwinSetButtonProc(std::string_view name, ScriptProgram* program, int enter, int exit, int press,
                      int release);
int nwinSetButtonRightProc(std::string_view name, ScriptProgram* program, int press, int release);
int nwinSetButtonCallback(std::string_view name, NamedButtonCallback callback, int value);
int nwinSetButtonRightCallback(std::string_view name, NamedButtonCallback callback, int value);

int nwinSetButtonText(std::string_view name, std::string_view text);
int nwinSetButtonTextEx(std::string_view name, std::string_view text, int downX, int downY, int upX,
                        int upY);
void nwinDrawBevels(int width, int height, uint8_t* up, uint8_t* down, uint8_t* hover);

// For nwinResize: puts the buttons of a window that changed its size into its new window.
void nwinMoveButtons(NamedWindow& window, int newWindowId, int newWidth, int newHeight);
// The first button of that name in the current window, or null.
NamedButton* nwinGetButton(std::string_view name);
