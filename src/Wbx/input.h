// The input poll: the one call that every loop makes once a pass.
//
// It handles the window's messages, waits while the program is in the background, runs the
// background tasks, newest first (the game's tick is one of them), moves the mouse, and turns at
// most one button action or one key into an event. Events are returned in order, from a ring.
//
// Tasks and button procedures may poll again. Loops that wait for the player end when
// inputQuitRequested() says so, and call frameWait() (platform/window.h) once a pass.
#pragma once

#include "Wbx/screenshot.h"

#include <cstdint>
#include <functional>

// An event is a character (1 to 255), a key without one (0x100 and its scan code), or the value of
// a button or menu. These two are no events:
constexpr int eventNone = -1;
constexpr int eventMouse = -2;  // nothing waits, but a mouse button was pressed or released

constexpr int keyEscape = 27;
constexpr int keyAltP = 0x119;
constexpr int keyAltC = 0x12E;

int winsysPollInput();
void inputService();  // the middle of the poll: tasks, mouse, one event into the ring
void inputPostEvent(int code);
int inputNextEvent();  // from the ring, without a poll
void inputFlushEvents();
void inputGetEventMouse(int& x, int& y);  // where the pointer was at the last event

// One request to quit for the whole program. Every loop that waits ends on it as if cancelled.
void inputRequestQuit();
bool inputQuitRequested();

using InputTask = void (*)(int flags);
// False when the task was there already; a removal that was pending is then forgotten.
bool inputAddBackgroundTask(InputTask task);
// It is not called again. False when there is no such task.
bool inputRemoveBackgroundTask(InputTask task);
void inputRunBackgroundTasks();
void inputEnableBackgroundTasks();
void inputDisableBackgroundTasks();
uint32_t inputGetTaskTime();  // when the tasks last ran

// Gives the id of the window that it opened, or -1.
using PauseHandler = std::function<int(int code)>;
void inputSetPauseKey(int code, PauseHandler handler);  // -1: no key pauses
int inputPauseLoop(int code);
int inputDefaultPauseHandler(int code);

// Called with 0 when the program loses the focus, and 1 when it has it again.
using ActivateCallback = std::function<void(int active)>;
void inputSetActivateCallback(ActivateCallback callback);
const ActivateCallback& inputGetActivateCallback();
// Called again and again while the program is in the background. With true, a poll that begins
// there doesn't wait for the focus.
using IdleCallback = std::function<bool()>;
void inputSetIdleCallback(IdleCallback callback);
const IdleCallback& inputGetIdleCallback();
void inputPumpMessages();
void inputWaitInactive();

[[nodiscard]] int inputInit(int unused = 0);  // 0, or -1
void inputExit();
int inputReacquire();
void inputRemoveKeyboardHook();

// Runs tasks and collects events for so many milliseconds.
uint32_t inputWait(uint32_t milliseconds);
void timerWait(uint32_t milliseconds);
// 0x7FFFFFFF when the first time is below the second.
uint32_t timerElapsed(uint32_t start);
uint32_t timerDiff(uint32_t a, uint32_t b);
