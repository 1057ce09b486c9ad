#include "base/flags.h"
#include "base/letters.h"
#include "base/random.h"
#include "base/reader.h"
#include "base/ref.h"
#include "base/state.h"
#include "base/sweeplist.h"
#include "base/text.h"

#include <gtest/gtest.h>
#include <memory>

TEST(Ref, GivesNullOnceTheTargetIsGone) {
    struct Ship : Referable {
        int hull = 5;
    };
    auto ship = std::make_unique<Ship>();
    const Ref<Ship> ref(ship.get());
    const auto copy = std::make_unique<Ship>(*ship);
    EXPECT_EQ(ref->hull, 5);
    ship.reset();
    EXPECT_EQ(ref.get(), nullptr);
    EXPECT_EQ(copy->hull, 5);
}

TEST(SweepList, NestedWalksMayRemoveAndAdd) {
    SweepList<std::unique_ptr<int>> list;
    for (int i = 0; i < 4; ++i) list.addLast(std::make_unique<int>(i));
    std::vector<int> seen;
    list.forEach([&](std::unique_ptr<int>& outer) {
        seen.push_back(*outer);
        if (*outer == 0) {
            list.forEach([&](std::unique_ptr<int>& inner) {
                if (*inner < 2) list.remove(&inner);
            });
            list.addLast(std::make_unique<int>(9));
        }
        EXPECT_GE(*outer, 0);  // the entry lives on while its own callback runs
    });
    EXPECT_EQ(seen, (std::vector<int>{0, 2, 3}));
    EXPECT_EQ(list.size(), 3u);
}

TEST(Text, NumbersAreCheckedAndLocaleFree) {
    EXPECT_EQ(textToNumber<int>(" +12 "), 12);
    EXPECT_EQ(textToNumber<int>("12x"), std::nullopt);
    EXPECT_EQ(textToNumber<int>("4294967296"), std::nullopt);
    EXPECT_EQ(textToNumber<double>("nan"), std::nullopt);
    EXPECT_EQ(textLeadingInt("-7 of nine"), -7);
    EXPECT_EQ(textLeadingInt("99999999999"), 2147483647);
    EXPECT_EQ(textLeadingDouble("1.5e1z"), 15);
    EXPECT_EQ(textLeadingDouble("inf"), 0);
    EXPECT_EQ(textLeadingDouble("1e-999"), 0);
}

TEST(Text, FillsOneNumberAndNothingElse) {
    EXPECT_EQ(textFillNumber("fire%03d.pcx", 7), "fire007.pcx");
    EXPECT_EQ(textFillNumber("a%d", -12), "a-12");
    EXPECT_EQ(textFillNumber("%s%n%02d%d", 5), "%s%n05%d");
    EXPECT_EQ(textFillNumber("100%", 5), "100%");
}

TEST(Letters, AreThoseOfTheFontsOrLeftOut) {
    EXPECT_EQ(charactersOfText("\xC3\x87"
                               "a\xC4\x9Fr\xC4\xB1"),
              "\xC7"
              "ar");
    EXPECT_EQ(charactersOfText("\xC5\xA0ime\t\xE6\x97\xA5\xE2\x82\xAC"), "\x8Aime\x80");
    EXPECT_EQ(charactersOfText("J\xF6rg\xC3"), "J\xF6rg\xC3");  // from a shell without UTF-8
}

TEST(Reader, StaysInsideItsData) {
    const Bytes data{1, 2, 3, 4, 5};
    ByteReader reader(data);
    EXPECT_EQ(reader.u32be(), 0x01020304u);
    EXPECT_EQ(reader.u16le(), 0);
    EXPECT_TRUE(reader.failed());
    LineReader lines("one\r\n\ntwo");
    EXPECT_EQ(lines.next(), "one");
    EXPECT_EQ(lines.next(), "");
    EXPECT_EQ(lines.next(), "two");
    EXPECT_EQ(lines.next(), std::nullopt);
}

TEST(Random, GivesTheGamesSequence) {
    stateReset(StateLife::program);
    EXPECT_EQ(randNext(), 16838);
    randPushSeed(0);
    for (const int expected : {0, 21468, 9988, 22117, 3498}) EXPECT_EQ(randNext(), expected);
    randPopSeed();
    EXPECT_EQ(randNext(), 5758);
}
