// Buttons: rectangles in a window that react to the mouse.
//
// What happens to a button becomes an event value, which the input poll returns like a key, or a
// call of the button's procedure. Procedures may delete the button, its window or others: nothing
// is done to a button after its procedure ran unless it still is the same one.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "Wbx/pixelbuffer.h"
#include "Wbx/rects.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

struct WinsysWindow;
struct ButtonGroup;

enum class ButtonFlag : uint32_t {
    twoState = 0x1,
    onPress = 0x2,    // changes its state on the press, not on the release
    staysDown = 0x4,  // the mouse can't raise it
    disabled = 0x8,
    dragHandle = 0x10,   // a press drags its window
    transparent = 0x20,  // colour 0 of its images is left out
    alwaysPost = 0x40,   // the poll gets the event value even when a procedure took the event
    callerImages = 0x10000,
    down = 0x20000,
    radio = 0x40000,
    rightButton = 0x80000,  // reacts to the right mouse button too
};
using ButtonFlags = Flags<ButtonFlag>;

// Called with the button's id and the event's value.
using ButtonProc = std::function<void(int button, int value)>;

// Pictures of the button's size; any may be missing.
struct ButtonImages {
    const uint8_t* up = nullptr;
    const uint8_t* down = nullptr;
    const uint8_t* hover = nullptr;
};
enum class ButtonRole { none, up, down, hover };

struct WinsysButton : Referable {
    int id = 0;
    ButtonFlags flags;
    Rect rect;  // in the window
    int enterValue = -1, exitValue = -1, pressValue = -1, releaseValue = -1;
    int rightPressValue = -1, rightReleaseValue = -1;
    ButtonImages images, disabledImages;
    ButtonRole shown = ButtonRole::none;    // what was drawn last
    const uint8_t* currentImage = nullptr;  // and its picture
    const uint8_t* hitMask = nullptr;       // 0 = this pixel does not belong to the button
    ButtonProc enterProc, exitProc, pressProc, releaseProc, rightPressProc, rightReleaseProc;
    ButtonProc downFeedback, upFeedback;  // the shown image changed
    ButtonGroup* group = nullptr;
    PixelBuffer ownUp, ownDown;  // images that go with the button
};

// The new button, or none when it does not fit in the window.
WinsysButton* winsysButtonCreate(int window, int x, int y, int width, int height, int enter,
                                 int exit, int press, int release, ButtonFlags flags,
                                 const ButtonImages& images);
// A button's id or -1. Its images stay the caller's and have to live as long as it.
int winsysButtonAdd(int window, int x, int y, int width, int height, int enter, int exit, int press,
                    int release, const uint8_t* up, const uint8_t* down, const uint8_t* hover,
                    ButtonFlags flags);
int winsysButtonAddText(int window, int x, int y, int enter, int exit, int press, int release,
                        std::string_view text, ButtonFlags flags);
int winsysButtonDelete(int button);
// What a button leaves when it goes: its place in its group.
void winsysButtonFree(WinsysButton& button);

// 0, or -1 when there is no such button.
int winsysButtonSetImages(int button, const uint8_t* up, const uint8_t* down, const uint8_t* hover,
                          int refresh);
int winsysButtonSetDisabledImages(int button, const uint8_t* up, const uint8_t* down,
                                  const uint8_t* hover);
int winsysButtonSetProcs(int button, ButtonProc enter, ButtonProc exit, ButtonProc press,
                         ButtonProc release);
int winsysButtonSetRightProcs(int button, int pressValue, int releaseValue, ButtonProc press,
                              ButtonProc release);
int winsysButtonSetFeedbackProcs(int button, ButtonProc down, ButtonProc up);
int winsysButtonSetMask(int button, const uint8_t* mask);
int winsysButtonEnable(int button);
int winsysButtonDisable(int button);

constexpr int buttonStatePost = 0x1;  // post the press or release value
constexpr int buttonStateNoRedraw = 0x2;
int winsysButtonSetState(int button, int down, int flags);

int winsysButtonIsDown(int button);
int winsysButtonGetWindow(int button);
WinsysButton* winsysFindButton(int button, WinsysWindow** window = nullptr);
int winsysGetLastButtonWindow();
int winsysButtonNextId();

// A full click, as if by the mouse.
int winsysButtonPush(int button);
// A button procedure: closes the button's window and posts the value.
void winsysButtonCloseWindow(int button, int value);

// Draws a button in one of its roles, or in what stands for it while it is down or disabled: into
// its window's picture, or with `refresh` on the screen too. With `notify` the feedback procedures
// hear of it.
int winsysButtonDraw(WinsysButton& button, WinsysWindow& window, ButtonRole role, int refresh,
                     const Rect* clip, int notify);
// Puts the current images of all of a window's buttons into its picture, within a screen area.
void winsysDrawWindowButtons(WinsysWindow& window, const Rect& clip);
// 0 when the window took the mouse, else -1.
int winsysProcessWindowButtons(WinsysWindow& window, int& value);

constexpr int maxButtonGroups = 64;
constexpr int maxGroupMembers = 64;

// At most so many of these buttons can be down. The callback hears of each refused press.
int winsysButtonGroup(std::span<const int> buttons, int maximumDown,
                      std::function<void(int button)> callback);
int winsysButtonRadioGroup(std::span<const int> buttons);
int winsysButtonGroupCheck(WinsysButton& button);
