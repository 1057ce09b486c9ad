// The 256 colours on the screen, and the tables that answer colour questions on a palette.
//
// The palette on the screen and the palette that the tables describe are two things: uploads
// change the first, loading or building tables the second. "color.pal" brings the tables of the
// game's palette; a screen with a palette of its own builds tables for it and takes the earlier
// ones back from a stack. Screen palettes have 6-bit values, 0 to 63.
//
// A 15-bit colour is red << 10 | green << 5 | blue.
#pragma once

#include "Wbx/memory.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

using ColorPalette = std::array<uint8_t, 768>;  // 256 entries of red, green, blue
using ColorPaletteView = std::span<const uint8_t, 768>;

struct ColorTables {
    ColorPalette palette{};                // 6-bit
    std::array<uint8_t, 256> used{};       // 0: the entry takes no part in the tables
    std::array<uint8_t, 32768> inverse{};  // 15-bit colour -> nearest palette index
    std::array<uint8_t, 65536>
        intensity{};                        // [index * 256 + level], 0 black, 128 itself, 255 white
    std::array<uint8_t, 65536> add{};       // [a * 256 + b]
    std::array<uint8_t, 65536> multiply{};  // [a * 256 + b]
};

// --- Start -----------------------------------------------------------------------------------

// How "color.pal" is read: by functions, since the window system and the game have their own.
struct ColorFileHooks {
    std::function<void*(std::string_view name, uint32_t flags)> open;  // null: no such file
    std::function<size_t(void* file, void* buffer, size_t count)> read;
    std::function<void(void* file)> close;
};

int colorInit();  // 1, or 0 when "color.pal" can't be loaded; only the first call does something
bool colorTableWasLoaded();  // by that first call
void colorSetFileHooks(ColorFileHooks);
void colorSetNameHook(std::function<std::string(std::string_view name)>);
void colorSetAllocators(const MemFunctions&);
std::string_view colorGetErrorText();
void colorFreeShadeTables();  // and the stack

// --- The palette on the screen -----------------------------------------------------------------

int colorSetPalette(ColorPaletteView palette);
int colorSetPaletteRange(std::span<const uint8_t> triplets, int first, int last);
int colorSetPaletteEntry(int index, int red, int green, int blue);
void colorGetPaletteEntry(int index, int& red, int& green, int& blue);
ColorPaletteView colorGetPalette();
// All black, while a screen draws what has colours of its own. Afterwards set those, or the game's:
// colorGetPalette gives the black ones.
int colorRestorePalette();
void colorFadePalette(ColorPaletteView from, ColorPaletteView to, int steps);
void colorSetGamma(double gamma);
double colorGetGamma();

// --- The tables ----------------------------------------------------------------------------------

int colorLoadTable(std::string_view name);  // 1, or 0 and an error text
// From a palette of 8-bit values. Entries whose byte in `excluded` is not 0 are never chosen.
// 0, or 1 when there is no memory.
int colorBuildTables(ColorPaletteView palette, std::span<const uint8_t> excluded = {});
int colorBuildTablesAndSet(ColorPaletteView palette, std::span<const uint8_t> excluded = {});
int colorPaletteStackPush();
int colorPaletteStackPop();

const ColorTables& colorTables();
int colorIndexToRgb15(uint8_t index);
uint8_t colorRgb15ToIndex(int rgb15);
uint8_t colorIntensity(uint32_t intensity, uint8_t index);  // 0x10000: the colour itself
uint8_t colorBlendAdd(uint8_t a, uint8_t b);
uint8_t colorBlendMultiply(uint8_t a, uint8_t b);
int colorIsEntryUsed(uint8_t index);
ColorPaletteView colorGetTablePalette();
void colorSetTablePalette(ColorPaletteView palette);
void colorSetTableEntry(int index, int red, int green, int blue);
void colorGetTableEntry(int index, int& red, int& green, int& blue);

// Sixteen rows of 256: rows 1 to 7 mix the colour into each palette entry, rows 8 to 15 are the
// colour itself from its own brightness to white. They follow the tables when these change.
using ColorShadeTable = std::array<uint8_t, 4096>;
const ColorShadeTable* colorShadeTableGet(uint8_t color);  // null without memory
void colorShadeTableRelease(uint8_t color);

int colorSetMmx(int on);  // whether the processor has it
