// Machines for tests: time that passes only when a test says so, a window and keys that it feeds,
// and a process that records what it was asked.
//
//     FakeInput input;
//     Installed<DirectInput> installed(input);
//     input.press(30);
#pragma once

#include "platform/clock.h"
#include "platform/directinput.h"
#include "platform/process.h"
#include "platform/window.h"

#include <deque>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

class FakeClock : public Clock {
public:
    explicit FakeClock(uint64_t milliseconds = 1'000'000) : now_(milliseconds * 1000) {}

    // Timers call back on the way.
    void advance(uint64_t milliseconds) { sleepMicroseconds(milliseconds * 1000); }
    void set(uint64_t milliseconds) { now_ = milliseconds * 1000; }

    uint64_t microseconds() override;
    void sleepMicroseconds(uint64_t duration) override;
    std::unique_ptr<PeriodicTimer> every(uint32_t milliseconds,
                                         std::function<void()> callback) override;

    bool timersFail = false;
    // Added to the time by each look at it, so that loops that wait for it come to an end.
    uint64_t microsecondsPerRead = 0;

private:
    struct Timer;
    uint64_t now_;
    std::vector<std::shared_ptr<Timer>> timers_;
};

class FakeWindow : public Window {
public:
    // Reported by the next pump.
    void activate(bool active);
    void requestClose();
    // Runs once, at the start of the so-manieth pump from now: 1 is the next.
    void atPump(int count, std::function<void()> action);

    bool setMode(int width, int height) override;
    void show(const ScreenPicture& picture) override;
    void pace() override { ++paces; }
    bool open(std::string_view title) override;
    void close() override { opened = false; }
    bool isOpen() override { return opened; }
    void setTitle(std::string_view text) override { title = text; }
    void setIcon(std::span<const uint32_t>) override {}
    void pump() override;
    void waitMessage(uint32_t milliseconds) override { sleepMilliseconds(milliseconds); }
    void frameWait() override { sleepMilliseconds(16); }

    bool opened = false, failOpen = false;
    std::string title;
    int width = 0, height = 0;
    int pumps = 0, shown = 0, paces = 0;

private:
    std::deque<WindowEvent> events_;
    std::multimap<int, std::function<void()>> actions_;
};

class FakeInput : public DirectInput {
public:
    void press(uint8_t code) { keys.change(code, true); }
    void release(uint8_t code) { keys.change(code, false); }
    void type(uint8_t code) { press(code), release(code); }
    void move(int dx, int dy) { mouse.move(dx, dy); }
    void buttons(bool left, bool right) { mouse.buttons(left, right); }

    bool open() override;
    void close() override { opened = false; }
    bool acquireKeyboard() override { return keyboardAcquired = focus && opened; }
    bool unacquireKeyboard() override { return std::exchange(keyboardAcquired, false); }
    bool acquireMouse() override;
    bool unacquireMouse() override { return std::exchange(mouseAcquired, false); }
    void holdMouse() override { mouseHeld = true; }
    std::optional<MouseReading> readMouse() override;
    MouseReading forgetClicks() override { return mouse.forgetClicks(); }
    size_t readKeys(std::span<KeyChange> changes) override;
    void flushKeys() override { keys.flush(); }
    int signAt(uint8_t code) override { return signs.contains(code) ? signs.at(code) : 0; }
    bool lockIsOn(LockKey key) override { return keys.lockIsOn(key); }
    void pressKey(uint8_t code) override { type(code); }
    std::optional<JoystickInfo> joystickInfo(int id) override;
    JoystickError readJoystick(int id, JoystickReading& reading) override;
    std::unique_ptr<ForceDevice> openForceDevice() override;

    bool opened = false, failOpen = false;
    bool focus = true;  // devices can be acquired
    bool keyboardAcquired = false, mouseAcquired = false, mouseHeld = false;
    KeyBuffer keys;
    std::map<uint8_t, int> signs;
    MouseBuffer mouse;
    std::optional<MousePlace> place;
    struct Joystick {
        JoystickInfo info;
        JoystickReading reading;
        JoystickError error = JoystickError::none;
    };
    std::map<int, Joystick> joysticks;
    // Null: no device. Otherwise what was asked of it, a line each.
    std::vector<std::string>* forceLog = nullptr;
};

// Thrown by FakeProcess::exit.
struct ProcessExit {
    int code;
};

class FakeProcess : public Process {
public:
    std::string programPath() override { return path; }
    SystemVersion systemVersion() override { return version; }
    std::unique_ptr<NamedLock> lockName(std::string_view name) override;
    [[nodiscard]] bool loadLibrary(Library library) override;
    void freeLibrary(Library library) override { loaded.erase(library); }
    bool errorBox(std::string_view text, std::string_view caption) override;
    void debuggerOutput(std::string_view text) override { debugger += text; }
    [[noreturn]] void exit(int code) override { throw ProcessExit{code}; }
    void onCrash(void (*function)(int)) override { crashFunction = function; }
    void lastWords(int signal) override { crashSignal = signal; }

    std::string path = "C:\\DROMERY\\dromery.exe";
    SystemVersion version;
    using Names = std::set<std::string, std::less<>>;
    // By other programs, or by locks given out; what the game remembers may outlive this machine.
    const std::shared_ptr<Names> heldNames = std::make_shared<Names>();
    std::set<Library> missing, loaded;
    std::vector<std::string> errors;  // "caption: text"
    bool hasBoxes = true;
    std::string debugger;
    void (*crashFunction)(int) = nullptr;
    int crashSignal = 0;
};
