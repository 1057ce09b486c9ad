// For what a station redraws less often than it polls.
#pragma once

#include "game/core/clock.h"

class Interval {
public:
    explicit Interval(double realSeconds) : seconds_(realSeconds) {}

    // True the first time, and then whenever the interval has passed since it was last true.
    bool isDue() {
        if (clockGetRealTime() - last_ < seconds_) return false;
        last_ = clockGetRealTime();
        return true;
    }

private:
    double seconds_, last_ = 0;
};
