// The six peoples' colours: each has one hull, one light and one look of its screens.
#pragma once

#include "tools/paint/canvas.h"

namespace make {

struct People {
    char letter;
    std::string_view name;
    Ink plates, shadedPlates, trim;  // the hull
    Ink light;                       // windows' tint, drives, decals
    Ramp panel, accent;              // of its screens: what lies there, and what matters
};

inline constexpr People peoples[] = {
    {'v', "Varkesh", ink(0x8FA3B8), ink(0x5A6C82), ink(0xC9D3DC), ink(0xFFB547), Ramp::steel,
     Ramp::amber},
    {'a', "Allumbrine", ink(0xDDE1E2), ink(0xB4BDC3), ink(0xF8FAF8), ink(0x6FE3FF), Ramp::teal,
     Ramp::cyan},
    {'n', "Nolvari", ink(0x7C8A54), ink(0x4C5A3A), ink(0xB59A58), ink(0xB6F04F), Ramp::moss,
     Ramp::green},
    {'d', "Dask", ink(0x83483E), ink(0x4A2D2A), ink(0xA08272), ink(0xFF5A45), Ramp::rust,
     Ramp::red},
    {'c', "Crysand", ink(0xC9A868), ink(0x94773F), ink(0xEBD9A4), ink(0xFFE79A), Ramp::clay,
     Ramp::sand},
    {'m', "Morivanth", ink(0x564468), ink(0x2C2438), ink(0x8A6AA6), ink(0xDB84FF), Ramp::dusk,
     Ramp::violet},
};

const People& peopleOf(char letter);

}  // namespace make
