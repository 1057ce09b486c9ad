#include "tools/art/insignia.h"

#include "base/text.h"
#include "tools/paint/carving.h"

namespace make {
namespace {

constexpr int radarSize = 72;

uint8_t level(float brightness) { return static_cast<uint8_t>(clamp01(brightness) * 255); }

}  // namespace

Canvas paintFromAbove(const Hull& hull, int size) {
    constexpr int finer = 6;
    constexpr float distance = 4000;
    const auto [low, high] = boundsOf(hull.model);
    const float reach = std::max(high.x - low.x, high.z - low.z) / 2;
    const View view{.pitch = -90,
                    .position = {-(low.x + high.x) / 2, -(low.z + high.z) / 2, distance},
                    .zoom = distance / reach * 0.94f,
                    .sun = {-0.4f, 0.5f, -0.9f},
                    .sky = {0.3f, 0.32f, 0.38f}};
    Canvas large(size * finer, size * finer);
    render(large, hull.model, hull.images, view);
    return large.scaled(size, size);
}

Picture paintRadarPicture(const Hull& hull) {
    constexpr int margin = 9;  // the display draws the shields there
    Canvas ship(radarSize, radarSize);
    ship.copy(paintFromAbove(hull, radarSize - 2 * margin), margin + 1, margin + 1);
    const auto brightness = [](const Ink& c) { return (c.r + c.g + c.b) / 3; };
    const auto covered = [&](int x, int y) {
        return x >= 0 && y >= 0 && x < radarSize && y < radarSize && ship.at(x, y).a > 0.25f;
    };
    // Dark hulls and white ones come out alike.
    float sum = 0, count = 0;
    for (const Ink& pixel : ship.pixels) sum += brightness(pixel) * pixel.a, count += pixel.a;
    const float gain = 0.5f * count / sum;

    Picture picture(radarSize, radarSize);
    for (int y = 0; y < radarSize; y++) {
        for (int x = 0; x < radarSize; x++) {
            if (!covered(x, y)) continue;
            const bool rim = !covered(x - 1, y) || !covered(x + 1, y) || !covered(x, y - 1) ||
                             !covered(x, y + 1);
            picture.at(x, y) = level(rim ? 0.55f + 0.45f * smooth(0.25f, 0.8f, ship.at(x, y).a)
                                         : 0.1f + brightness(ship.at(x, y)) * gain);
        }
    }
    return picture;
}

Picture paintRadarSector(Vector direction) {
    constexpr float middle = radarSize / 2.0f;
    Picture picture(radarSize, radarSize);
    for (int y = 0; y < radarSize; y++) {
        for (int x = 0; x < radarSize; x++) {
            const Vector p{float(x) + 0.5f - middle, 0, middle - float(y) - 0.5f};
            const auto out = float(vectorLength(p));
            if (vectorDot(p, direction) > out * 0.76f)
                picture.at(x, y) = level(cover(std::abs(out - middle + 2) - 1));
        }
    }
    return picture;
}

Canvas paintNamePlate(const People& people, const FontSource& font, std::string_view name,
                      bool underside) {
    constexpr int length = 128, width = 32;
    const std::string text = textUpper(name);
    // A long name is squeezed.
    const int wide = std::max(widthOf(font, text) + 24, 190);
    Canvas written(wide, width + 4, dim(people.shadedPlates, 0.3f));
    written.write(font, (wide - widthOf(font, text)) / 2,
                  (written.height - font.ascent - font.descent) / 2, text, people.light);
    written.bevel(written.all(), dim(people.light, 0.5f), dim(people.light, 0.5f));
    const Canvas lying = written.scaled(length, width);

    Canvas plate(width, length);
    for (int y = 0; y < length; y++)
        for (int x = 0; x < width; x++)
            plate.at(x, y) = lying.at(length - 1 - y, underside ? width - 1 - x : x);
    return plate;
}

}  // namespace make
