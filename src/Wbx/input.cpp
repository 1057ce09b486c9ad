#include "Wbx/input.h"

#include "base/state.h"
#include "platform/clock.h"
#include "platform/sockets.h"
#include "platform/window.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"
#include "Wbx/dialogs.h"
#include "Wbx/dinput.h"
#include "Wbx/entry.h"
#include "Wbx/font.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"
#include "Wbx/notices.h"
#include "Wbx/record.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <deque>
#include <list>
#include <utility>

namespace {

struct Event {
    int code;
    int x, y;  // of the pointer when the event was posted
};
constexpr size_t ringSize = 40;

struct Task {
    InputTask function;
    bool removed = false;   // not called any more
    bool unlinked = false;  // a walk has passed it since: the same function counts as a new task
};

struct Input {
    std::deque<Event> ring;
    int eventX = -1, eventY = -1;
    // A task may poll, and the poll walks the list again: entries go when no walk is open.
    std::list<Task> tasks;
    int walks = 0;
    bool tasksDisabled = false;
    uint32_t taskTime = 0;
    bool paused = false;
    int pauseCode = keyAltP;
    PauseHandler pauseHandler = inputDefaultPauseHandler;
    ActivateCallback activate;
    IdleCallback idle;
    bool quit = false;
};
ProgramState<Input> input;

constexpr uint32_t idleMilliseconds = 20;  // between two looks while in the background

void post(int code) {
    if (input->ring.size() >= ringSize) return;
    Event event{code, 0, 0};
    mouseGetPosition(event.x, event.y);
    input->ring.push_back(event);
}

void dispatch(int code) {
    if (code == eventNone) return;
    if (code == input->pauseCode)
        inputPauseLoop(code);
    else if (code != inputGetScreenshotKey())
        post(code);
    else if (!kbIsRepeated(code))
        winsysScreenshot();
}

void dispatchNext() {
    // To leave one button and to enter the next take the windows a look each.
    if (mouseGetButtons() == 0) dispatch(winsysProcessButtons());
    int code = winsysProcessButtons();
    if (mouseButtonFollows()) {
        dispatch(code);
        mouseUpdate();
        code = winsysProcessButtons();
    }
    // A button goes first; the key waits for a later pass.
    if (code == eventNone) code = winsysDebugWindowKey(kbGetKey());
    dispatch(code);
}

Task* findTask(InputTask function) {
    for (Task& task : input->tasks)
        if (task.function == function && !task.unlinked) return &task;
    return nullptr;
}

void forgetTasks() {
    for (Task& task : input->tasks) task.removed = task.unlinked = true;
    if (input->walks == 0) input->tasks.clear();
}

}  // namespace

int winsysPollInput() {
    inputPumpMessages();
    if (!winsysIsActive()) inputWaitInactive();
    inputService();
    const int code = inputNextEvent();
    if (code == eventNone && mouseGetButtons() & mouseAnyChange) {
        mouseGetPosition(input->eventX, input->eventY);
        return eventMouse;
    }
    return winsysMenuKey(code);
}

void inputService() {
    inputRunBackgroundTasks();
    if (inputRecordUpdate() != 3) mouseUpdate();
    dispatchNext();
}

void inputPostEvent(int code) { dispatch(code); }

int inputNextEvent() {
    if (input->ring.empty()) return eventNone;
    const Event event = input->ring.front();
    input->ring.pop_front();
    input->eventX = event.x;
    input->eventY = event.y;
    return event.code;
}

void inputFlushEvents() { input->ring.clear(); }

void inputGetEventMouse(int& x, int& y) {
    x = input->eventX;
    y = input->eventY;
}

void inputRequestQuit() { input->quit = true; }
bool inputQuitRequested() { return input->quit; }

bool inputAddBackgroundTask(InputTask function) {
    if (Task* task = findTask(function)) {
        task->removed = false;
        return false;
    }
    input->tasks.push_front({function});
    return true;
}

bool inputRemoveBackgroundTask(InputTask function) {
    Task* task = findTask(function);
    if (task) task->removed = true;
    return task != nullptr;
}

void inputRunBackgroundTasks() {
    if (input->paused || input->tasksDisabled) return;
    input->taskTime = tickCount();
    ++input->walks;
    for (Task& task : input->tasks) {
        if (task.removed)
            task.unlinked = true;
        else
            task.function(0);
    }
    if (--input->walks == 0) input->tasks.remove_if([](const Task& task) { return task.unlinked; });
}

void inputEnableBackgroundTasks() { input->tasksDisabled = false; }
void inputDisableBackgroundTasks() { input->tasksDisabled = true; }
uint32_t inputGetTaskTime() { return input->taskTime; }

void inputSetPauseKey(int code, PauseHandler handler) {
    input->pauseCode = code;
    input->pauseHandler = handler ? std::move(handler) : inputDefaultPauseHandler;
}

int inputPauseLoop(int code) {
    if (std::exchange(input->paused, true)) return 0;
    const int window = input->pauseHandler(code);
    while (winsysPollInput() != keyEscape && !inputQuitRequested()) frameWait();
    input->paused = false;
    winsysWindowDelete(window);
    return 0;
}

int inputDefaultPauseHandler(int) {
    constexpr std::string_view text = "Paused", button = "Done";
    const FontFunctions& font = fontCurrent();
    const int width = font.stringWidth(text) + 32, height = 3 * font.lineHeight() + 16;
    const int window =
        winsysWindowCreate((ScreenRect.x2 - width - ScreenRect.x1 + 1) / 2,
                           (ScreenRect.y2 - height - ScreenRect.y1 + 1) / 2, width, height,
                           colorFill, {WindowFlag::topLayer, WindowFlag::modal});
    if (window == -1) return -1;
    winsysWindowDrawBorder(window);
    font.print({winsysWindowGetBuffer(window), width, height, width, 16, 8}, text, width - 16,
               colorRgb15ToIndex(31 << 10));
    winsysButtonAddText(window, (width - font.stringWidth(button) - 16) / 2,
                        height - font.lineHeight() - 14, -1, -1, -1, keyEscape, button, {});
    winsysWindowDraw(window);
    return window;
}

void inputSetActivateCallback(ActivateCallback callback) { input->activate = std::move(callback); }
const ActivateCallback& inputGetActivateCallback() { return input->activate; }
void inputSetIdleCallback(IdleCallback callback) { input->idle = std::move(callback); }
const IdleCallback& inputGetIdleCallback() { return input->idle; }

void inputPumpMessages() {
    if (winsysIsActive() && !kbIsDisabled()) {
        for (KeyChange key; dinputReadKey(key);) kbDirectInputKey(key);
        kbRepeatKeys();
    }
    Window::get().pump();
    Sockets::get().pump();
}

void inputWaitInactive() {
    if (input->idle && input->idle()) return;
    if (input->activate) input->activate(0);
    mouseUpdate();  // without the focus: it forgets what is pressed
    while (!winsysIsActive() && !inputQuitRequested()) {
        Window::get().waitMessage(idleMilliseconds);
        inputPumpMessages();
        if (input->idle) input->idle();
    }
    if (input->activate) input->activate(1);
}

int inputInit(int) {
    if (dinputInit() != 1 || kbInit() == -1 || mouseInit() == -1) return -1;
    inputReacquire();
    forgetTasks();
    inputFlushEvents();
    input->eventX = input->eventY = -1;
    input->tasksDisabled = input->paused = false;
    inputSetPauseKey(keyAltP, nullptr);
    inputSetScreenshotKey(keyAltC, nullptr);
    return 0;
}

void inputExit() {
    inputRemoveKeyboardHook();
    mouseExit();
    kbExit();
    dinputRelease();
    forgetTasks();
}

int inputReacquire() {
    inputSetKeyboardHook(1);
    kbResetRepeat();
    return 0;
}

void inputRemoveKeyboardHook() {
    if (inputHasKeyboardHook()) inputSetKeyboardHook(0);
}

uint32_t inputWait(uint32_t milliseconds) {
    const uint32_t start = tickCount();
    while (timerElapsed(start) < milliseconds && !inputQuitRequested()) {
        inputRunBackgroundTasks();
        if (!inputIsPlayingBack()) mouseUpdate();
        dispatchNext();
        frameWait();
    }
    return timerElapsed(start);
}

void timerWait(uint32_t milliseconds) {
    const uint32_t start = tickCount();
    for (uint32_t passed; (passed = timerElapsed(start)) < milliseconds;)
        sleepMilliseconds(milliseconds - passed);
}

uint32_t timerDiff(uint32_t a, uint32_t b) { return a < b ? 0x7FFFFFFF : a - b; }
uint32_t timerElapsed(uint32_t start) { return timerDiff(tickCount(), start); }
