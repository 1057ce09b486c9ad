// The keys that move through texts and lists, and how a held one repeats.
#pragma once

#include "platform/clock.h"

#include <cstdint>
#include <utility>

enum EditKey : int {
    editBackspace = 8,
    editEnter = 13,
    editEscape = 27,
    editHome = 327,
    editUp = 328,
    editPageUp = 329,
    editLeft = 331,
    editRight = 333,
    editEnd = 335,
    editDown = 336,
    editPageDown = 337,
    editDelete = 339,
};

// As keyboards of other languages have them.
constexpr bool isAccentedLetter(int code) { return code >= 192 && code <= 255; }

constexpr uint64_t repeatDelayMs = 500;

struct HeldKey {
    // The first event of a hold counts, and later ones after the delay.
    bool counts() {
        if (std::exchange(held, true)) return tickCount64() - since >= repeatDelayMs;
        since = tickCount64();
        return true;
    }

    bool held = false;
    uint64_t since = 0;
};
