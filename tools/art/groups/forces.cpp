// What the player feels in a force-feedback stick. The game knows the effects by their place.
#include "tools/formats/forces.h"

#include "tools/art/group.h"

namespace make {
namespace {

constexpr uint32_t ms = 1000;
constexpr ForceCondition centring{.positive = 3500, .negative = 3500, .deadBand = 300};

using enum ForceKind;
// clang-format off
constexpr NamedForce forces[] = {
    {"Recoil", {.kind = sawtoothDown, .duration = 200 * ms, .directionY = -1, .magnitude = 3500,
                .period = 40 * ms, .attackTime = 80 * ms, .attackLevel = 8000, .fadeTime = 100 * ms}},
    {"Blast", {.kind = constant, .duration = 250 * ms, .directionY = -1, .magnitude = 10000,
               .fadeTime = 200 * ms}},
    {"Rumble", {.kind = sine, .duration = 1200 * ms, .directionX = 1, .magnitude = 8000,
                .period = 90 * ms, .fadeTime = 1000 * ms}},
    {"Resistance", {.kind = spring, .axes = {centring, centring}}},
    {"Breakdown", {.kind = triangle, .duration = 3000 * ms, .directionX = 1, .directionY = 1,
                   .magnitude = 5000, .period = 450 * ms, .fadeTime = 1500 * ms}},
    {"Held", {.kind = sine, .directionY = 1, .magnitude = 2500, .period = 160 * ms,
              .attackTime = 500 * ms}},
    {"Shaken", {.kind = square, .duration = 400 * ms, .directionX = 1, .magnitude = 9000,
                .period = 70 * ms, .fadeTime = 200 * ms}},
};
// clang-format on

}  // namespace

Made makeGroup(const fs::path&) { return Files{{"zr.ffe", packForces(forces)}}; }

}  // namespace make
