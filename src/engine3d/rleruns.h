// How the drawers walk through a run-length image.
#pragma once

#include "engine3d/rleimage.h"

#include <cstring>

inline constexpr uint32_t transparentRun = 0x80000000u;

// Calls use(x, y, count, pixels) for every opaque run.
template <class Use>
void forEachRun(const RleImage& image, Use use) {
    size_t at = 0;
    const size_t end = image.data.size();
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width && at + 4 <= end;) {
            uint32_t word;
            std::memcpy(&word, &image.data[at], 4);
            at += 4;
            const auto count = static_cast<int>(word & ~transparentRun);
            if (!(word & transparentRun)) {
                use(x, y, count, &image.data[at]);
                at += (static_cast<size_t>(count) + 3) & ~size_t{3};
            }
            x += count;
        }
    }
}
