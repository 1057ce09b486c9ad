#include "Wbx/audiostream.h"

#include "base/reader.h"
#include "tools/formats/sound.h"

#include <algorithm>
#include <cmath>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Bits from the lowest up, as the streams have them.
class BitWriter {
public:
    BitWriter& put(uint32_t value, int bits) {
        for (int i = 0; i < bits; ++i, ++count_) {
            if (count_ % 8 == 0) bytes.push_back(0);
            bytes.back() = uint8_t(bytes.back() | (value >> i & 1) << count_ % 8);
        }
        return *this;
    }
    BitWriter& header(uint32_t samples, uint32_t levels, uint32_t rows) {
        return put(0x032897, 24)
            .put(1, 8)
            .put(samples, 32)
            .put(1, 16)
            .put(22050, 16)
            .put(levels, 4)
            .put(rows, 12);
    }
    Bytes bytes;

private:
    int count_ = 0;
};

AudioStreamPtr open(const Bytes& bytes, AudioStreamHeader& header) {
    return audioStreamOpen(
        [bytes, position = size_t(0)](void* buffer, size_t count) mutable {
            count = std::min(count, bytes.size() - position);
            std::copy_n(bytes.begin() + ptrdiff_t(position), count, static_cast<uint8_t*>(buffer));
            position += count;
            return count;
        },
        header);
}

std::vector<int16_t> decode(const Bytes& bytes, size_t most = 100000) {
    AudioStreamHeader header;
    const AudioStreamPtr stream = open(bytes, header);
    std::vector<int16_t> samples(most);
    samples.resize(audioStreamRead(stream, samples.data(), most * 2) / 2);
    return samples;
}

TEST(AudioStream, ReadsEachKindOfBand) {
    struct Case {
        uint32_t kind;
        uint32_t codes;
        int bits;
        std::vector<int16_t> samples;
    };
    const Case cases[] = {
        {0, 0, 0, {0, 0, 0, 0}},
        {3, 0b000'111'100'011, 12, {-1, 0, 3, -4}},
        {5, 0b00000'10000, 10, {0, -16, -16, -16}},
        {17, 0b0'111'011'01, 9, {0, -1, 1, 0}},
        {18, 0b11'01'0'0, 6, {0, 0, -1, 1}},
        {19, 0b00000'10101, 10, {-1, 0, 1, -1}},
        {20, 0b1111'1011'01'01, 12, {0, 0, 1, 2}},
        {21, 0b111'101'011'001, 12, {-2, -1, 1, 2}},
        {22, 0b0000000'1111100, 14, {2, 2, 2, -2}},
        {23, 0b11111'1011'00111'0011, 18, {-1, -3, 1, 3}},
        {24, 0b101'0111'001'0, 11, {0, -1, -2, 1}},
        {26, 0b11111'00011'0, 11, {0, 0, -4, 4}},
        {27, 0b1111'1001'0111'0, 13, {0, -1, 1, 4}},
        {29, 0b1111000'0000000, 14, {-5, -5, 5, 5}},
    };
    for (const Case& one : cases) {
        BitWriter stream;
        stream.header(4, 0, 4).put(5, 4).put(1, 16).put(one.kind, 5).put(one.codes, one.bits);
        EXPECT_EQ(decode(stream.bytes), one.samples) << "kind " << one.kind;
    }
}

TEST(AudioStream, DropsRowsThatACodeHasTooMany) {
    // Three rows, and codes for two, three or two of them at once.
    for (const uint32_t kind : {17u, 19u, 20u, 22u, 23u, 26u, 29u}) {
        BitWriter stream;
        stream.header(5, 0, 5).put(0, 4).put(1, 16).put(kind, 5).put(0, 24);
        EXPECT_EQ(decode(stream.bytes).size(), 5u) << kind;
    }
}

TEST(AudioStream, AmplitudesWrapAt16Bits) {
    BitWriter stream;
    // The amplitude's own width is 0 bits: the codes reach far beyond it.
    stream.header(2, 0, 2).put(0, 4).put(0x7FFF, 16).put(3, 5).put(0b111'110, 6);
    EXPECT_THAT(decode(stream.bytes), ElementsAre(-2, 32765));
}

// Worked out by hand from the filter's rule: (x, y) becomes (p + 2q + x, 2x - y - q).
TEST(AudioStream, FiltersBandsIntoSamples) {
    const auto put16 = [](BitWriter& stream, std::initializer_list<std::pair<int, int>> bands) {
        stream.put(15, 4).put(1, 16);
        for (const auto& [first, second] : bands) {
            stream.put(16, 5).put(uint32_t(first + 0x8000), 16);
            if (second) stream.put(uint32_t(second + 0x8000), 16);
        }
    };
    BitWriter oneLevel;
    oneLevel.header(8, 1, 2);
    put16(oneLevel, {{100, 60}, {40, 20}});
    put16(oneLevel, {{-50, 7}, {30, 9}});  // goes on from the first block's last values
    EXPECT_THAT(decode(oneLevel.bytes), ElementsAre(50, 80, 120, 30, 25, -75, 9, -12));

    BitWriter twoLevels;
    twoLevels.header(4, 2, 1);
    put16(twoLevels, {{40, 0}, {8, 0}, {20, 0}, {4, 0}});
    EXPECT_THAT(decode(twoLevels.bytes), ElementsAre(10, 18, 29, 25));
}

TEST(AudioStream, ReturnsTheSoundThatWasPacked) {
    make::Samples samples(5000);
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = int16_t(8000 * std::sin(double(i) * 0.05) + 3000 * std::sin(double(i) * 0.31));
    const Bytes packed = make::packCompressed(samples, 2, 16);
    AudioStreamHeader header;
    const AudioStreamPtr stream = open(packed, header);
    ASSERT_TRUE(stream);
    EXPECT_EQ(header.sampleCount, samples.size());

    // In odd pieces, up to the end and beyond.
    make::Samples decoded(samples.size() + 100);
    size_t bytes = 0;
    for (size_t got; (got = audioStreamRead(stream, reinterpret_cast<char*>(decoded.data()) + bytes,
                                            777)) > 0;) {
        EXPECT_EQ(got % 2, 0u);
        bytes += got;
    }
    decoded.resize(bytes / 2);
    EXPECT_EQ(decoded, samples);
}

TEST(AudioStream, RefusesOtherFilesAndImpossibleBlocks) {
    AudioStreamHeader header{1, 2, 3};
    const Bytes good = BitWriter().header(4, 0, 4).bytes;
    ASSERT_TRUE(open(good, header));
    EXPECT_EQ(header.second, 22050);
    for (const size_t byte : {0, 1, 2, 3}) {
        Bytes bad = good;
        ++bad[byte];
        EXPECT_FALSE(open(bad, header)) << byte;
    }
    EXPECT_EQ(header.sampleCount, 0u);
    EXPECT_FALSE(open(BitWriter().header(4, 3, 0).bytes, header));
    EXPECT_FALSE(open(BitWriter().header(4, 15, 4095).bytes, header));
}

TEST(AudioStream, EndsAtABlockThatMakesNoSense) {
    BitWriter stream;
    stream.header(6, 0, 2).put(0, 4).put(1, 16).put(3, 5).put(0b101'101, 6);
    stream.put(0, 4).put(1, 16).put(31, 5);
    stream.put(0, 4).put(1, 16).put(0, 5);
    AudioStreamHeader header;
    const AudioStreamPtr audio = open(stream.bytes, header);
    int16_t samples[6];
    EXPECT_EQ(audioStreamRead(audio, samples, sizeof samples), 4u);
    EXPECT_EQ(audioStreamRead(audio, samples, sizeof samples), 0u);
}

}  // namespace
