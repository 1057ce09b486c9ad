// Starts the window system for the game, and ends it.
#pragma once

#include "game/names.h"
#include "Wbx/windows.h"

#include <array>
#include <cstdint>

struct ScreenMode {
    int width, height;
    int font;
};
extern const std::array<ScreenMode, 12> screenModes;

// Returns only when the screen is up. Otherwise a message says why, and the program ends with
// exit code 1.
void nwinStartVideo(int mode, WinsysStartFlags flags);
// A script program died: its procedures are taken off all buttons and regions.
void nwinOnProgramKill(ScriptProgram* program);
void nwinShutdown();

// A 6-bit colour component at an alpha of 0 to 255, as 5 bits.
extern const std::array<std::array<uint8_t, 256>, 64> screenBlendTable;
