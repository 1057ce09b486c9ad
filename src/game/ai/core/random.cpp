#include "game/ai/core/random.h"

#include "base/state.h"

#include <algorithm>
#include <array>

namespace {

// Two multiplicative generators, combined through a shuffle table.
constexpr int64_t firstModulus = 2147483563, secondModulus = 2147483399;
constexpr size_t tableSize = 32, warmUpSteps = 8;

struct Mixer {
    int64_t first = -1, second = 123456789, last = 0;
    std::array<int64_t, tableSize> table{};

    void stepFirst() { first = first * 40014 % firstModulus; }
    void stepSecond() { second = second * 40692 % secondModulus; }

    void start(int64_t seed) {
        first = second = seed;
        for (size_t i = tableSize + warmUpSteps; i-- > 0;) {
            stepFirst();
            if (i < tableSize) table[i] = first;
        }
        last = table[0];
    }
};

ProgramState<Mixer> generator;

}  // namespace

double RandomUniform(int32_t seed) {
    Mixer& g = *generator;
    if (seed != 0) g.first = seed;
    if (g.first <= 0) g.start(std::max<int64_t>(-g.first, 1));
    g.stepFirst();
    g.stepSecond();

    int64_t& entry = g.table[size_t(g.last / (1 + (firstModulus - 1) / int64_t(tableSize)))];
    g.last = entry - g.second;
    entry = g.first;
    if (g.last < 1) g.last += firstModulus - 1;
    return std::min(double(g.last) * (1.0 / firstModulus), 1 - 0x1p-53);
}
