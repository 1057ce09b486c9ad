// Scroll bars, made of pictures.
#pragma once

#include <cstdint>
#include <functional>

struct ScrollDevice;
// A part of the current named window that is to be cleared, or shown.
using DeviceRectCallback = std::function<void(int x, int y, int width, int height)>;

ScrollDevice* scrollDevNew();
void scrollDevFree(ScrollDevice* device);
void scrollDevSetRect(ScrollDevice* device, int x, int y, int width, int height);
void scrollDevSetFlags(ScrollDevice* device, int flags);  // 1: vertical, 2: transparent
void scrollDevSetCallbacks(ScrollDevice* device, std::function<void(int position)> changed,
                           DeviceRectCallback erase, DeviceRectCallback refresh);
void scrollDevSetUpArrow(ScrollDevice* device, const uint8_t* normal, const uint8_t* pressed, int x,
                         int y, int width, int height, int pitch);
void scrollDevSetDownArrow(ScrollDevice* device, const uint8_t* normal, const uint8_t* pressed,
                           int x, int y, int width, int height, int pitch);
void scrollDevSetThumb(ScrollDevice* device, const uint8_t* image, int width, int height,
                       int pitch);
void scrollDevSetRange(ScrollDevice* device, int highest, int page);
void scrollDevSetPos(ScrollDevice* device, int position);
