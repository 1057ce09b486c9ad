#include "game/core/estimates.h"

#include <cmath>

double gammaQuotient(double a, double b) {
    if (a == 0) return -1;
    // Lanczos' series for the logarithm of gamma(a + 1).
    constexpr double coefficients[] = {76.18009173,  -86.50532033,  24.01409822,
                                       -1.231739516, 0.00120858003, -0.00000536382};
    const double x = a;
    const double t = x + 5.5 - (x + 0.5) * std::log(x + 5.5);
    double sum = 1;
    for (int k = 0; k < 6; ++k) sum += coefficients[k] / (x + k + 1);
    return b / std::exp(std::log(2.50662827465 * sum) - t);
}

float locationDistance(const Location& a, const Location& b) {
    constexpr float quadrant = 128, sector = 32;  // in systems
    float sum = 0;
    for (size_t axis = 0; axis < 3; ++axis) {
        const float way = quadrant * static_cast<float>(a.quadrant[axis] - b.quadrant[axis]) +
                          sector * static_cast<float>(a.sector[axis] - b.sector[axis]) +
                          static_cast<float>(a.system[axis] - b.system[axis]);
        sum += way * way;
    }
    return std::sqrt(sum) * 5 / 32 * 3.26f;
}
