#include "tools/art/layouts.h"

#include <algorithm>

namespace make {
namespace {

// The halves of space, and what two of them have in common.
constexpr float far = 1000;
constexpr Box ahead(float z) { return {{-far, -far, z}, {far, far, far}}; }
constexpr Box behind(float z) { return {{-far, -far, -far}, {far, far, z}}; }
constexpr Box above(float y) { return {{-far, y, -far}, {far, far, far}}; }
constexpr Box below(float y) { return {{-far, -far, -far}, {far, y, far}}; }
constexpr Box rightOf(float x) { return {{x, -far, -far}, {far, far, far}}; }
constexpr Box leftOf(float x) { return {{-far, -far, -far}, {x, far, far}}; }

Box operator&(Box a, const Box& b) {
    for (int axis = 0; axis < 3; axis++) {
        a.low[axis] = std::max(a.low[axis], b.low[axis]);
        a.high[axis] = std::min(a.high[axis], b.high[axis]);
    }
    return a;
}

const Layout layouts[] = {
    {.model = "vcru",
     .bow = {0, 0, 77},
     .stern = {0, 0, -81},
     .port = {-50, 0, 14},
     .starboard = {50, 0, 14},
     .top = {0, 52, 16, 7},
     .bottom = {0, 56, 20, 7},
     .parts = {ahead(88), rightOf(58), leftOf(-58), above(34), behind(-86) & rightOf(20),
               behind(-86) & leftOf(-20)}},
    {.model = "acru",
     .bow = {0, -6, 92},
     .stern = {0, 12, -88},
     .port = {-16, 0, 16},
     .starboard = {16, 0, 16},
     .top = {0, 84, 50, 5.5f},
     .bottom = {0, 84, 50, 5.5f},
     .parts = {ahead(96), above(48), rightOf(20) & below(-8), leftOf(-20) & below(-8),
               rightOf(14) & behind(-60), leftOf(-14) & behind(-60)}},
    {.model = "ncru",
     .bow = {0, -9, 64},
     .stern = {0, 4, -77},
     .port = {-36, 3, 24},
     .starboard = {36, 3, 24},
     .top = {24, 6, -30, 6},
     .bottom = {0, 32, -6, 7},
     .parts = {ahead(68), rightOf(60), leftOf(-60), above(19) & rightOf(-9) & leftOf(9),
               behind(-75) & rightOf(3) & leftOf(20), behind(-75) & leftOf(-3) & rightOf(-20)}},
    {.model = "dcru",
     .bow = {8, 0, 61},
     .stern = {2, 18, -69},
     .port = {-28, 0, 36},
     .starboard = {46, -6, 4},
     .top = {33, 6, -42, 8},
     .bottom = {27, 6, -42, 8},
     .parts = {ahead(70), above(44), rightOf(46), leftOf(-28), below(-21), behind(-80)}},
    {.model = "ccru",
     .bow = {0, -9, 76},
     .stern = {0, 12, -95},
     .port = {-53, -8, -10},
     .starboard = {53, -8, -10},
     .top = {0, 34, -6, 5.5f},
     .bottom = {0, 24, -16, 5.5f},
     .parts = {ahead(80), rightOf(54), leftOf(-54), above(27), below(-26), behind(-99)}},
    {.model = "mcru",
     .bow = {0, 6, -27},
     .stern = {0, 2, -118},
     .port = {-86, 4, -14},
     .starboard = {86, 4, -14},
     .top = {77, 10, -22, 5},
     .bottom = {0, -68, -104, 6},
     .parts = {ahead(14) & rightOf(0), ahead(14) & leftOf(0), rightOf(93), leftOf(-93),
               above(28) & behind(-100), behind(-117) & below(14)}},
    {.model = "vfig", .bow = {0, -5, 80}},
    {.model = "cfre",
     .bow = {0, -10, 106},
     .top = {0, 104, 68, 7},
     .bottom = {0, 104, 68, 7},
     .parts = {ahead(110), above(30), rightOf(12) & ahead(14) & behind(55),
               leftOf(-12) & ahead(-26) & behind(14), rightOf(12) & ahead(-66) & behind(-26),
               behind(-110)}},
    {.model = "vbas",
     .bow = {0, 12, 80},
     .stern = {0, 12, -80},
     .port = {-80, 12, 0},
     .starboard = {80, 12, 0},
     .top = {61, 16, -16, 6},
     .bottom = {55, 14, -14, 5},
     .parts = {ahead(90), behind(-90), rightOf(90), leftOf(-90), above(60), below(-56)}},
    {.model = "probe", .bow = {0, 0, 28}},
    {.model = "core"},
};

}  // namespace

const Layout* findLayout(std::string_view model) {
    const auto found = std::ranges::find(layouts, model, &Layout::model);
    return found == std::end(layouts) ? nullptr : found;
}

}  // namespace make
