// Estimates of when something will have arrived, and the spread of a series of samples. Only
// manoeuvres that no plan flies at present ask for them.
#pragma once

#include "game/ai/core/process.h"

#include <array>
#include <optional>
#include <vector>

// When a falling value will reach 0, by its last five samples.
class ETA {
public:
    void addSample(double value, double dt);
    std::optional<double> estimate() const;  // nothing unless it falls

private:
    struct Sample {
        double value = 0, dt = 0;
    };
    std::array<Sample, 5> samples_{};  // the oldest first
    size_t count_ = 0;
};

// Keeps writing the base time plus the time in which the value rises to its limit.
ProcessPtr GetMaxETA(NumberCell base, NumberCell limit, NumberCell rate, NumberCell value,
                     NumberCell result);

struct DoubleSeries {
    explicit DoubleSeries(size_t count) : values(count) {}

    struct Extremes {
        double min = 0, max = 0;
    };
    Extremes MinMax() const;
    double Range() const;

    std::vector<double> values;
};
