// Scroll bars and sliders, made of pictures: a track with a thumb, and two arrows.
//
// A device lies in the current named window, in its pixels. Its owner calls scrollDevMouse once a
// frame and scrollDevKey with each polled code. Arrows and keys step at once, and repeat after half
// a second. A callback may free the device.
#pragma once

#include "Wbx/handle.h"

#include <cstdint>
#include <functional>
#include <string_view>

struct ScrollDevice;
void scrollDevFree(ScrollDevice* device);
using ScrollDevicePtr = Handle<ScrollDevice, scrollDevFree>;

// A part of the current named window that is to be cleared, or shown. Unless told otherwise,
// devices use these two.
using DeviceRectCallback = std::function<void(int x, int y, int width, int height)>;
void deviceEraseBlack(int x, int y, int width, int height);
void deviceRefresh(int x, int y, int width, int height);
bool deviceMouseIsDown();  // the left button

// The keys that a device takes; only lists search.
enum DeviceKeys : int {
    deviceArrowKeys = 1,
    devicePageKeys = 2,
    deviceHomeEnd = 4,
    deviceSearch = 8
};
enum ScrollFlag : int {
    scrollVertical = 1,
    scrollTransparent = 2,
    scrollToEnds = 4,  // a click on an end of the track goes there, and not only a page further
};

[[nodiscard]] ScrollDevicePtr scrollDevNew();
void scrollDevSetRect(ScrollDevice* device, int x, int y, int width, int height);  // the track
void scrollDevSetFlags(ScrollDevice* device, int flags);

// Pictures are copied, and may be null. A new thumb forgets the position: it is -1 until set.
void scrollDevSetUpArrow(ScrollDevice* device, const uint8_t* normal, const uint8_t* pressed, int x,
                         int y, int width, int height, int pitch);
void scrollDevSetDownArrow(ScrollDevice* device, const uint8_t* normal, const uint8_t* pressed,
                           int x, int y, int width, int height, int pitch);
void scrollDevSetThumb(ScrollDevice* device, const uint8_t* image, int width, int height,
                       int pitch);
struct ScrollArrowFiles {
    std::string_view pressed, normal;  // an empty name leaves that picture
    int x = 0, y = 0;
};
void scrollDevLoadImages(ScrollDevice* device, const ScrollArrowFiles& first,
                         const ScrollArrowFiles& second, std::string_view thumb);

// An empty callback leaves the one before. `erase` draws the track under the thumb.
void scrollDevSetCallbacks(ScrollDevice* device, std::function<void(int position)> changed,
                           DeviceRectCallback erase, DeviceRectCallback refresh);
// For a press on any part of the device, and its end.
void scrollDevSetArrowCallbacks(ScrollDevice* device, std::function<void()> pressed,
                                std::function<void()> released);
ScrollDevice* scrollDevCurrent();  // the one whose callbacks run
void scrollDevSetUserData(ScrollDevice* device, void* data);
void* scrollDevGetUserData(const ScrollDevice* device);

void scrollDevSetRange(ScrollDevice* device, int highest, int page);  // positions begin at 0
void scrollDevSetPage(ScrollDevice* device, int page);
void scrollDevSetLimits(ScrollDevice* device, int lowest, int highest);  // -1: none
// Tells of a change and draws it. A disabled device ignores it.
void scrollDevSetPos(ScrollDevice* device, int position);
// Only moves the thumb, of a disabled device too.
void scrollDevShowPos(ScrollDevice* device, int position);
int scrollDevGetPos(const ScrollDevice* device);
bool scrollDevStep(ScrollDevice* device, int delta);  // whether it moved; once in 62 ms

bool scrollDevMouse(ScrollDevice* device);  // false: it is disabled, or has nowhere to go
bool scrollDevKey(ScrollDevice* device, int key, int accepted);  // whether it moved
void scrollDevDraw(ScrollDevice* device);                        // track and thumb
void scrollDevDrawArrows(ScrollDevice* device, bool firstPressed, bool secondPressed);
void scrollDevEnable(ScrollDevice* device);
void scrollDevDisable(ScrollDevice* device);

bool scrollDevIsHeld(const ScrollDevice* device);  // by the mouse, on any part, now
bool scrollDevThumbHeld(const ScrollDevice* device);
bool scrollDevArrowHeld(const ScrollDevice* device);  // the last press was on an arrow or the track
