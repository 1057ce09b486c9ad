// The screens of the main menu, one row each.
#pragma once

#include "game/frontend/menu.h"

struct FrontEndScreen {
    const char* label = "";
    int nameEntry = -1;  // its button's name among the numbered texts; -1: the label is the name
    // Each may be null. After `open` the whole window is refreshed. `run` gets the code of every
    // poll, and returns true to keep Esc for itself.
    void (*open)() = nullptr;
    bool (*run)(int code) = nullptr;
    void (*close)() = nullptr;
};

constexpr int feScreenCount = 29;
const FrontEndScreen& feRow(FeScreen screen);

void feKeepOptions();  // when the options' column goes
