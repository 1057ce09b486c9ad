// List boxes: lines of text, of which one may be selected.
//
// A list lies in the current named window, which has to begin at the screen's corner. Its owner
// calls listDevMouse once a frame and listDevKey with each polled code, "no key" too. Typing
// searches the items. A callback may free the list, or give it other items.
#pragma once

#include "game/screen/scrolldevice.h"

#include <functional>
#include <span>
#include <string>

struct ListDevice;
void listDevFree(ListDevice* device);
using ListDevicePtr = Handle<ListDevice, listDevFree>;

constexpr int listWrapped = 1;

[[nodiscard]] ListDevicePtr listDevNew();
void listDevSetRect(ListDevice* device, int x, int y, int width, int height);
void listDevSetFlags(ListDevice* device, int flags);
// The items stay the caller's, and have to stay in place. Selection and top become -1.
void listDevSetItems(ListDevice* device, std::span<const std::string> items, int font, int spacing,
                     int color, int selectedColor);
void listDevSetColors(ListDevice* device, int color, int selectedColor);

using ListCallback = std::function<void(int item)>;
// An empty callback leaves the one before.
void listDevSetCallbacks(ListDevice* device, ListCallback select, DeviceRectCallback erase,
                         DeviceRectCallback refresh);
void listDevSetScrollCb(ListDevice* device, ListCallback topChanged);  // to follow the selection
void listDevSetCountCb(ListDevice* device, std::function<void(int shown)> changed);
void listDevSetActivateCb(ListDevice* device, ListCallback commit);  // after a pause in typing
void listDevSetCursorCb(ListDevice* device, ListCallback doubleClick);
void listDevSetDrawDoneCb(ListDevice* device, std::function<void()> pressOutside);
// On: a click on the selected item selects it again, and is never a double click.
void listDevSetKeyNotify(ListDevice* device, bool on);
void listDevSetClickTime(int milliseconds);  // the pause in typing, of all lists

struct ListItemToDraw {
    int window;  // of the window system
    std::string_view text;
    int width, height, x, y;  // the height is what remains of the list
    int color, index;
};
// Draws the items of a wrapped list in its place, and returns the number of lines.
void listDevSetDrawItemCb(ListDevice* device, std::function<int(const ListItemToDraw&)> draw);

void listDevMouse(ListDevice* device);
bool listDevKey(ListDevice* device, int key, int accepted);   // whether the selection moved
bool listDevFlushClick(ListDevice* device);                   // commits now, if that is pending
bool listDevIsBrowsing(const ListDevice* device);             // by keys: a commit is pending
std::string_view listDevTypedPart(const ListDevice* device);  // of the item that typing has found

void listDevRedraw(ListDevice* device);
inline void listDevDraw(ListDevice* device) { listDevRedraw(device); }
bool listDevSetTop(ListDevice* device, int item);                // false: it is the top already
void listDevSetTopLine(ListDevice* device, int item, int line);  // so many lines are hidden
int listDevGetTop(const ListDevice* device);
int listDevMaxTop(const ListDevice* device);  // how many items fit, at the end of the list
int listDevItemLines(const ListDevice* device, int item);

// These scroll the selection into view and draw. All but the first tell the select callback.
bool listDevSelect(ListDevice* device, int item);
bool listDevSelectNotify(ListDevice* device, int item);
bool listDevSelectPrev(ListDevice* device);
bool listDevSelectNext(ListDevice* device);
void listDevClearSelection(ListDevice* device);
int listDevGetSelected(const ListDevice* device);  // -1: none
