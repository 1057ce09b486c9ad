#include "game/ship/show/starfield.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/textureformat.h"
#include "engine3d/viewspace.h"
#include "engine3d/viewstate.h"
#include "math/dvector.h"
#include "math/fastmath.h"
#include "math/vector.h"

#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

namespace {

constexpr int octants = 8, starsPerOctant = 256;
constexpr int stepsPerTurn = 2048, stepsPerQuarter = stepsPerTurn / 4;
constexpr int shades = 32;
constexpr double widestCosine = 0.7;

struct Star {
    Vector direction;
    size_t brightness = 0;
};

struct StarField {
    int left = 0, top = 0, width = 0, height = 0;
    std::vector<Star> stars;
    std::optional<std::array<uint16_t, shades>> colors;
    std::vector<uint16_t> screenToTexture;
};
ProgramState<StarField> field;

double angleOf(int steps) { return steps * 2 * std::numbers::pi / stepsPerTurn; }

// More stars lie near the equator, where there is more sky.
int drawLatitude(bool upperHalf) {
    const double root = std::sqrt((randNext() & 0x3FF) / 1024.0);
    if (upperHalf) return static_cast<int>((0.99999 - root) * stepsPerQuarter);
    return 3 * stepsPerQuarter + static_cast<int>(root * stepsPerQuarter);
}

// Each octant has a seed of its own, so the sky is the same everywhere.
void makeStars() {
    constexpr int quarterOf[] = {0, 1, 3, 2};  // by the signs of x and z
    for (int octant = 0; octant < octants; ++octant) {
        randPushSeed(static_cast<uint32_t>(2 * octant + 11));
        for (int i = 0; i < starsPerOctant; ++i) {
            const double a =
                angleOf(quarterOf[octant % 4] * stepsPerQuarter + (randNext() & 0x1FF));
            const double b = angleOf(drawLatitude(octant < 4));
            const DVector direction{std::cos(b) * std::cos(a), std::sin(b),
                                    std::cos(b) * std::sin(a)};
            field->stars.push_back(
                {vec3dToFloats(direction), static_cast<size_t>((randNext() & 0xF) + 15)});
        }
        randPopSeed();
    }
}

int convert(int pixel, int fromShift, int fromMax, int toShift, int toMax) {
    return fromMax == 0 ? 0 : (pixel >> fromShift & fromMax) * toMax / fromMax << toShift;
}

}  // namespace

void effectsInitTables() {
    const PixelFormat from = d3d_GetPixelFormat(screenFormat), to = d3d_GetPixelFormat(0);
    field->screenToTexture.resize(0x10000);
    int pixel = 0;
    for (uint16_t& texel : field->screenToTexture) {
        texel = static_cast<uint16_t>(
            convert(pixel, from.redShift, from.redMax, to.redShift, to.redMax) |
            convert(pixel, from.greenShift, from.greenMax, to.greenShift, to.greenMax) |
            convert(pixel, from.blueShift, from.blueMax, to.blueShift, to.blueMax) |
            to.alphaMax << to.alphaShift);
        ++pixel;
    }
}

void effectsFreeTables() { *field = {}; }

std::span<const uint16_t> effectsScreenToTexture() { return field->screenToTexture; }

void effectsSetViewport(int left, int top, int width, int height) {
    field->left = left;
    field->top = top;
    field->width = width;
    field->height = height;
}

void effectBuildFadeTable(float red, float green, float blue, float blend) {
    auto& colors = field->colors.emplace();
    for (size_t shade = 0; shade < shades; ++shade) {
        const float grey = static_cast<float>(shade) / (shades - 1) * (1 - blend);
        colors[shade] =
            d3d_MakeColour(blend * red + grey, blend * green + grey, blend * blue + grey);
    }
}

void effectsDrawFrame() {
    const Camera* const camera = cameraGetCurrent();
    if (!camera) return;
    if (field->stars.empty()) makeStars();
    if (!field->colors) effectBuildFadeTable(0, 0, 0, 0);
    const BufferAccess buffer(lockColour);
    if (!buffer) return;
    const ViewPixels view(*camera);
    const Matrix& rotation = polyGetViewMatrix();
    const Vector forward = rotation.row(2);
    for (const Star& star : field->stars) {
        if (vectorDot(star.direction, forward) <= widestCosine) continue;
        const Vector pixel = view.project(rotation * star.direction);
        const int x = fastFloatToInt(pixel.x), y = fastFloatToInt(pixel.y);
        if (x >= 0 && x < field->width && y >= 0 && y < field->height)
            buffer.put(field->left + x, field->top + y, (*field->colors)[star.brightness]);
    }
    cameraInvalidate();
}
