#include "game/bridge/sensorstatic.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/renderer.h"
#include "game/core/clock.h"
#include "game/ship/ship.h"
#include "Wbx/color.h"
#include "Wbx/video.h"

#include <bit>

struct SensorStatic {
    bool running = false;
    std::optional<uint32_t> until;  // game time
    int kind = 0;
};

namespace {

enum StaticKind { black = 1, darker = 2, torn = 4, snow = 8, snowRows = 16, allKinds = 63 };
constexpr float clearAbove = 0.66f, heavyUpTo = 0.33f, neverFrom = 0.75f;

ProgramState<DecorRandom> chance;

struct Area {
    uint8_t* pixels;
    int width, height, pitch;

    std::span<uint8_t> row(int y) const { return {pixels + y * pitch, static_cast<size_t>(width)}; }
};

// From black up to white.
std::array<uint8_t, 8> greys() {
    std::array<uint8_t, 8> colors;
    const uint8_t white = colorRgb15ToIndex(0x7fff);
    for (int k = 0; k < 8; ++k)
        colors[static_cast<size_t>(k)] =
            colorIntensity(static_cast<uint32_t>((k - 7) * 65536 / 7 + 65536), white);
    return colors;
}

void darken(const Area& area, int levels) {
    const uint8_t white = colorRgb15ToIndex(0x7fff);
    const ColorShadeTable* const table = colorShadeTableGet(white);
    if (!table) return;
    for (int y = 0; y < area.height; ++y)
        for (uint8_t& pixel : area.row(y))
            pixel = (*table)[static_cast<size_t>((chance->next() & levels) * 256 + pixel)];
    colorShadeTableRelease(white);
}

void tear(const Area& area, bool heavy) {
    std::array<int, 8> steps;
    for (int& step : steps) step = (heavy ? 5 : 3) - (chance->next() & (heavy ? 15 : 7));
    for (int y = 0, offset = 0; y < area.height; ++y) {
        offset += steps[static_cast<size_t>(chance->next() & 7)];
        const auto row = area.row(y);
        const int shift = std::min(std::abs(offset), area.width);
        if (offset > 0)
            std::fill(row.begin(), std::shift_right(row.begin(), row.end(), shift), 0);
        else
            std::fill(std::shift_left(row.begin(), row.end(), shift), row.end(), 0);
    }
}

// In a view that is only a part of its window, the darkest flakes let the picture through.
template <class Put>
void letItSnow(const Area& area, int rowStep, int levels, Put put) {
    const auto colors = greys();
    for (int y = 0; y < area.height; y += rowStep)
        for (int x = 0; x < area.width; ++x)
            if (const int level = chance->next() & levels; area.pitch == area.width || level > 2)
                put(x, y, colors[static_cast<size_t>(level)]);
}

void snowOnScreen(const Area& area, int levels) {
    const BufferAccess screen(lockColour);
    const Camera* const camera = cameraGetCurrent();
    if (!screen || !camera) return;
    const auto fit = [](int value, int size, int grid) { return value * size / grid; };
    const int left = camera->screenXScaled, top = camera->screenYScaled;
    const int width = fit(area.width, screen.width(), 640);
    letItSnow({nullptr, width, fit(area.height, screen.height(), 480),
               area.pitch == area.width ? width : 0},
              3, levels, [&](int x, int y, uint8_t color) {
                  if (screen.contains(left + x, top + y))
                      screen.row(top + y)[left + x] = screenColor16[color];
              });
}

void draw(const Area& area, int kind, bool heavy) {
    const int levels = heavy ? 7 : 3;
    const auto put = [&area](int x, int y, uint8_t color) {
        area.pixels[y * area.pitch + x] = color;
    };
    if (kind == black)
        for (int y = 0; y < area.height; ++y) std::ranges::fill(area.row(y), 0);
    if (kind == darker) darken(area, levels);
    if (kind == torn) tear(area, heavy);
    if (kind == snow) letItSnow(area, 1, levels, put);
    if (kind == snowRows && d3d_IsActive()) return snowOnScreen(area, levels);
    if (kind == snowRows) letItSnow(area, 3, levels, put);
}

int pickKind(int mask) {
    if (std::has_single_bit(static_cast<unsigned>(mask))) return mask;
    for (;;)
        if (const int kind = 1 << chance->next() % 6; mask & kind) return kind;
}

}  // namespace

bool shipDrawSensorStatic(Ship* ship, uint8_t* pixels, int width, int height, int pitch,
                          int kindMask, float factor, int burstMs) {
    kindMask &= allKinds;
    if (kindMask == 0 || !ship->sensors) return false;
    if (!ship->sensorStatic) ship->sensorStatic = std::make_shared<SensorStatic>();
    SensorStatic& burst = *ship->sensorStatic;
    const float clarity = resourceGetEffectiveEfficiency(ship->sensors) * factor;
    if (clarity > clearAbove) return false;

    const uint32_t now = clockGetGameTimeMs();
    if (!burst.running) {
        if (chance->next() >= static_cast<int>((1 - clarity / neverFrom) * 32767)) return false;
        burst = {true, {}, pickKind(kindMask)};
        if (burstMs > 0) burst.until = now + static_cast<uint32_t>(chance->next() % burstMs);
    }
    if (burst.until && static_cast<int32_t>(now - *burst.until) >= 0)
        burst.running = false;
    else
        draw({pixels, width, height, pitch}, burst.kind, clarity <= heavyUpTo);
    return true;
}
