#include "tools/formats/sound.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace make {
namespace {

class BitPen {
public:
    void put(uint32_t value, int bits) {
        for (int i = 0; i < bits; i++) {
            if (used % 8 == 0) out.push_back(0);
            if (value >> i & 1) out.back() |= static_cast<uint8_t>(1 << used % 8);
            used++;
        }
    }
    Bytes take() { return std::move(out); }

private:
    Bytes out;
    size_t used = 0;
};

// One band of samples, each a multiple of the block's step.
void putBlock(BitPen& pen, std::span<const int16_t> samples, size_t rows, int bits) {
    constexpr int silence = 0, narrowest = 3;

    int peak = 0;
    for (const int16_t sample : samples) peak = std::max(peak, std::abs(int{sample}));
    const int most = (1 << (bits - 1)) - 1;
    const int step = bits == 16 ? 1 : std::max(1, (peak + most - 1) / most);
    int width = narrowest;
    while (width < bits && peak / step > (1 << (width - 1)) - 1) width++;

    pen.put(static_cast<uint32_t>(width - 1), 4);
    pen.put(static_cast<uint32_t>(step), 16);
    pen.put(static_cast<uint32_t>(peak == 0 ? silence : width), 5);
    if (peak == 0) return;
    const int limit = 32767 / step, lowest = -(1 << (width - 1));
    for (size_t i = 0; i < rows; i++) {
        const int sample = i < samples.size() ? samples[i] : 0;
        const int value = step == 1
                              ? sample
                              : std::clamp(static_cast<int>(std::lround(double(sample) / step)),
                                           std::max(-limit, lowest), std::min(limit, -lowest - 1));
        pen.put(static_cast<uint32_t>(value - lowest), width);
    }
}

}  // namespace

Bytes packCompressed(const Samples& samples, int channels, int bits) {
    constexpr size_t rows = 512;

    BitPen pen;
    pen.put(0x032897, 24);
    pen.put(1, 8);
    pen.put(static_cast<uint32_t>(samples.size()), 32);
    pen.put(static_cast<uint32_t>(channels), 16);
    pen.put(sampleRate, 16);
    pen.put(0, 4);  // one band, which needs no filter
    pen.put(rows, 12);
    const std::span<const int16_t> all = samples;
    for (size_t at = 0; at < all.size(); at += rows) {
        putBlock(pen, all.subspan(at, std::min(rows, all.size() - at)), rows, bits);
    }
    return pen.take();
}

Bytes packWave(const Samples& stereo) {
    const auto size = static_cast<uint32_t>(stereo.size() * 2);
    ByteWriter file;
    file.text("RIFF");
    file.u32le(36 + size);
    file.text("WAVEfmt ");
    for (const uint32_t word :
         {16u, 1u | 2u << 16, uint32_t{sampleRate}, uint32_t{sampleRate} * 4, 4u | 16u << 16})
        file.u32le(word);
    file.text("data");
    file.u32le(size);
    for (const int16_t sample : stereo) file.u16le(static_cast<uint16_t>(sample));
    return std::move(file.data);
}

}  // namespace make
