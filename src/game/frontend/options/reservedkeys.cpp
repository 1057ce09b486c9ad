#include "game/frontend/options/reservedkeys.h"

#include "Wbx/keyboard.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::pair<int, int> ranges[] = {{'0', '9'}, {315, 322}, {340, 347}, {529, 530}};

// By keyboard layout.
constexpr int shiftedDigits[][10] = {
    {33, 64, 35, 36, 37, 94, 38, 42, 40, 41},  {38, 130, 34, 39, 40, 21, 138, 33, 135, 133},
    {33, 34, 21, 36, 37, 38, 47, 40, 41, 61},  {33, 34, 156, 36, 37, 38, 47, 40, 41, 61},
    {33, 34, 250, 36, 37, 38, 47, 40, 41, 61},
};

}  // namespace

bool optionsKeyIsReserved(int code) {
    for (const auto& [first, last] : ranges)
        if (code >= first && code <= last) return true;
    const int layout = kbGetLayout();
    return layout >= 0 && layout < std::ssize(shiftedDigits) &&
           std::ranges::count(shiftedDigits[layout], code) > 0;
}
