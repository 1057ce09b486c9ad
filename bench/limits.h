// A benchmark prints each figure beside its limit, and fails when it misses one.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string>

namespace bench {

class Limits {
public:
    void atMost(const std::string& what, double figure, double limit) {
        tell(what, figure, "at most", limit, figure <= limit);
    }
    void atLeast(const std::string& what, double figure, double limit) {
        tell(what, figure, "at least", limit, figure >= limit);
    }
    // That what was measured has really happened.
    void require(const std::string& what, bool holds) {
        if (!holds) std::printf("MISSED: %s\n", what.c_str());
        missed_ = missed_ || !holds;
    }
    int exitCode() const { return missed_ ? 1 : 0; }

private:
    void tell(const std::string& what, double figure, const char* kind, double limit, bool met) {
        std::printf("%s: %.4g (%s %.4g)%s\n", what.c_str(), figure, kind, limit,
                    met ? "" : " MISSED");
        missed_ = missed_ || !met;
    }

    bool missed_ = false;
};

inline double milliseconds(const std::chrono::steady_clock::time_point& since) {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - since)
        .count();
}

// The shortest time of so many runs, in milliseconds: other programs may be running.
template <class Work>
double bestOf(int runs, Work work) {
    double best = 1e30;
    for (int i = 0; i < runs; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, milliseconds(start));
    }
    return best;
}

}  // namespace bench
