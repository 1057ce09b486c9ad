// What outlives a script: variables shared by name, their savegame, and arrays of texts.
#include "game/script/arrays.h"
#include "game/script/exports.h"
#include "game/script/interpret.h"
#include "tests/support/script.h"
#include "Wbx/database.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using Sharing = ScriptFilesTest;

constexpr const char* longName = "ThisNameHasMoreThanThirtyOneCharacters";

}  // namespace

TEST_F(Sharing, VariablesOutliveTheirScript) {
    const std::string declare = std::string("export var score = 5  export var ") + longName +
                                " = \"hi\"  score = score + 0.5";
    {
        const Script first(declare, "a.int");
        run(10);
    }
    interpretFreeAll();
    EXPECT_THAT(exportGetVariableList(),
                testing::UnorderedElementsAre("score:FLOAT:5.500000",
                                              "ThisNameHasMoreThanThirtyOneCha:STR:'hi'"));
    const Script reader(std::string("import var Score  import var ") + longName +
                            "  Score = " + longName + " + Score",
                        "b.int");
    run(10);
    EXPECT_EQ(exportLookupVariable("SCORE").text, "hi5.50000");
    const Script other("export var score", "b.int");
    run(10);
    EXPECT_THAT(scriptOutput(), HasSubstr("External variable score already exists"));
    const Script again("export var score", "A.INT");
    run(10);
    EXPECT_EQ(exportLookupVariable("score").tag, tagInt);
    EXPECT_EQ(exportLookupVariable("score").number, 0u);
    EXPECT_EQ(exportLookupVariable("nothing").tag, 0);
}

TEST_F(Sharing, SavegamesAreReadWholeOrNotAtAll) {
    const Script script("export var ab = 5  export var a = \"hi\"", "a.int");
    run(10);
    EXPECT_TRUE(exportSave(dbfOpen("saveg01.sav", "wb+").get()));
    // "a" stands at 97, "ab" at 971.
    const std::string saved = folder.written("saveg01.sav");
    const std::string expected(
        "\2\0\0\0"
        "\x61\0\0\0\x01\x98\3\0\0\0hi\0\2\0\0\0a\0\6\0\0\0a.int\0"
        "\xCB\3\0\0\x01\xC0\5\0\0\0\3\0\0\0ab\0\6\0\0\0a.int\0",
        4 + 6 + 7 + 6 + 10 + 6 + 4 + 7 + 10);
    EXPECT_EQ(saved, expected);

    exportStoreVariableByTag("ab", {tagInt, 77, {}});
    for (size_t size = 0; size < saved.size(); ++size) {
        folder.put("short.sav", std::string_view(saved).substr(0, size));
        EXPECT_FALSE(exportLoad(dbfOpen("short.sav", "rb").get())) << size;
    }
    std::string strange = saved;
    strange[saved.find('\xC0')] = '\x7F';  // now "ab" is neither a number nor a text
    folder.put("strange.sav", strange);
    EXPECT_FALSE(exportLoad(dbfOpen("strange.sav", "rb").get()));
    EXPECT_EQ(exportLookupVariable("ab").number, 77u);
    exportClear();
    const Script other("export var ab = 1", "other.int");
    run(10);
    EXPECT_TRUE(exportLoad(dbfOpen("saveg01.sav", "rb").get()));
    EXPECT_THAT(exportGetVariableList(), ElementsAre("a:STR:'hi'", "ab:INT:5"));
    const Script owner("export var ab = 2", "other.int");  // it still is
    run(10);
    EXPECT_EQ(scriptOutput(), "");
}

TEST_F(Sharing, ManyVariablesFindTheirPlace) {
    const Script script("wait 1");
    for (int i = 0; i < 1013; ++i) EXPECT_TRUE(exportAddVariable(script, "v" + std::to_string(i)));
    EXPECT_FALSE(exportAddVariable(script, "one more"));
    for (int i = 0; i < 1013; ++i)
        exportStoreVariableByTag("V" + std::to_string(i), {tagInt, uint32_t(i), {}});
    for (int i = 0; i < 1013; ++i)
        EXPECT_EQ(exportLookupVariable("v" + std::to_string(i)).number, uint32_t(i));
}

TEST_F(Sharing, ProceduresGoWithTheirScript) {
    const Script first("export proc work { }", "first.int");
    const Script second("export proc work { }", "second.int");
    EXPECT_THAT(scriptOutput(), HasSubstr("Error exporting procedure work"));
    interpretProgramKilled(first);
    scriptOutput().clear();
    const Script third("export proc work { }", "third.int");
    int address = 0, count = 0;
    EXPECT_EQ(exportFindProcedure("WORK", address, count), third.program());
    EXPECT_EQ(scriptOutput(), "");
}

TEST(Arrays, KeepTextsByHandle) {
    for (int handle = 0; handle < 4; ++handle) EXPECT_EQ(arrayNew(), handle);
    arrayFree(2);
    EXPECT_EQ(arrayNew(), 2);
    EXPECT_EQ(arrayAdd(1, "a"), 0);
    EXPECT_EQ(arrayAdd(1, "b"), 1);
    EXPECT_EQ(arrayAdd(1, std::nullopt), 2);
    arraySetElement(1, 0, queryElement(1, 0));
    arraySetElement(1, 3, "x");
    EXPECT_EQ(arrayGetNumElements(1), 3);
    EXPECT_STREQ(queryElement(1, 0), "a");
    EXPECT_EQ(queryElement(1, 2), nullptr);
    arrayClear(1);
    EXPECT_EQ(arrayGetNumElements(1), 0);
    EXPECT_EQ(arrayAdd(1, "c"), 0);
    for (const int wrong : {-1, 4, 1 << 30}) {
        EXPECT_EQ(arrayAdd(wrong, "x"), -1);
        EXPECT_EQ(arrayGetNumElements(wrong), -1);
        EXPECT_EQ(queryElement(wrong, 0), nullptr);
        arraySetElement(wrong, 0, "x"), arrayClear(wrong), arrayFree(wrong);
    }
    arrayFreeAll();
    EXPECT_EQ(arrayNew(), 4);
    EXPECT_EQ(arrayAdd(3, "x"), -1);
}
