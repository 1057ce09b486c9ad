#include "tools/paint/loudness.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace make {
namespace {

constexpr double rate = sampleRate;
constexpr size_t hop = sampleRate / 10, hopsInBlock = 4;

double powerOf(float lufs) { return std::pow(10, (double{lufs} + 0.691) / 10); }
float lufsOf(double power) {
    return power > 0 ? std::max(inaudible, float(10 * std::log10(power) - 0.691)) : inaudible;
}

// The ear's two filters: a head, which lifts the treble, and deafness to the lowest notes.
class Ear {
public:
    double hear(double in) { return low_.run(head_.run(in)); }

private:
    struct Filter {
        double b0, b1, b2, a1, a2, one = 0, two = 0;
        double run(double in) {
            const double out = b0 * in + one;
            one = b1 * in - a1 * out + two;
            two = b2 * in - a2 * out;
            return out;
        }
    };
    static Filter filter(double hertz, double q, double gain, double middle, double top) {
        const double k = std::tan(std::numbers::pi * hertz / rate), norm = 1 + k / q + k * k;
        return {(top + middle * k / q + gain * k * k) / norm, 2 * (gain * k * k - top) / norm,
                (top - middle * k / q + gain * k * k) / norm, 2 * (k * k - 1) / norm,
                (1 - k / q + k * k) / norm};
    }

    static constexpr double lift = 1.584864701130855;  // 4 dB
    Filter head_ = filter(1681.974450955533, 0.7071752369554196, 1, 1.258720930232562, lift);
    Filter low_ = filter(38.13547087602444, 0.5003270373238773, 0, 0, 1);
};

}  // namespace

std::vector<float> toWave(const Samples& samples) {
    std::vector<float> wave;
    for (const int16_t sample : samples) wave.push_back(float(sample) / 32768);
    return wave;
}

std::vector<float> loudnessOverTime(std::span<const float> wave, int channels) {
    const auto sides = static_cast<size_t>(channels);
    const size_t frames = wave.size() / sides;
    std::vector<double> hops(std::max(frames / hop, hopsInBlock));
    for (size_t side = 0; side < sides; ++side) {
        Ear ear;
        for (size_t i = 0; i < std::min(frames, hops.size() * hop); ++i) {
            const double heard = ear.hear(double{wave[i * sides + side]});
            hops[i / hop] += heard * heard * (sides == 1 ? 2 : 1);
        }
    }
    std::vector<float> blocks;
    for (size_t i = 0; i + hopsInBlock <= hops.size(); ++i)
        blocks.push_back(lufsOf(std::accumulate(&hops[i], &hops[i] + hopsInBlock, 0.0) /
                                double(hop * hopsInBlock)));
    return blocks;
}

float loudnessOfAll(std::span<const float> overTime) {
    const auto meanAbove = [overTime](float gate) {
        double sum = 0;
        int count = 0;
        for (const float lufs : overTime)
            if (lufs > gate) sum += powerOf(lufs), ++count;
        return count ? lufsOf(sum / count) : inaudible;
    };
    return meanAbove(std::max(inaudible, meanAbove(inaudible) - 10));
}

float loudnessOf(std::span<const float> wave, int channels, Heard heard) {
    const std::vector<float> overTime = loudnessOverTime(wave, channels);
    return heard == Heard::asWhole ? loudnessOfAll(overTime) : std::ranges::max(overTime);
}

float loudnessOf(const Samples& samples, int channels, Heard heard) {
    return loudnessOf(toWave(samples), channels, heard);
}

Samples atLoudness(float lufs, const Samples& samples, int channels, Heard heard) {
    return atLoudness(lufs, toWave(samples), channels, heard);
}

Samples atLoudness(float lufs, std::vector<float> wave, int channels, Heard heard) {
    constexpr float knee = 0.6f, room = 0.38f;
    const auto bent = [](float value) {
        const float size = std::abs(value);
        return size > knee ? std::copysign(knee + room * std::tanh((size - knee) / room), value)
                           : value;
    };
    // Bending takes some of the loudness away, so the gain is found by trying.
    std::vector<float> out(wave.size());
    float gain = 1, step = 64;
    for (int i = 0; i < 20; ++i, step = std::sqrt(step)) {
        std::ranges::transform(wave, out.begin(), [&](float value) { return bent(value * gain); });
        gain *= loudnessOf(out, channels, heard) < lufs ? step : 1 / step;
    }
    Samples samples;
    for (const float value : out) samples.push_back(int16_t(std::lround(value * 32767)));
    return samples;
}

}  // namespace make
