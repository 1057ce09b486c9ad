// The six peoples' colours: each has one hull, one light and one look of its screens.
#pragma once

#include "tools/canvas.h"

namespace make {

struct People {
    char letter;
    std::string_view name;
    Ink plates, shadedPlates, trim;  // the hull
    Ink light;                       // windows' tint, drives, decals, texts that matter
    Ramp accent;                     // the same light on screens
    Ink panel, panelText;
};

constexpr People peoples[] = {
    {'v', "Varkesh", ink(0x8FA3B8), ink(0x5A6C82), ink(0xC9D3DC), ink(0xFFB547), Ramp::amber,
     ink(0x1B2430), ink(0xFFB547)},
    {'a', "Allumbrine", ink(0xD8DCDE), ink(0xA9B3BA), ink(0xF4F6F4), ink(0x6FE3FF), Ramp::cyan,
     ink(0x0E2A2E), ink(0xF0EBDC)},
    {'n', "Nolvari", ink(0x7C8A54), ink(0x4C5A3A), ink(0xB59A58), ink(0xB6F04F), Ramp::green,
     ink(0x1E2416), ink(0xD2B45E)},
    {'d', "Dask", ink(0x6E3A34), ink(0x3E2626), ink(0x8C7468), ink(0xFF5A45), Ramp::red,
     ink(0x1A1413), ink(0xE08A60)},
    {'c', "Crysand", ink(0xC9A868), ink(0x94773F), ink(0xEBD9A4), ink(0xFFE79A), Ramp::sand,
     ink(0x2B2418), ink(0xFFE79A)},
    {'m', "Morivanth", ink(0x564468), ink(0x2C2438), ink(0x8A6AA6), ink(0xDB84FF), Ramp::violet,
     ink(0x17121F), ink(0xDB84FF)},
};

const People& peopleOf(char letter);

}  // namespace make
