#include "platform/fakes.h"

#include "base/text.h"

#include <algorithm>
#include <utility>

struct FakeClock::Timer {
    uint64_t period, due;
    std::function<void()> callback;
    bool stopped = false;
};

uint64_t FakeClock::microseconds() {
    if (microsecondsPerRead > 0) sleepMicroseconds(microsecondsPerRead);
    return now_;
}

void FakeClock::sleepMicroseconds(uint64_t duration) {
    const uint64_t end = now_ + duration;
    for (;;) {
        std::erase_if(timers_, [](const auto& timer) { return timer->stopped; });
        const auto next =
            std::ranges::min_element(timers_, {}, [](const auto& timer) { return timer->due; });
        if (next == timers_.end() || (*next)->due > end) break;
        const std::shared_ptr<Timer> timer = *next;
        now_ = std::max(now_, timer->due);
        timer->due += timer->period;
        timer->callback();
    }
    now_ = std::max(now_, end);
}

std::unique_ptr<PeriodicTimer> FakeClock::every(uint32_t milliseconds,
                                                std::function<void()> callback) {
    if (timersFail) return nullptr;
    struct Handle : PeriodicTimer {
        explicit Handle(std::shared_ptr<Timer> running) : timer(std::move(running)) {}
        ~Handle() override { timer->stopped = true; }
        std::shared_ptr<Timer> timer;
    };
    const uint64_t period = std::max<uint64_t>(milliseconds, 1) * 1000;
    timers_.push_back(std::make_shared<Timer>(Timer{period, now_ + period, std::move(callback)}));
    return std::make_unique<Handle>(timers_.back());
}

void FakeWindow::activate(bool active) { events_.push_back({WindowMessage::activateApp, active}); }
void FakeWindow::requestClose() { events_.push_back({WindowMessage::destroy}); }

void FakeWindow::atPump(int count, std::function<void()> action) {
    actions_.emplace(pumps + count, std::move(action));
}

bool FakeWindow::setMode(int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
    return true;
}

void FakeWindow::show(const ScreenPicture& picture) {
    ++shown;
    width = picture.width;
    height = picture.height;
}

bool FakeWindow::open(std::string_view text) {
    if (failOpen) return false;
    title = text;
    return opened = true;
}

void FakeWindow::pump() {
    ++pumps;
    while (!actions_.empty() && actions_.begin()->first <= pumps) {
        const std::function<void()> action = std::move(actions_.begin()->second);
        actions_.erase(actions_.begin());
        action();
    }
    while (!events_.empty()) {
        const WindowEvent event = events_.front();
        events_.pop_front();
        send(event);
    }
}

bool FakeInput::open() {
    if (opened || failOpen) return false;
    return opened = true;
}

bool FakeInput::acquireMouse() {
    if (!mouseAcquired) mouse.flush();
    return mouseAcquired = focus && opened;
}

std::optional<MouseReading> FakeInput::readMouse() {
    if (!mouseAcquired) return {};
    MouseReading reading = mouse.read();
    reading.place = place;
    return reading;
}

size_t FakeInput::readKeys(std::span<KeyChange> changes) {
    return keyboardAcquired ? keys.read(changes) : 0;
}

std::optional<JoystickInfo> FakeInput::joystickInfo(int id) {
    const auto found = joysticks.find(id);
    if (found == joysticks.end()) return {};
    return found->second.info;
}

JoystickError FakeInput::readJoystick(int id, JoystickReading& reading) {
    const auto found = joysticks.find(id);
    if (found == joysticks.end()) return JoystickError::unplugged;
    if (found->second.error == JoystickError::none) reading = found->second.reading;
    return found->second.error;
}

std::unique_ptr<ForceDevice> FakeInput::openForceDevice() {
    if (!forceLog) return nullptr;
    struct Device : ForceDevice {
        explicit Device(std::vector<std::string>& lines) : log(lines) {}
        ~Device() override { log.push_back("close"); }
        int create(const ForceEffect& effect) override {
            log.push_back(textFormat("create %d", count) + describe(effect));
            return count++;
        }
        bool update(int number, const ForceEffect& effect) override {
            log.push_back(textFormat("update %d", number) + describe(effect));
            return number < count;
        }
        bool start(int number, uint32_t times) override {
            log.push_back(textFormat("start %d times %d", number, static_cast<int>(times)));
            return number < count;
        }
        bool stop(int number) override {
            log.push_back(textFormat("stop %d", number));
            return number < count;
        }
        static std::string describe(const ForceEffect& effect) {
            return textFormat(" gain %u duration %d direction %d,%d magnitude %d", effect.gain,
                              static_cast<int>(effect.duration), effect.directionX,
                              effect.directionY, effect.magnitude);
        }
        std::vector<std::string>& log;
        int count = 0;
    };
    return std::make_unique<Device>(*forceLog);
}

std::unique_ptr<NamedLock> FakeProcess::lockName(std::string_view name) {
    if (!heldNames->emplace(name).second) return nullptr;
    struct Lock : NamedLock {
        Lock(std::shared_ptr<Names> all, std::string_view text)
            : names(std::move(all)), held(text) {}
        ~Lock() override { names->erase(held); }
        std::shared_ptr<Names> names;
        std::string held;
    };
    return std::make_unique<Lock>(heldNames, name);
}

bool FakeProcess::loadLibrary(Library library) {
    if (missing.contains(library)) return false;
    loaded.insert(library);
    return true;
}

bool FakeProcess::errorBox(std::string_view text, std::string_view caption) {
    errors.push_back(std::string(caption) + ": " + std::string(text));
    return hasBoxes;
}
