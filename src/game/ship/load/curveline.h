// The text of a curve, the same in a ship's definition and in the defaults for all ships:
//
//     [y|n:] plow: olow: phigh: ohigh: lgndry: crew: dhigh: mdhigh[: ooff]
#pragma once

#include "game/ship/load/shipdefaults.h"

#include <optional>
#include <span>
#include <string_view>

struct CurveText {
    ResourceFunctionParams params;  // not prepared; what is missing is 0
    size_t numberCount = 0;
};
CurveText curveParse(std::span<const std::string_view> fields);
std::optional<CurveScope> curveParseScope(std::string_view word);

// A system's three curves: output, charge rate, maximum charge.
inline constexpr std::array resourceCurves{&Resource::outputParams, &Resource::chargeRateParams,
                                           &Resource::maxChargeParams};
