#include "game/hud/noise.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/textureformat.h"
#include "game/core/clock.h"
#include "game/hud/anchor.h"
#include "game/hud/images.h"
#include "game/hud/letterbox.h"

#include <cstring>

namespace {

struct Burst {
    bool on = false;
    double since = 0, period = 0;
};

struct Noise {
    float screenLevel = 0;
    Burst screen;
    std::array<Burst, 8> displays;
    DecorRandom random;
};
MissionState<Noise> noise;

int below(int limit) { return noise->random.next() % limit; }

// How thick the static is in this frame, 1 to 8; less: there is none.
int thickness(Burst& burst, float level) {
    if (!(level * 8 >= 1)) return 0;
    const int full = static_cast<int>(std::min(level, 1.f) * 8);
    if (const double now = clockGetRealTime(); now - burst.since > burst.period)
        burst = {!burst.on, now, below(burst.on ? 10 - full : full) / 5.0};
    return burst.on ? full : full - below(10);
}

void sprinkle(const BufferAccess& screen, int x, int y, int length, int thick) {
    const auto grey = [](float level) { return d3d_MakeColour(level, level, level); };
    const uint16_t greys[] = {grey(0.1f), grey(0.2f), grey(0.3f), grey(0.4f)};
    const int skip = 8 - thick;
    for (int at = noise->random.next() & skip; at < length; at += (noise->random.next() & skip) + 1)
        screen.put(x + at, y, greys[below(4)]);
}

// Calls visit(x, length) for each run of a row that shows, and returns where the next row begins.
template <class Visitor>
const uint8_t* forEachRun(const uint8_t* row, int width, Visitor visit) {
    for (int x = 0; x < width;) {
        uint32_t word;
        std::memcpy(&word, row, sizeof word);
        row += sizeof word;
        const auto length = static_cast<int>(word & 0x7fffffff);
        if (length == static_cast<int>(word)) {
            visit(x, length);
            row += (length + 3) & ~3;
        }
        x += length;
    }
    return row;
}

}  // namespace

void hudSetScreenStaticLevel(float level) { noise->screenLevel = level; }

void hudDrawScreenStatic() {
    const int thick = hudMessagesActive() ? 0 : thickness(noise->screen, noise->screenLevel);
    if (thick < 1) return;
    const BufferAccess screen(lockColour);
    if (!screen) return;
    for (int y = below(10 - thick); y < screen.height(); y += 2 + below(10 - thick))
        sprinkle(screen, 0, y, screen.width(), thick);
}

void hudDrawStaticImage(HudStatic type, int x, int y, float level) {
    const RleImage& shape = hudGetStaticImage(static_cast<int>(type));
    if (!shape) return;
    using enum HudStatic;
    if (type == radar || type == frontRadar || type == targetPanel) x = hudRight(x);
    if (type == centredTargetView || type == gunneryRadar) x = hudCentred(x);
    if (type == targetPanel) y = hudBottom(y);

    const int thick = thickness(noise->displays[static_cast<size_t>(type)], level);
    const BufferAccess screen(lockColour);
    if (thick < 1 || !screen) return;
    const uint8_t* row = shape.data.data();
    for (int r = 0, wait = below(10 - thick); r < shape.height; ++r) {
        row = forEachRun(row, shape.width, [&](int start, int length) {
            if (wait == 0) sprinkle(screen, x + start, y + r, length, thick);
        });
        wait = wait > 0 ? wait - 1 : below(10 - thick) + 1;
    }
}
