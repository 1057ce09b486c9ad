#include "game/ai/combat/eta.h"

#include <algorithm>

void ETA::addSample(double value, double dt) {
    if (count_ < samples_.size())
        ++count_;
    else
        std::shift_left(samples_.begin(), samples_.end(), 1);
    samples_[count_ - 1] = {value, dt};
}

std::optional<double> ETA::estimate() const {
    double elapsed = 0;
    for (size_t i = 1; i < count_; ++i) elapsed += samples_[i].dt;
    if (elapsed == 0) return {};
    const double newest = samples_[count_ - 1].value;
    const double rate = (samples_[0].value - newest) / elapsed;
    if (!(rate > 0)) return {};
    return newest / rate;
}

ProcessPtr GetMaxETA(NumberCell base, NumberCell limit, NumberCell rate, NumberCell value,
                     NumberCell result) {
    return makeProcess("GetMaxETA", {base, limit, rate, value}, {result}, [=](RProcess&) {
        const double left = limit.get() - value.get();
        result.set(base.get() + (left < 0 ? -0.001 : rate.get() > 0 ? left / rate.get() : 1e30));
        return Status::running;
    });
}

DoubleSeries::Extremes DoubleSeries::MinMax() const {
    if (values.empty()) return {};
    const auto [min, max] = std::ranges::minmax(values);
    return {min, max};
}

double DoubleSeries::Range() const {
    const auto [min, max] = MinMax();
    return max - min;
}
