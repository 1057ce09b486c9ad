#include "Wbx/audiostream.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <span>
#include <vector>

namespace {

constexpr uint32_t signature = 0x032897;
constexpr uint32_t knownVersion = 1;
constexpr size_t largestBlock = size_t(1) << 22;  // a real one has a few thousand values

// Bits come out of the bytes from the lowest up. Behind the end everything is zero.
class BitReader {
public:
    explicit BitReader(AudioStreamRead read) : read_(std::move(read)) {}

    uint32_t peek(int bits) {
        while (held_ < bits) {
            word_ |= uint64_t(nextByte()) << held_;
            held_ += 8;
        }
        return uint32_t(word_ & ((uint64_t(1) << bits) - 1));
    }
    void drop(int bits) {
        word_ >>= bits;
        held_ -= bits;
    }
    uint32_t take(int bits) {
        const uint32_t value = peek(bits);
        drop(bits);
        return value;
    }

private:
    uint8_t nextByte() {
        if (position_ == end_) {
            position_ = 0;
            end_ = std::min(read_(buffer_.data(), buffer_.size()), buffer_.size());
            if (end_ == 0) {
                buffer_.fill(0);
                end_ = buffer_.size();
            }
        }
        return buffer_[position_++];
    }

    AudioStreamRead read_;
    std::array<uint8_t, 512> buffer_{};
    size_t position_ = 0, end_ = 0;
    uint64_t word_ = 0;
    int held_ = 0;
};

// Codes that hold the values of several rows as the digits of one number. A number that has no
// digits of its own stands for the lowest value in every row.
template <int bits, int rows, int base>
constexpr auto makeDigits() {
    std::array<std::array<int8_t, rows>, 1 << bits> table{};
    int codes = 1;
    for (int row = 0; row < rows; ++row) codes *= base;
    for (int code = 0; code < 1 << bits; ++code)
        for (int row = 0, rest = code < codes ? code : 0; row < rows; ++row, rest /= base)
            table[size_t(code)][size_t(row)] = int8_t(rest % base - base / 2);
    return table;
}
constexpr auto threeOfThree = makeDigits<5, 3, 3>();
constexpr auto threeOfFive = makeDigits<7, 3, 5>();
constexpr auto twoOfEleven = makeDigits<7, 2, 11>();

// Codes of different lengths: what the next bits mean, and how many of them that takes.
struct ShortCode {
    int8_t value;
    uint8_t bits;
    uint8_t rows;  // that get the value
};

// The codes of a kind have five bits at most, so a table of 32 answers for each kind. They begin
// with the marks for zeros; the bits behind them pick one of the values.
struct ShortCodeRule {
    bool twoZeros;  // 0 stands for two rows of zero and 01 for one, otherwise 0 for one
    bool nearOne;   // a further mark tells 1 and -1 from the larger values
    int valueBits;
    std::array<int8_t, 8> values;
};

constexpr auto makeShortCodes(const ShortCodeRule& rule) {
    std::array<ShortCode, 32> table{};
    for (int word = 0; word < 32; ++word) {
        int rest = word, used = 0;
        const auto bit = [&rest, &used] {
            const int value = rest & 1;
            rest >>= 1;
            ++used;
            return value;
        };
        ShortCode& code = table[size_t(word)];
        if (!bit()) {
            code = {0, 1, uint8_t(rule.twoZeros ? 2 : 1)};
        } else if (rule.twoZeros && !bit()) {
            code = {0, 2, 1};
        } else if (rule.nearOne && !bit()) {
            const int8_t value = bit() ? 1 : -1;
            code = {value, uint8_t(used), 1};
        } else {
            const int index = rest & ((1 << rule.valueBits) - 1);
            code = {rule.values[size_t(index)], uint8_t(used + rule.valueBits), 1};
        }
    }
    return table;
}
constexpr std::array<int8_t, 8> one = {-1, 1}, two = {-2, -1, 1, 2}, three = {-3, -2, 2, 3},
                                four = {-4, -3, -2, -1, 1, 2, 3, 4};
constexpr auto kind17 = makeShortCodes({true, false, 1, one});
constexpr auto kind18 = makeShortCodes({false, false, 1, one});
constexpr auto kind20 = makeShortCodes({true, false, 2, two});
constexpr auto kind21 = makeShortCodes({false, false, 2, two});
constexpr auto kind23 = makeShortCodes({true, true, 2, three});
constexpr auto kind24 = makeShortCodes({false, true, 2, three});
constexpr auto kind26 = makeShortCodes({true, false, 3, four});
constexpr auto kind27 = makeShortCodes({false, false, 3, four});

}  // namespace

struct AudioStream {
    explicit AudioStream(AudioStreamRead read) : bits(std::move(read)) {}

    bool nextBlock();
    bool decodeBlock();
    bool decodeBand(int band, uint16_t step);
    void unfilter();

    BitReader bits;
    int levels = 0, bands = 0, rows = 0;
    std::vector<int32_t> block;   // row after row
    std::vector<int32_t> filter;  // two words for each column of each level
    uint32_t samplesLeft = 0;
    size_t position = 0, end = 0;  // in the block
};

// Fills one band, a column of the block.
bool AudioStream::decodeBand(int band, uint16_t step) {
    int32_t* out = block.data() + band;
    int left = rows;
    const auto put = [&](int value) {
        // The amplitude wraps at 16 bits, as it did in the tables that encoders were made for.
        *out = int16_t(uint16_t(value * step));
        out += bands;
        --left;
    };
    const auto digits = [&](const auto& table, int width) {
        while (left > 0)
            for (const int value : table[bits.take(width)])
                if (left > 0) put(value);
        return true;
    };
    const auto codes = [&](const std::array<ShortCode, 32>& table) {
        while (left > 0) {
            const ShortCode code = table[bits.peek(5)];
            bits.drop(code.bits);
            for (int row = 0; row < code.rows && left > 0; ++row) put(code.value);
        }
        return true;
    };

    const int kind = int(bits.take(5));
    switch (kind) {
        case 0:
            while (left > 0) put(0);
            return true;
        case 17:
            return codes(kind17);
        case 18:
            return codes(kind18);
        case 19:
            return digits(threeOfThree, 5);
        case 20:
            return codes(kind20);
        case 21:
            return codes(kind21);
        case 22:
            return digits(threeOfFive, 7);
        case 23:
            return codes(kind23);
        case 24:
            return codes(kind24);
        case 26:
            return codes(kind26);
        case 27:
            return codes(kind27);
        case 29:
            return digits(twoOfEleven, 7);
        default:
            break;
    }
    if (kind < 3 || kind > 16) return false;
    while (left > 0) put(int(bits.take(kind)) - (1 << (kind - 1)));
    return true;
}

bool AudioStream::decodeBlock() {
    bits.take(4);  // the width of the amplitudes, which the codes tell as well
    const auto step = uint16_t(bits.take(16));
    for (int band = 0; band < bands; ++band)
        if (!decodeBand(band, step)) return false;
    return true;
}

// Each level halves the columns and doubles the rows, until one column of samples is left.
void AudioStream::unfilter() {
    if (levels == 0) return;
    const int rowsPerPass = std::max(2048 / bands - 2, 1);
    for (int first = 0; first < rows; first += rowsPerPass) {
        int32_t* const slice = block.data() + size_t(first) * size_t(bands);
        int height = std::min(rowsPerPass, rows - first);
        int32_t* state = filter.data();
        for (int columns = bands / 2; columns > 0; columns /= 2) {
            height *= 2;
            for (int column = 0; column < columns; ++column, state += 2) {
                // Sums wrap, so they are made without a sign.
                auto p = uint32_t(state[0]), q = uint32_t(state[1]);
                int32_t* value = slice + column;
                for (int row = 0; row < height; row += 2, value += 2 * columns) {
                    const auto x = uint32_t(value[0]), y = uint32_t(value[columns]);
                    value[0] = int32_t(p + 2 * q + x);
                    value[columns] = int32_t(2 * x - y - q);
                    p = x;
                    q = y;
                }
                state[0] = int32_t(p);
                state[1] = int32_t(q);
            }
            if (columns == bands / 2)
                for (int row = 0; row < height; ++row) ++slice[row * columns];
        }
    }
}

bool AudioStream::nextBlock() {
    if (samplesLeft == 0) return false;
    if (!decodeBlock()) {
        samplesLeft = 0;
        return false;
    }
    unfilter();
    position = 0;
    end = std::min<size_t>(block.size(), samplesLeft);
    samplesLeft -= uint32_t(end);
    return true;
}

AudioStreamPtr audioStreamOpen(AudioStreamRead read, AudioStreamHeader& header) {
    header = {};
    AudioStreamPtr stream(new AudioStream(std::move(read)));
    BitReader& bits = stream->bits;
    if (bits.take(24) != signature || bits.take(8) != knownVersion) return {};

    AudioStreamHeader found;
    found.sampleCount = bits.take(16);
    found.sampleCount |= bits.take(16) << 16;
    found.first = uint16_t(bits.take(16));
    found.second = uint16_t(bits.take(16));
    stream->levels = int(bits.take(4));
    stream->bands = 1 << stream->levels;
    stream->rows = int(bits.take(12));
    const size_t blockSize = size_t(stream->bands) * size_t(stream->rows);
    if (blockSize == 0 || blockSize > largestBlock) return {};

    stream->block.resize(blockSize);
    stream->filter.resize(2 * size_t(stream->bands - 1));
    stream->samplesLeft = found.sampleCount;
    header = found;
    return stream;
}

size_t audioStreamRead(AudioStream* stream, void* samples, size_t byteCount) {
    if (!stream) return 0;
    auto* out = static_cast<uint8_t*>(samples);
    size_t wanted = byteCount / 2;
    while (wanted > 0) {
        if (stream->position == stream->end && !stream->nextBlock()) break;
        const size_t count = std::min(wanted, stream->end - stream->position);
        for (size_t i = 0; i < count; ++i) {
            const auto sample = int16_t(stream->block[stream->position + i] >> stream->levels);
            std::memcpy(out, &sample, sizeof sample);
            out += sizeof sample;
        }
        stream->position += count;
        wanted -= count;
    }
    return size_t(out - static_cast<uint8_t*>(samples));
}

void audioStreamClose(AudioStream* stream) { delete stream; }
