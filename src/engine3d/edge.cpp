#include "engine3d/edge.h"

#include <cstdlib>
#include <utility>

namespace {

constexpr int32_t one = 0x10000;
constexpr int32_t mostIntensity = 2 * one, cappedIntensity = 130416;

constexpr int32_t EdgePoint::*varying[] = {&EdgePoint::x, &EdgePoint::depth, &EdgePoint::u,
                                           &EdgePoint::v, &EdgePoint::intensity};

int32_t product(int64_t a, int64_t b) { return static_cast<int32_t>(a * b >> 16); }

EdgePoint turned(EdgePoint point) {
    std::swap(point.x, point.y);
    return point;
}

}  // namespace

void edgeStepY(const EdgePoint& start, const EdgePoint& end, EdgePoint& out, EdgePoint& step,
               int y) {
    const int64_t height = int64_t{end.y} - start.y;
    const int64_t toMiddle = int64_t{y} * one - start.y + one / 2;
    out = start;
    step = {};
    for (const auto field : varying) {
        const int64_t change = int64_t{end.*field} - start.*field;
        if (std::abs(height) >= one) {
            step.*field = product(change, (int64_t{1} << 32) / height);
            out.*field += product(toMiddle, step.*field);
        } else if (std::abs(height) > 255) {  // within one line
            out.*field += product((toMiddle << 16) / height, change);
        }
    }
    if (out.intensity > mostIntensity) out.intensity = cappedIntensity;
    if (out.intensity < 0) out.intensity = 0;
}

void edgeStepX(const EdgePoint& start, const EdgePoint& end, EdgePoint& out, EdgePoint& step,
               int x) {
    edgeStepY(turned(start), turned(end), out, step, x);
    out = turned(out);
    step = turned(step);
}
