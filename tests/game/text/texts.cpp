#include "game/text/langstring.h"
#include "game/text/stringsfile.h"
#include "tests/support/datafolder.h"
#include "tools/formats/strings.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <set>

namespace {

using testing::StrEq;

class Texts : public testing::Test {
protected:
    ~Texts() override {
        stringsClose();
        langFree();
    }
    void putTable(const std::string& name, const std::vector<std::string>& texts) {
        folder.put("strings/" + name + "en.sdb", make::packStrings(texts));
    }

    OpenDataFolder folder;
};

TEST_F(Texts, NumbersReadTheTextsOfATable) {
    putTable("qel_", {"first", "", std::string(2000, 'x')});
    ASSERT_EQ(stringsInit(), 1);
    EXPECT_EQ(stringsInit(), 0);
    const char* first = stringsGet("QEL_", 0);
    EXPECT_THAT(first, StrEq("first"));
    EXPECT_THAT(stringsGet("qel_", 1), StrEq(""));
    EXPECT_THAT(stringsGet("qel_", 2), StrEq(std::string(1023, 'x')));
    for (const int number : {3, 1000000, -1, INT32_MIN})
        EXPECT_EQ(stringsGet("qel_", number), nullptr);
    EXPECT_THAT(first, StrEq("first"));
    stringsGet("qel_", 0);
    EXPECT_EQ(stringsGet("qel_", 2), first);  // four texts at a time
}

TEST_F(Texts, LaterTablesShareAPlace) {
    for (const char* name : {"qel_", "script", "third", "fourth"}) putTable(name, {name});
    ASSERT_EQ(stringsInit(), 1);
    for (int round = 0; round < 2; ++round)
        for (const char* name : {"qel_", "script", "third", "fourth"})
            EXPECT_THAT(stringsGet(name, 0), StrEq(name));
    EXPECT_EQ(stringsGet("fifth", 0), nullptr);
    stringsClose();
    EXPECT_EQ(stringsClose(), 0);
    EXPECT_EQ(stringsGet("qel_", 0), nullptr);
}

TEST_F(Texts, DamagedTablesGiveNothing) {
    const Bytes good = make::packStrings({"text"});
    const auto read = [&](size_t offset, uint32_t value) {
        ByteWriter table;
        table.data = good;
        table.setU32be(offset, value);
        folder.put("strings/bad_en.sdb", table.data);
        stringsClose();
        stringsInit();
        return stringsGet("bad_", 0);
    };
    EXPECT_THAT(read(4, 1), StrEq("text"));
    EXPECT_EQ(read(0, 0), nullptr);
    EXPECT_EQ(read(4, 2), nullptr);
    EXPECT_EQ(read(12, 0xFFFFFFFF), nullptr);
    EXPECT_EQ(read(16, 0xFFFFFFFF), nullptr);
    EXPECT_EQ(read(16, 100), nullptr);
}

TEST_F(Texts, TheTableTranslatesEveryTextOfThatSource) {
    const LangString early("Hello");
    folder.put("language.csv",
               "\"Hello\",\"Hallo\"\r\n"
               "no quotes\n"
               "\"no translation\"\n"
               "\"OFF\" , \"AUS\"\n"
               "\"Hello\",\"Guten Tag\"\n"
               "\"Crew\",\"Mannschaft");
    langInit();
    EXPECT_STREQ(early.Get(), "Guten Tag");
    EXPECT_STREQ(langStationStrings[0].Get(), "AUS");
    EXPECT_STREQ(langStationStrings[37].Get(), "AUS");
    EXPECT_STREQ(langStationStrings[16].Get(), "Mannschaft");
    EXPECT_STREQ(langStationStrings[36].Get(), "ON");
    EXPECT_STREQ(LangString("Hello").Get(), "Hello");
    EXPECT_STREQ(langTranslate("Hello"), "Guten Tag");
    langFree();
    EXPECT_STREQ(early.Get(), "Hello");
}

TEST_F(Texts, TranslationsKeepThePlaceholders) {
    struct Case {
        const char *source, *shown;
        bool taken;
    };
    const Case cases[] = {
        {"%s has joined the game", "%s ist im Spiel", true},
        {"%s has joined the game", "%d ist im Spiel", false},
        {"%s has joined the game", "ist im Spiel", false},
        {"%d-%d Players", "%d %d %n", false},
        {"%d-%d Players", "%02d bis %-3d Spieler", true},
        {"Yes", "100%% ja", true},
        {"Yes", "%s", false},
        {"Yes", "ja %", false},
        {"%3.3f", "%*f", false},
    };
    for (const Case& one : cases) {
        const LangString text(one.source);
        folder.put("t.csv", make::packTranslations({{one.source, one.shown}}));
        langLoadTranslations("t.csv");
        EXPECT_STREQ(text.Get(), one.taken ? one.shown : one.source);
        langFree();
    }
}

TEST_F(Texts, ATextMayBecomeItsOwn) {
    LangString text("source"), other("another text");
    text.SetFrom(other, 100);
    EXPECT_EQ(text.Get(), other.Get());
    text.SetFrom(other, 7);
    EXPECT_STREQ(text.Get(), "another");
    text.SetFrom(text, 3);
    EXPECT_STREQ(text.Get(), "ano");
    const LangString copy(text);
    text.Set("new text", 3);
    EXPECT_STREQ(text.Get(), "new");
    EXPECT_STREQ(copy.Get(), "ano");
    text.FreeText();
    EXPECT_STREQ(text.Get(), "source");
    folder.put("t.csv", make::packTranslations({{"source", "Quelle"}}));
    langLoadTranslations("t.csv");
    text.FreeText();  // there is no copy any more
    EXPECT_STREQ(text.Get(), "Quelle");
    langFree();
}

}  // namespace
