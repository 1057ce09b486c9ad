// The colours of the head-up display: 102 rows of 256 intensities, which the layout fills.
//
// Pictures, texts and single pixels are all drawn through a row, in pixels of the screen. Row 0
// draws nothing.
#pragma once

#include "engine3d/rleimage.h"

#include <string>
#include <string_view>

constexpr int hudFont = 110;

enum HudRow : int {
    hudHidden = 0,
    hudAlarm = 2,
    hudTorpedoRange = 3,
    hudHeavyRange = 4,
    hudDestroyed = 5,
    hudReady = 6,
    hudPlain = 7,
    hudWarning = 8,
    hudCaution = 9,
    hudShieldFull = 10,  // to 29, almost empty
    hudCharged = 31,     // to 38, empty
    hudCharging = 39,    // to 46
    hudRunning = 47,     // three cycles of eight rows
    hudRunningStrong = 55,
    hudCloaked = 63,
    hudSpeedWanted = 71,
    hudSpeed = 72,
    hudSpeedPower = 73,
    hudMenu = 74,
    hudMenuCurrent = 75,
    hudSystemBest = 82,  // to 101, worst
};
int hudCycle(int firstRow);  // runs through eight rows, twenty a second
// By the share that is left. The lowest five rows blink.
int hudShieldRow(float share);
int hudSystemRow(float share);

struct HudColor {
    float red = 0, green = 0, blue = 0, alpha = 0;
};
void hudSetBlendColor(const HudColor& color);  // what intensity 0 is, in rows that are set after it
void hudSetColorRow(int row, float red, float green, float blue, float strength);

void hudBlitColorRow(const RleImage& image, int x, int y, int row);
void hudPutPixel(int x, int y, int row, int intensity);
void hudPutCross(int x, int y, int row);  // five bright pixels and four dim ones

// In the present font.
enum class HudAlign { left, right, centre };
int hudTextWidth(std::string_view text);
int hudPrintColored(std::string_view text, int x, int y, int row);
void hudDrawTextInBox(std::string_view text, int x, int y, int width, int row, HudAlign align,
                      bool wrap = false);
// Takes the first line off a text: after its last blank that fits, or in a word that is too wide.
std::string_view hudTakeLine(std::string_view& text, int width, size_t longest);
std::string hudTruncateText(std::string_view text);  // to the width of the multi-display
