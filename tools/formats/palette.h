// The 256 colours that all our pictures share, and the file "color.pal" that tells the game of
// them.
//
// Entry 0 is transparent, entry 1 is the hole through which the scene shows: nothing is ever
// matched to either. Eight ramps of sixteen steps follow, and seven more of eighteen for what
// hulls, planets and explosions need.
#pragma once

#include "base/reader.h"

#include <array>
#include <bitset>

namespace make {

struct Colour {
    uint8_t r = 0, g = 0, b = 0;
    bool operator==(const Colour&) const = default;
};

using Palette = std::array<Colour, 256>;

void putColour(ByteWriter&, Colour);  // red, green, blue

constexpr uint8_t transparent = 0, hole = 1;

// The darkest step of each ramp. The first eight run from black to near white in sixteen steps;
// the others leave out black and have eighteen.
enum class Ramp : uint8_t {
    grey = 2,
    blue = 18,
    amber = 34,
    cyan = 50,
    green = 66,
    red = 82,
    violet = 98,
    sand = 114,
    steel = 130,
    teal = 148,
    rust = 166,
    moss = 184,
    fire = 202,
    dusk = 220,
    clay = 238,
};

constexpr uint8_t shade(Ramp ramp, int step) {
    const int last = ramp < Ramp::steel ? 15 : 17;
    return static_cast<uint8_t>(static_cast<int>(ramp) + (step < 0      ? 0
                                                          : step > last ? last
                                                                        : step));
}

const Palette& sharedPalette();

// Finds the nearest colour of a palette in one look-up.
class Matcher {
public:
    using Entries = std::bitset<256>;

    Matcher(const Palette&, const Entries& without);

    uint8_t operator()(int r5, int g5, int b5) const {
        return nearest[static_cast<size_t>(r5 << 10 | g5 << 5 | b5)];
    }

    const Bytes& table() const { return nearest; }

private:
    Bytes nearest;
};

// "color.pal": the palette, and the tables that the game would have to compute without them. No
// colour is ever replaced by an unmatched one.
Bytes packColours(const Palette&, const Matcher::Entries& unmatched = {});
Bytes packSharedColours();

}  // namespace make
