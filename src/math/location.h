// A place in the galaxy: three triples (x, y, z) at growing resolution.
#pragma once

#include <array>

struct Location {
    using Triple = std::array<int, 3>;
    Triple quadrant{};  // always 0, 0, 0
    Triple sector{};    // 0 to 3
    Triple system{};    // 0 to 31
    friend bool operator==(const Location&, const Location&) = default;
};
