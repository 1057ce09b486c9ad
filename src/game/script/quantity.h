// How far, fast or long: a number of a script, as the game can reckon with it.
#pragma once

#include "game/script/program.h"

#include <algorithm>
#include <cmath>
#include <optional>

// An int or a float, cut off far beyond the edge of any star system. Nothing for any other value,
// nor for a float that is no number.
inline std::optional<float> scriptQuantity(const ScriptValue& value) {
    constexpr float farthest = 1e8f;
    if (!value.isInt() && !value.isFloat()) return {};
    const float given = value.isInt() ? static_cast<float>(value.number()) : value.fraction();
    if (std::isnan(given)) return {};
    return std::clamp(given, -farthest, farthest);
}
