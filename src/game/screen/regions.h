// Regions: named polygons in a named window that react to the mouse.
//
// A region is built in steps: nwinRegionBegin, its corners, a name, nwinRegionEnd. Names are
// compared without letter case, and a new region takes the place of an older one of its name.
// Results are 1 and 0 unless said otherwise.
#pragma once

#include "game/screen/mousetarget.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct Region;
using RegionCallback = std::function<void(Region& region, int value, int event)>;

struct RegionPoint {
    int x = 0, y = 0;
};

struct Region : MouseTarget {
    std::vector<RegionPoint> vertices;  // in window pixels; the last one leads back to the first
    // Until the bounds are computed every point lies within them.
    int minX = -2147483647, minY = -2147483647, maxX = 2147483647, maxY = 2147483647;
    int centerX = 0, centerY = 0;
    uint32_t holdTime = 0;       // when a button that is held tells eventHold
    bool hovered = false;        // the pointer is inside
    int buttonState = 0;         // mouse buttons that the region has taken: 1, 2 down, 4, 8 held
    bool enterPending = false;   // eventEnter is still to be told
    bool ignoreButtons = false;  // the pointer came in with a button down
    int flags = 0;
    RegionCallback callback, rightCallback;
    int callbackValue = 0, rightCallbackValue = 0;
    intptr_t userData = 0;
};

std::unique_ptr<Region> regionCreate(int room);
void regionAddPoint(Region* region, int x, int y);
void regionComputeBounds(Region& region);
int regionContainsPoint(const Region* region, int x, int y);
void regionDelete(std::unique_ptr<Region>& region);
void regionAddName(Region* region, std::string_view name);
std::string_view regionGetName(const Region* region);
intptr_t regionGetUserData(const Region* region);
void regionSetUserData(Region* region, intptr_t value);
void regionSetFlags(Region& region, int bits);
int regionGetFlags(const Region& region);

// ---- Regions of the current named window ----

int nwinRegionBegin(int room);
int nwinRegionAddPoint(int x, int y, int scale);
int nwinRegionAddRect(int x1, int y1, int x2, int y2, int scale);
int nwinRegionSetName(std::string_view name);
int nwinRegionEnd();  // the region's index, or -1 when none was being built
int nwinDeleteRegion(std::string_view name);
int nwinDeleteAllRegions();
int nwinRegionExists(std::string_view name);
intptr_t nwinGetRegionData(std::string_view name);
void nwinSetRegionData(std::string_view name, intptr_t value);
int nwinSetRegionFlag(std::string_view name, int bits);
int nwinSetRegionCallback(std::string_view name, RegionCallback callback, int value);
int nwinSetRegionRightCallback(std::string_view name, RegionCallback callback, int value);
int nwinSetRegionProc(std::string_view name, ScriptProgram* program, int enter, int exit, int press,
                      int release);
int nwinSetRegionRightProc(std::string_view name, ScriptProgram* program, int press, int release);

// The first region of that name in the current window, or null.
Region* nwinGetRegion(std::string_view name);
