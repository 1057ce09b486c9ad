#include "tools/paint/plating.h"

#include "base/random.h"

namespace make {
namespace {

class Plates {
public:
    Plates(Canvas& out, const People& look, const PlatingStyle& how)
        : canvas(out), people(look), style(how), random(how.seed * 7919 + 17) {}

    void split(Area area, int depth) {
        const bool wide = area.width > area.height;
        const int longSide = std::max(area.width, area.height);
        const bool small = longSide < 2 * style.smallest;
        if (small || (depth > 4 && random.below(1) < 0.22f)) return plate(area);
        const int cut =
            static_cast<int>(static_cast<float>(longSide) * (0.34f + random.below(0.32f)));
        if (wide) {
            split({area.x, area.y, cut, area.height}, depth + 1);
            split({area.x + cut, area.y, area.width - cut, area.height}, depth + 1);
        } else {
            split({area.x, area.y, area.width, cut}, depth + 1);
            split({area.x, area.y + cut, area.width, area.height - cut}, depth + 1);
        }
    }

private:
    void plate(Area area) {
        const float kind = random.below(1);
        const float tone = 1 + (random.below(1) - 0.5f) * 2 * style.contrast;
        Ink colour = people.plates;
        if (kind < 0.16f) colour = people.shadedPlates;
        if (kind > 0.93f) colour = mix(people.plates, people.trim, 0.7f);
        colour = dim(colour, tone);
        canvas.fill(area, colour);
        // Seams: a dark line below and right, a light one above and left.
        canvas.bevel(area, mix(colour, people.trim, 0.35f), dim(colour, 0.5f));
        const Area inner = area.inset(3);
        if (inner.width < 5 || inner.height < 5) return;
        const float detail = random.below(1);
        if (detail < 0.14f) vent(inner, colour);
        if (detail > 0.84f) hatch(inner, colour);
    }

    void vent(Area area, Ink colour) {
        area.width = std::min(area.width, 12);
        area.height = std::min(area.height, 14);
        canvas.fill(area, dim(colour, 0.55f));
        for (int y = area.y + 1; y < area.bottom(); y += 2) {
            canvas.fill({area.x, y, area.width, 1}, dim(colour, 0.28f));
        }
    }

    void hatch(Area area, Ink colour) {
        const int size = std::min({area.width, area.height, 8});
        const Area box{area.x + static_cast<int>(random.below(float(area.width - size + 1))),
                       area.y + static_cast<int>(random.below(float(area.height - size + 1))), size,
                       size};
        canvas.fill(box, dim(colour, 1.1f));
        canvas.bevel(box, dim(colour, 0.5f), mix(colour, people.trim, 0.4f));
    }

    Canvas& canvas;
    const People& people;
    const PlatingStyle& style;
    DecorRandom random;
};

}  // namespace

Canvas paintPlates(int width, int height, const People& people, const PlatingStyle& style) {
    Canvas canvas(width, height, people.plates);
    const int painted = style.mirrored ? width / 2 : width;
    Plates(canvas, people, style).split({width - painted, 0, painted, height}, 0);
    if (style.mirrored) {
        for (int y = 0; y < height; y++) {
            for (int x = 0; x < width / 2; x++) canvas.at(x, y) = canvas.at(width - 1 - x, y);
        }
    }

    // Wear: stains that run along the hull, bright scratches, and broad changes of tone.
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float stain = noise(x / 9, y / 46, style.seed + 1, 3);
        return Ink{0.02f, 0.02f, 0.03f, smooth(0.5f, 0.85f, stain) * 0.5f};
    });
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float scratch = noise(x / 1.7f, y / 7, style.seed + 2, 2);
        return faded(people.trim, smooth(0.74f, 0.86f, scratch) * 0.32f);
    });
    canvas.paint(canvas.all(), [&](float x, float y) {
        const float broad = noise(x / 70, y / 70, style.seed + 3, 2);
        return Ink{0, 0, 0, smooth(0.45f, 0.8f, broad) * 0.3f};
    });
    return canvas;
}

Canvas paintWindows(int size, const People& people, uint32_t seed) {
    constexpr int pitch = 8;

    DecorRandom random(seed);
    Canvas canvas(size, size, dim(people.shadedPlates, 0.16f));
    const Ink warm = mix(ink(0xFFF2D8), people.light, 0.35f);
    for (int y = 0; y < size; y += pitch) {
        for (int x = 0; x < size; x += pitch) {
            const float lit = random.below(1);
            const Ink colour =
                lit < 0.22f ? dim(people.shadedPlates, 0.3f)
                            : dim(lit > 0.9f ? people.light : warm, 0.6f + 0.4f * random.below(1));
            canvas.fill({x + 2, y + 2, 4, 4}, colour);
        }
    }
    return canvas;
}

}  // namespace make
