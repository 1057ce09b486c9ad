// List boxes.
#pragma once

#include "game/screen/scrolldevice.h"

#include <functional>
#include <span>
#include <string>

struct ListDevice;

ListDevice* listDevNew();
void listDevFree(ListDevice* device);
void listDevSetRect(ListDevice* device, int x, int y, int width, int height);
void listDevSetFlags(ListDevice* device, int flags);  // 1: items are wrapped
void listDevSetCallbacks(ListDevice* device, std::function<void(int item)> select,
                         DeviceRectCallback erase, DeviceRectCallback refresh);
void listDevSetScrollCb(ListDevice* device, std::function<void(int top)> callback);
void listDevSetCursorCb(ListDevice* device, std::function<void(int item)> callback);
void listDevSetItems(ListDevice* device, std::span<const std::string> items, int font, int spacing,
                     int color, int selectedColor);
int listDevSelect(ListDevice* device, int item);
int listDevSetTop(ListDevice* device, int item);
int listDevMaxTop(const ListDevice* device);  // how many items fit, counted from the last
