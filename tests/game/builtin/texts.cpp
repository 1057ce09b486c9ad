#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

std::string failureOfLines(const std::string& lines, std::string_view file = "") {
    Stage stage(Stage::Source{"include \"shared/verdict.script\"\n" + lines + "\nfinish()"});
    stage.put("three.txt", file);
    return stage.run().failure;
}

TEST(TextBuiltins, CutTextsAndReadLines) {
    const char* const truths[] = {
        R"(getSubString("abcdef", 2, 4) == "cde")",
        R"(getSubString("abcdef", 4, 99) == "ef")",
        R"(getSubString("abcdef", 4, 2) == "")",
        R"(getSubString("abcdef", 6, 9) == "")",
        R"(getSubString("abcdef", -1, 2) == "")",
        R"(getWord("  one\ttwo", 1) == "two")",
        R"(getWord("  one two", 2) == "")",
        R"(getWord("one", -1) == "")",
        R"(atoi(" -12x") == -12)",
        R"(strlen(5) == 0)",
        R"(readlnfile("three.txt", "TWO") == "three")",
        R"(readlnfile("three.txt", 0) == "one")",
        R"(readlnfile("three.txt", "three") == 0)",
        R"(readlnfile("none.txt", 0) == 0)",
        R"(getLineFromFile("three.txt", 2) == "two")",
        R"(getLineFromFile("three.txt", 0) == "EOF")",
        R"(getLineFromFile("three.txt", 4) == "EOF")",
        R"(getLineFromFile("none.txt", 1) == "")",
    };
    std::string lines;
    for (int i = 0; const char* const truth : truths)
        lines += "expect(" + std::string(truth) + ", \"truth " + std::to_string(i++) + "\")\n";
    EXPECT_EQ(failureOfLines(lines, "one\r\ntwo\nthree\n"), "");
}

TEST(TextBuiltins, ArraysSeedsAndSavedVariables) {
    EXPECT_EQ(failureOfLines(R"(
        var list = arraynew()
        expect(arrayadd(list, "a") == 0 and arrayadd(list, 5) == 1, "indexes")
        expect(arrayquery(list, 0) == "a" and arrayquery(list, 1) == 0, "elements")
        arrayfree(list)
        expect(arraygetnumelements(list) == 0 and arrayadd(list, "b") == -1, "no array")

        srand("10")
        var first = op_random(30000)
        srand(36)
        expect(op_random(30000) == first and op_random(1) == 1, "a text to be a seed of base 36")

        export var debt = 7
        saveexports(3)
        debt = 0
        loadexports(3)
        expect(debt == 7, "the saved value")
    )"),
              "");
}

}  // namespace
