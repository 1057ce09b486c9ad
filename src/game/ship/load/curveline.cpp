#include "game/ship/load/curveline.h"

#include "base/text.h"
#include "game/ship/load/definitionline.h"

#include <algorithm>

CurveText curveParse(std::span<const std::string_view> fields) {
    using Params = ResourceFunctionParams;
    constexpr std::array order{&Params::plow,  &Params::olow,   &Params::phigh,
                               &Params::ohigh, &Params::lgndry, &Params::crew,
                               &Params::dhigh, &Params::mdhigh, &Params::ooff};
    CurveText curve;
    if (!fields.empty()) {
        const std::string_view first = textTrim(fields[0]);
        curve.params.log = textEqualNoCase(first, "y");
        if (curve.params.log || textEqualNoCase(first, "n")) fields = fields.subspan(1);
    }
    curve.numberCount = std::min(fields.size(), order.size());
    for (size_t i = 0; i < curve.numberCount; ++i)
        curve.params.*order[i] = definitionFloat(fields[i]);
    return curve;
}

std::optional<CurveScope> curveParseScope(std::string_view word) {
    if (textEqualNoCase(word, "NODEONLY")) return CurveScope::NODEONLY;
    if (textEqualNoCase(word, "CHILDRENONLY")) return CurveScope::CHILDRENONLY;
    if (textEqualNoCase(word, "LEAVESONLY")) return CurveScope::LEAVESONLY;
    return {};
}
