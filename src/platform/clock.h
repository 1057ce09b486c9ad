// Time as the machine tells it: milliseconds since program start, a periodic timer, and sleep.
//
// The count begins at 1,000,000 ms, because zero means "never" in many records. The 32-bit form
// wraps after 49 days, so two times are compared by their signed difference.
#pragma once

#include "platform/device.h"

#include <cstdint>
#include <functional>
#include <memory>

// A running timer; destroying it stops it, also from its own callback, without waiting for a call
// that has already begun.
class PeriodicTimer {
public:
    virtual ~PeriodicTimer() = default;
};

class Clock : public MachineDevice<Clock> {
public:
    static Clock& real();
    virtual ~Clock() = default;

    virtual uint64_t microseconds() = 0;
    virtual void sleepMicroseconds(uint64_t duration) = 0;
    // Calls back every so many milliseconds, on a thread of its own. Null when it can't start.
    virtual std::unique_ptr<PeriodicTimer> every(uint32_t milliseconds,
                                                 std::function<void()> callback) = 0;
};

inline uint64_t tickCount64() { return Clock::get().microseconds() / 1000; }
inline uint32_t tickCount() { return static_cast<uint32_t>(tickCount64()); }
inline void sleepMilliseconds(uint32_t duration) {
    Clock::get().sleepMicroseconds(uint64_t{duration} * 1000);
}
