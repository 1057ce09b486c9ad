#include "Wbx/lzss.h"

#include "base/random.h"
#include "tools/formats/archive.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>

namespace {

std::string decode(const Bytes& stored, size_t room = 1000) {
    Bytes decoded(room);
    const auto size = lzssDecode(stored, decoded);
    if (!size) return "(too much)";
    return {decoded.begin(), decoded.begin() + ptrdiff_t(*size)};
}

TEST(Lzss, DecodesLiteralsAndMatches) {
    const std::pair<Bytes, std::string> cases[] = {
        {{0xFF, 'a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'}, "abcdefgh"},
        {{0x01, 'x', 0xEE, 0xFF}, std::string(19, 'x')},  // copies what it writes
        {{0x00, 0x00, 0x00}, "   "},                      // before the start there are blanks
        {{0x00, 0xEE, 0xF0}, std::string(3, '\0')},       // and zeros behind them
        {{0xFF, 'a', 'b'}, "ab"},                         // ends inside a group
        {{0x01, 'a', 0xEE}, "a"},                         // and inside a match
        {{}, ""},
    };
    for (const auto& [stored, expected] : cases) EXPECT_EQ(decode(stored), expected);
}

TEST(Lzss, RestoresWhatWasPacked) {
    Bytes data(70000);
    DecorRandom random;
    for (size_t i = 0; i < data.size(); ++i) {
        const int noise = random.next();
        data[i] = uint8_t(i % 5000 < 3000 ? noise >> 13 : i % 5000 < 4000 ? 7 : noise >> 7);
    }
    const Bytes packed = make::lzssEncode(data);
    Bytes decoded(data.size());
    EXPECT_EQ(lzssDecode(packed, decoded), data.size());
    EXPECT_EQ(decoded, data);
}

TEST(Lzss, NeverWritesPastItsRoom) {
    const Bytes stored = make::lzssEncode(Bytes(1000, 'x'));
    EXPECT_EQ(decode(stored, 1000), std::string(1000, 'x'));
    for (const size_t room : {999, 500, 1, 0}) EXPECT_EQ(decode(stored, room), "(too much)");
}

}  // namespace
