// The windows over the screen: a stack of rectangles, each with its own 8-bit picture.
//
// Drawing goes into a window's picture; winsysWindowDraw and its kin copy what of it can be seen
// to the screen. Window 0 is the screen itself, one colour below everything. Ids are handed out
// smallest first and again at once when a window is gone, so whoever needs a window after a
// callback keeps a Ref to it. An operation on an unknown id does nothing.
//
// winsysStart and winsysExit start and end the whole window system, input and fonts included.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "Wbx/draw.h"
#include "Wbx/pixelbuffer.h"
#include "Wbx/rects.h"
#include "Wbx/scheme.h"
#include "Wbx/windowdraw.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct WinsysButton;
struct MenuBar;

enum class WindowFlag : uint32_t {
    startFlags = 0x1,   // takes over the flags given to winsysStart
    neverRaised = 0x2,  // winsysWindowShow leaves it where it is
    topLayer = 0x4,     // above every window without this flag
    hidden = 0x8,
    modal = 0x10,        // keeps the mouse and the menu keys from the windows below
    transparent = 0x20,  // colour 0 shows what lies below, see winsysSetWindowDrawHook
    noRaise = 0x40,      // a press does not raise it
    draggable = 0x80,    // a press beside the buttons drags it
    aligned = 0x100,     // its left edge stays on a multiple of 4
};
using WindowFlags = Flags<WindowFlag>;

// What the flags of winsysStart ask for, beside what they mean for windows.
enum class WinsysStartFlag : uint32_t { backBuffer = 0x1, input = 0x200 };
using WinsysStartFlags = Flags<WinsysStartFlag>;

struct WinsysWindow : Referable {
    int id = 0;
    WindowFlags flags;
    Rect rect;  // on the screen
    int width = 0, height = 0;
    int fillColor = 0;  // a palette index or colorFill
    int textureX = 0, textureY = 0;
    PixelBuffer buffer;                                  // the screen window has none
    std::vector<std::unique_ptr<WinsysButton>> buttons;  // oldest first
    WinsysButton* hotButton = nullptr;                   // the mouse is over it
    WinsysButton* pressedButton = nullptr;               // pressed and not yet released
    std::unique_ptr<MenuBar> menuBar;
    DrawCopy drawFunc = drawCopyTransparent;

    WinsysWindow();
    ~WinsysWindow();
};

constexpr int maxWindows = 50;  // the screen window included

enum WinsysError {
    winsysOk = 0,
    winsysNoVideoMode = 1,
    winsysNoMemory = 2,
    winsysNoFont = 3,
    winsysAlreadyStarted = 4,
    winsysNotStarted = 5,
    winsysWindowTooBig = 6,
    winsysNoDatabase = 7,
    winsysModeStopped = 8,
    winsysSecondInstance = 9,
    winsysNoTitle = 10,
    winsysNoInput = 11,
};

// A setter of Wbx/video.h: 0, or -1 when the mode could not be set.
using VideoModeSetter = int (*)();

// Each gives 0 or a WinsysError.
[[nodiscard]] int winsysStart(VideoModeSetter setter, WinsysStartFlags flags);
[[nodiscard]] int winsysChangeVideoMode(VideoModeSetter setter);
void winsysExit();
int winsysIsRunning();

// The new window's id, or -1. It can be seen from the next refresh on.
int winsysWindowCreate(int x, int y, int width, int height, int color, WindowFlags flags);
void winsysWindowDelete(int id);
void winsysWindowShow(int id);
void winsysWindowHide(int id);
void winsysWindowMove(int id, int x, int y);
// Moves the window with the mouse until its button is up.
void winsysDragWindow(int id);

void winsysWindowDraw(int id);
void winsysWindowDrawRect(int id, const Rect& area);  // in window pixels

// Puts a window's part of a screen rectangle on the screen, or into a picture whose origin and
// width are those of the rectangle.
void winsysRefreshRect(WinsysWindow& window, const Rect& area, uint8_t* target);
void winsysRefreshScreenRect(const Rect& area);
// The same for all windows above the given one.
void winsysRefreshAbove(int id, const Rect& area);
// Redraws what lies under the mouse pointer, on the screen or into a picture of its size.
void winsysRedrawUnderCursor(uint8_t* target);

WinsysWindow* winsysWindowFind(int id);
uint8_t* winsysWindowGetBuffer(int id);
int winsysWindowGetWidth(int id);
int winsysWindowGetHeight(int id);
int winsysWindowGetRect(int id, Rect& out);
int winsysWindowAt(int x, int y);

void winsysSetBackgroundColor(int color);
// On: windows are put together in the back buffer, and transparent ones show what lies below.
void winsysSetWindowDrawHook(int on);
void winsysSetWindowDrawFunc(int id, DrawCopy function);

// Offers the mouse to the windows from the top down: an event value, or -1.
int winsysProcessButtons();

// The windows in drawing order, the screen window first.
int winsysWindowCount();
WinsysWindow* winsysWindowAtPosition(int position);

// How the colour module reads its files.
void* winsysFileOpenHook(std::string_view name, uint32_t flags);
size_t winsysFileReadHook(void* file, void* buffer, size_t count);
void winsysFileCloseHook(void* file);
