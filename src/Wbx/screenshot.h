// A picture of the screen with its windows, when the player presses a key.
#pragma once

#include <cstdint>
#include <functional>
#include <span>

// 8-bit pixels, and 256 colours of three 6-bit values.
using ScreenshotHandler = std::function<int(int width, int height, std::span<const uint8_t> image,
                                            std::span<const uint8_t, 768> palette)>;
void inputSetScreenshotKey(int code, ScreenshotHandler handler);  // null: the writer below
int inputGetScreenshotKey();
void winsysScreenshot();
int inputDefaultScreenshotWriter(int width, int height, std::span<const uint8_t> image,
                                 std::span<const uint8_t, 768> palette);
// The screen's blit hook while a screenshot is taken.
int inputScreenshotCapture(const uint8_t* source, int pitch, int sourceRows, int sourceX,
                           int sourceY, int width, int height, int x, int y);
