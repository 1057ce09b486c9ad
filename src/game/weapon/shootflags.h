// How weapons are named: one of a ship's five weapon groups, and any of its four firing arcs.
#pragma once

#include "base/flags.h"

#include <cstdint>

enum class Shoot : uint32_t {
    primary = 0x1,  // the beams
    secondary = 0x2,
    heavy = 0x4,
    heavy2 = 0x8,
    special = 0x10,
    fore = 0x20,
    aft = 0x40,
    port = 0x80,
    starboard = 0x100,
};
using ShootFlags = Flags<Shoot>;

constexpr ShootFlags shootTorpedoes{Shoot::secondary, Shoot::heavy, Shoot::heavy2};
constexpr ShootFlags shootAllGroups = ShootFlags::fromWord(0x1f);
constexpr ShootFlags shootAllArcs = ShootFlags::fromWord(0x1e0);

constexpr ShootFlags shootGroup(int group) { return ShootFlags::fromWord(0x1u << group); }
// Arcs are 0 fore, 1 aft, 2 port, 3 starboard.
constexpr ShootFlags shootArc(int arc) { return ShootFlags::fromWord(0x20u << arc); }

// The lowest group that is named, or -1.
constexpr int shootFirstGroup(ShootFlags flags) {
    for (int group = 0; group < 5; ++group)
        if (flags.hasAny(shootGroup(group))) return group;
    return -1;
}
