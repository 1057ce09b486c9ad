// The difference code of a movie's compressed sound. The encoder reads it too.
#pragma once

#include <cstdint>
#include <iterator>

// What a byte adds to the last sample.
inline int16_t rlvSoundDifference(uint8_t code) {
    static constexpr int16_t from44[] = {
        47,     51,     56,     61,     66,     72,    79,    86,    94,    102,   112,
        122,    133,    145,    158,    173,    189,   206,   225,   245,   267,   292,
        318,    348,    379,    414,    452,    493,   538,   587,   640,   699,   763,
        832,    908,    991,    1081,   1180,   1288,  1405,  1534,  1673,  1826,  1993,
        2175,   2373,   2590,   2826,   3084,   3365,  3672,  4008,  4373,  4772,  5208,
        5683,   6202,   6767,   7385,   8059,   8794,  9597,  10472, 11428, 12471, 13609,
        14851,  16206,  17685,  19298,  21060,  22981, 25078, 27367, 29864, 32589, -29973,
        -26728, -23186, -19322, -15105, -10503, -5481, -1,    1};
    static_assert(std::size(from44) == 129 - 44);
    if (code > 128) return static_cast<int16_t>(-rlvSoundDifference(static_cast<uint8_t>(-code)));
    return code < 44 ? code : from44[code - 44];
}
