// Named windows: the game's two-dimensional screens.
//
// Sixteen windows have names, one of them is current, and nearly every operation acts on that one:
// a screen selects its window, draws into it and refreshes it once at the end. Names are compared
// without letter case. Deleting the current window leaves none current until another is selected.
//
// Results are 1 and 0, or an index and -1.
#pragma once

#include "game/screen/namedbuttons.h"
#include "game/screen/regions.h"
#include "Wbx/windows.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

constexpr int namedWindowCount = 16;

struct NamedWindow {
    std::string name;   // at most 31 characters
    int windowId = -1;  // of the window system; -1: the slot is free
    int width = 0, height = 0;
    std::vector<std::unique_ptr<Region>> regions;  // empty places are used again
    int openRegion = -1;                           // the one being built
    std::vector<std::unique_ptr<NamedButton>> buttons;
    int textX = 0, textY = 0;  // the text cursor, in window pixels
    int color = 0;
    WindowFlags flags;
    float scaleX = 1, scaleY = 1;  // from the units of its screen's design to pixels

    bool live() const { return windowId != -1; }
    int pixelsX(int x) const { return static_cast<int>(static_cast<float>(x) * scaleX); }
    int pixelsY(int y) const { return static_cast<int>(static_cast<float>(y) * scaleY); }
};

void nwinForgetWindows();  // all slots are free, as before the first window

int nwinCreate(std::string_view name, int x, int y, int width, int height, int color,
               WindowFlags flags);
int nwinDelete(std::string_view name);
// Moves and sizes a window; its picture, buttons and regions follow. 0, or -1.
int nwinResize(std::string_view name, int x, int y, int width, int height);
// The same, and from now on coordinates given to the window are those of its old size.
int nwinScale(std::string_view name, int x, int y, int width, int height);

int nwinSelect(int index);
int nwinSelectByName(std::string_view name);
// Selects a window until nwinPopSelect goes back to the one that was current.
int nwinPushSelect(std::string_view name);
int nwinPopSelect();
int nwinGetCurrent();
int nwinExists(std::string_view name);
const char* nwinGetName();
int nwinGetWbxId();
int nwinGetWbxIdOf(int index);
uint8_t* nwinGetBuffer();

// The current window, or null; any slot by its index; the live window backed by a window.
NamedWindow* nwinCurrentWindow();
NamedWindow* nwinGetWindow(int index);
NamedWindow* nwinFindByWbxId(int windowId);

int nwinShow();
int nwinHide();
int nwinRefresh();
int nwinRefreshRect(int left, int top, int right, int bottom);
int nwinRefreshRectOf(int index, int left, int top, int right, int bottom);
void nwinRedrawAbove(int index, const Rect& area);
int nwinGetWidth();
int nwinGetHeight();
int nwinGetX();
int nwinGetY();
int nwinGetRect(Rect& out);
int nwinContainsPoint(int x, int y);
int nwinScreenWidth();
int nwinScreenHeight();
void nwinSetScreenSize(int width, int height);

int nwinFill(float red, float green, float blue);
int nwinFillRect(int x, int y, int width, int height, float red, float green, float blue);

// The palette index nearest to a colour; parts outside 0 to 1 are brought into it.
int nwinColorIndex(float red, float green, float blue);
int nwinColor15(float red, float green, float blue);  // five bits each

// ---- Hooks of the game, see nwinSetHooks ----

struct NamedWindowHooks {
    std::function<void(int index, std::string_view name, WindowFlags& flags)> create = {};
    std::function<void(int index, NamedWindow& window)> select = {};
    std::function<void(int index, std::string_view name)> close = {};
    // A picture is about to be copied into the current window.
    std::function<void(int index, NamedWindow& window, const uint8_t* pixels, int width,
                       int height)>
        display = {};
};
const NamedWindowHooks& nwinHooks();
// Each hook that is given takes the place of the one before.
void nwinSetHooks(NamedWindowHooks hooks);

// Counts up whenever a region of any window is deleted: a walk over regions ends when it changed
// during a callback.
uint32_t nwinRegionGeneration();
void nwinRegionsChanged();
