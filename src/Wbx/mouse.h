// The mouse pointer, which the library draws itself, and the mouse's buttons.
//
// The mouse is read only while the pointer is shown and not frozen. What it does comes in steps: a
// movement, or a change of its buttons where the pointer then was. The windows look at each, and
// there is no more than one change in an input poll.
//
// Who puts something else under the pointer tells it here: another screen, other buttons, a box
// that comes or goes. Clicks that were meant for what was there are for nobody: those that no
// window has seen yet, and the second of a double click.
#pragma once

#include "Wbx/rects.h"

#include <cstdint>

enum MouseButtonBits {
    mouseLeftPress = 0x1,  // or held for another 250 ms
    mouseRightPress = 0x2,
    mouseLeftHeld = 0x4,
    mouseRightHeld = 0x8,
    mouseLeftRelease = 0x10,
    mouseRightRelease = 0x20,
    mouseAnyChange = 0x33,
};

[[nodiscard]] int mouseInit();  // 0, or -1
void mouseExit();

void mouseUpdate();
void mouseMove(int dx, int dy, int rawButtons);  // bit 0 left, bit 1 right

// An image of palette indices, which stays the caller's. Null: the library's own pointer.
int mouseSetShape(const uint8_t* image, int width, int height, int stride, int hotX, int hotY,
                  uint8_t transparent);
int mouseGetShape(const uint8_t*& image, int& width, int& height, int& stride, int& hotX, int& hotY,
                  uint8_t& transparent);
// Frames of width x height bytes, one after another.
int mouseSetAnimatedShape(const uint8_t* frames, int frameCount, int firstFrame, int width,
                          int height, int hotX, int hotY, uint8_t transparent, int interval);
int mouseGetAnimatedShape(const uint8_t*& frames, int& frameCount, int& width, int& height,
                          int& hotX, int& hotY, uint8_t& transparent, int& interval);
void mouseAnimateTask(int flags);

int mouseShowCursor();
int mouseHideCursor();
void mouseLiftCursor();  // hides it while something is drawn: the player has it all the same
bool mouseIsHidden();
bool mouseIsStarted();
void mouseFreeze();
void mouseUnfreeze();
bool mouseIsFrozen();
void mouseBeginScreen();

void mouseGetPosition(int& x, int& y);
void mouseSetPosition(int x, int y);
void mouseGetHotSpot(int& x, int& y);
void mouseSetHotSpot(int x, int y);
void mouseGetCursorRect(Rect& rect);
int mouseCursorOverlaps(int x1, int y1, int x2, int y2);
int mouseInRect(int x1, int y1, int x2, int y2);

int mouseGetButtons();     // MouseButtonBits
bool mouseIsButtonDown();  // at the last reading, either one

// Reads the mouse as it is now, without moving the pointer; the position has no limits.
void mouseGetRawState(int& x, int& y, int& buttons);

void mouseSetSensitivity(double factor);  // between 0 and 2, else ignored
double mouseGetSensitivity();

uint32_t mouseStillTime();
int mouseTakeStill();

void mouseWasSeen();        // by the windows: the next update may bring the next step
bool mouseButtonFollows();  // the next step is a change where the pointer has just gone
