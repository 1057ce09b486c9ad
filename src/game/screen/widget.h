// Widgets that draw themselves: value registers, which show a variable in every frame, and the bar
// that shows how far loading has come. Those for text are in textentry.h.
//
// All of them go with their window.
#pragma once

#include "base/callplace.h"
#include "base/ref.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <variant>

void uikitInit();
void uikitShutdown();
void widgetInit();  // forgets all widgets
void widgetFreeWindow(int windowId);
void widgetPrintCentred(int windowId, std::string_view text, int y, int flags);

// --- Value registers

struct FixedPoint {
    int32_t value = 0;  // in 65536ths
};
enum class RegisterOutput { integer, real, percent, custom };

struct ValueRegister : Referable {
    int window = -1, x = 0, y = 0;
    // The watched variable, which outlives the register. A text is printed as it is.
    std::variant<std::monostate, const int*, const float*, const FixedPoint*, const std::string*>
        value;
    RegisterOutput output = RegisterOutput::custom;
    int textFlags = 0;
    std::function<void()> draw, tick;  // of the custom output
};

int widgetRegisterAdd(ValueRegister added);  // its slot, or -1 when all 32 are taken
ValueRegister* widgetRegisterGet(int slot);
bool widgetRegisterDelete(int slot);
void widgetRegisterFreeWindow(int windowId);
void widgetRegisterUpdateAll();  // once a frame: draws them
void widgetRegisterTick();       // once a frame, after the view is drawn

// --- The status bar. While it is up, keys have no functions; without it these do nothing.

// False when a picture is missing, or the two differ in size.
bool widgetStatusBarSet(int windowId, std::string_view fullPicture, std::string_view emptyPicture,
                        int x, int y);
void widgetStatusBarDelete();
bool widgetStatusBarDraw();
// The stretch of the bar that the next piece of work fills, and how much of that work is done.
// The place in the code is for diagnostics.
bool widgetStatusBarUpdate(double from, double to);
bool widgetStatusBarProgress(double fraction, CallPlace = CallPlace::here());
// The same in pixels; all -1 without a bar.
void widgetStatusBarGetRange(int& current, int& start, int& end);
void widgetStatusBarSetRange(int current, int start, int end);  // doesn't draw
void widgetStatusBarReset(int fill, int end);
