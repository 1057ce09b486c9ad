#include "tests/support/script.h"

#include "base/log.h"
#include "game/script/interpret.h"
#include "game/script/opcodes.h"
#include "platform/clock.h"
#include "tools/script/assembler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;

namespace {

class Scripts : public ScriptTest {};

}  // namespace

TEST_F(Scripts, ComputeWithTheirOwnRules) {
    const struct {
        const char* expression;
        ScriptArg expected;
    } cases[] = {
        {"1 + 2 * 3", 7},
        {"2147483647 + 1", 2147483648.0f},
        {"-2147483647 + -1", -2147483648.0f},
        {"\"abc\" + 5", "abc5"},
        {"1.5 + \"x\"", "1.50000x"},
        {"\"5\" == 5", 1},
        {"\"1.5\" == 1.5", 0},
        {"\"10\" < 9", 1},
        {"\"b\" > \"a\"", 1},
        {"-1 - 0.5", -1.5f},
        {"2.0 * -1", -2.0f},
        {"-7 / 2", -3},
        {"7.0 / 2", 3.5f},
        {"(0 - 2147483647 - 1) / -1", static_cast<int>(0x80000000)},
        {"-7 % 3", 0},
        {"7 % -3", 7},
        {"floor(-1.5)", -1},
        {"3.9 & 1", 1},
        {"6 | 1.2", 7},
        {"~0", -1},
        {"~1.5", ~0x3FC00000},
        {"not 0 and 3 > 2", 1},
        {"0 or \"text\"", 1},
        {"not \"text\"", 0},
        {"-\"text\"", 0},
    };
    for (const auto& row : cases) {
        const Script script(std::string("proc f { return ") + row.expression + " }");
        ScriptArg result;
        interpretCallProcedureResult(script, script.number("f"), &result, {});
        EXPECT_EQ(result.argType, row.expected.argType) << row.expression;
        EXPECT_EQ(result.number, row.expected.number) << row.expression;
        EXPECT_EQ(result.fraction, row.expected.fraction) << row.expression;
        EXPECT_EQ(result.text, row.expected.text) << row.expression;
    }
}

TEST_F(Scripts, RunInSlicesWithLoopsCallsAndVariables) {
    const Script script(R"(
        var sum  var text = "none"
        proc add(a, b) {
            var c = a + b
            return c
        }
        var i = 1
        while i <= 10 {
            sum = add(sum, i)
            i = i + 1
        }
        if sum == 55 { text = "right" } else { text = "wrong" }
    )");
    EXPECT_LT(script.global(0), 55);
    run(200);
    EXPECT_EQ(script.global(0), 55);
    EXPECT_TRUE(script.program()->flags.has(ProgramFlag::exited));
    EXPECT_EQ(scriptOutput(), "");
}

TEST_F(Scripts, LoopsAreLeftInOrder) {
    const Script script(R"(
        proc work { total += limit }            // both are known above their lines
        const limit = 10
        var total  var rounds
        for i = 1 to limit {
            if i == 3 { continue }
            critical { if i == 6 { break } }
            total += i
        }
        while 1 {
            rounds += 1
            if not rounds < 4 or
               total == 0 { break }
        }
        proc sum(n) {
            for i = 1 to n { critical { if i == 2 { return i * 100 } } }
        }
        total += sum(5)
        work()
        once()
        end
        critical proc once { if total > 0 { return }  total = 0 }
    )");
    run(200);
    EXPECT_EQ(script.global(0), 1 + 2 + 4 + 5 + 200 + 10);
    EXPECT_EQ(script.global(1), 4);
    EXPECT_FALSE(script.program()->flags.has(ProgramFlag::critical));
    EXPECT_EQ(scriptOutput(), "");
}

TEST_F(Scripts, ACriticalSectionOutlastsThoseInsideIt) {
    const Script script(R"(
        var done  var rest
        critical proc inner { critical { done += 1 } }
        proc between { inner() }
        critical { for i = 1 to 100 { between() } }
        while 1 { rest += 1 }
    )");
    run(3);
    EXPECT_EQ(script.global(0), 100);
    EXPECT_LT(script.global(1), 10);
}

TEST_F(Scripts, AnswerTheGameInTheMiddleOfAWait) {
    const Script script(R"(
        var done  var asked
        wait 1000
        done = 1
        proc ask(what) { asked = asked + 1  return what + "!" }
        proc later { asked = asked + 10 }
    )");
    ScriptArg answer;
    const ScriptArg question[] = {"hello"};
    EXPECT_EQ(interpretCallProcedureResult(script, script.number("ask"), &answer, question), 0);
    EXPECT_EQ(answer.text, "hello!");
    // The wrong number of values changes nothing.
    interpretCallProcedure(script, script.number("ask"), {});
    EXPECT_EQ(scriptOutput(), "Wrong number of args to procedure ask\n");
    const uint32_t top = script.program()->data.top;
    interpretStartInterrupt(script, script.number("later"));
    run(20);
    EXPECT_EQ(script.global(1), 11);
    EXPECT_EQ(script.program()->data.top, top);
    EXPECT_EQ(script.global(0), 0);
    run(60);
    EXPECT_EQ(script.global(0), 1);
}

TEST_F(Scripts, TimedAndConditionalProceduresFireOnce) {
    const Script script(R"(
        var timed  var conditional  var level
        after 2 do onTime
        when level > 3 do onLevel
        proc onTime { timed = timed + 1 }
        proc onLevel { conditional = conditional + 1 }
        proc raise { level = level + 2 }
    )");
    run(30, 50);
    EXPECT_EQ(script.global(0), 0);
    // A pause moves the time, and nothing fires meanwhile.
    interpretPauseClock();
    run(100, 50);
    interpretResumeClock();
    run(5, 50);
    EXPECT_EQ(script.global(0), 0);
    run(20, 50);
    EXPECT_EQ(script.global(0), 1);
    interpretCallInterrupt(script, script.number("raise"));
    run(5);
    EXPECT_EQ(script.global(1), 0);
    interpretCallInterrupt(script, script.number("raise"));
    run(10);
    EXPECT_EQ(script.global(1), 1);
}

TEST_F(Scripts, CallEachOtherByName) {
    const Script library(R"(
        export proc join(a, b) { return a + "-" + b }
        export proc dies(a) { exit }
    )",
                         "library.int");
    const Script caller(R"(
        import proc join(a, b)
        import proc dies(a)
        var first  var second = 5  var interrupted
        first = join("x", 3) == "x-3"
        second = dies(1)
        proc interrupt { interrupted = 1  wait 100  interrupted = 2 }
    )",
                        "caller.int");
    // An interrupt runs over the wait for the call, and the result comes in when it is through.
    interpretStartInterrupt(caller, caller.number("interrupt"));
    run(2, 10);
    EXPECT_EQ(caller.global(2), 1);
    run(40, 10);
    EXPECT_EQ(caller.global(2), 2);
    EXPECT_EQ(caller.global(0), 1);
    // The exporter is gone: its caller goes on with 0.
    EXPECT_EQ(library.program(), nullptr);
    EXPECT_EQ(caller.global(1), 0);
    EXPECT_EQ(scriptOutput(), "");
}

TEST_F(Scripts, AnErrorEndsOnlyItsOwnProgram) {
    const struct {
        const char* source;
        const char* message;
    } cases[] = {
        {"var a = 1 / 0", "Division (DIV) by zero"},
        {"import proc nowhere(a)  nowhere(1)", "External procedure nowhere not found"},
        {"import var nothing  nothing = 1", "External variable nothing does not exist"},
        {"run 5", "Invalid type given to callstart"},
        {"wait 1.5", "Invalid type given to wait"},
        {"proc slow { wait 10 }  when slow() do slow  end", "A condition can't wait."},
        {"proc deep(a) { return deep(a + 1) }  critical { deep(0) }", "Stack overflow."},
    };
    const Script other("var count  while 1 { count = count + 1 }");
    for (const auto& row : cases) {
        scriptOutput().clear();
        const Script script(row.source);
        run(3);
        EXPECT_TRUE(script.program()->flags.has(ProgramFlag::failed)) << row.source;
        EXPECT_THAT(scriptOutput(), HasSubstr(row.message));
        EXPECT_THAT(scriptOutput(), HasSubstr("Current script: test.int"));
    }
    const int before = other.global(0);
    run(10);
    EXPECT_GT(other.global(0), before);
}

// Old missions may do it without knowing.
TEST_F(Scripts, GoOnWhenTheyReckonWithATextAndItIsTold) {
    static std::vector<std::string> told;
    int number = 0;
    for (const char* const sum : {"\"100\" * 10", "5 - \"2\"", "\"7\" / 2", "\"7\" - 2",
                                  "\"7\" % 2", "6 | \"1\"", "~\"1\"", "-\"1\""}) {
        told.clear();
        logSetListener([](Complaint, std::string_view line) { told.emplace_back(line); });
        const Script script(
            std::string("var before = 3  var a = ") + sum + "  var next = 4  wait 9999",
            "sum" + std::to_string(++number) + ".int");
        run(3);
        logSetListener({});
        EXPECT_THAT(told, testing::ElementsAre(HasSubstr("A text is no number"))) << sum;
        EXPECT_EQ(script.global(0), 3) << sum;
        EXPECT_EQ(script.global(2), 4) << sum;
    }
}

TEST_F(Scripts, AnEndedProgramStillServesItsInterrupts) {
    const Script script(R"(
        var calls
        proc fails { var a = 1 / 0 }
        proc ends { end }
        proc works { calls = calls + 1 }
        wait 100000
    )");
    for (int i = 0; i < 6000; ++i) {
        const int ending = script.number(i % 2 ? "fails" : "ends");
        interpretStartInterrupt(script, ending);
        run(1);
        interpretCallInterrupt(script, ending);
    }
    interpretCallInterrupt(script, script.number("works"));
    EXPECT_EQ(script.global(0), 1);
    EXPECT_LT(script.program()->data.top, 200u);
}

TEST_F(Scripts, BrokenFilesAreRefusedOrEndInAnError) {
    const Bytes good = make::assembleScript("var a = 1  while a { a = a + 1 }", "good").code;
    EXPECT_EQ(interpretMakeProgram("short", Bytes(good.begin(), good.begin() + 40)), nullptr);
    Bytes tables = good;
    tables[42] = 0x7F;  // procedures without end
    EXPECT_EQ(interpretMakeProgram("tables", tables), nullptr);

    uint32_t random = 1;
    for (int i = 0; i < 3000; ++i) {
        Bytes broken = good;
        for (int change = 0; change < 3; ++change) {
            random = random * 1664525 + 1013904223;
            broken[(random >> 8) % broken.size()] = static_cast<uint8_t>(random >> 24);
        }
        if (ScriptProgram* program = interpretMakeProgram("broken", broken)) {
            interpretListProgram(program);
            interpret(program, 500);
            interpretProgramKilled(program);
        }
        if (i % 100 == 0) run(1);
    }
    run(1);
}

TEST_F(Scripts, TextsHaveTheOffsetsThatCompiledCodeKnows) {
    const Script script("end");
    EXPECT_EQ(interpretAddString(script, "abc"), 2u);
    EXPECT_EQ(interpretAddString(script, "abc"), 2u);
    EXPECT_EQ(interpretAddString(script, "de"), 8u);
    EXPECT_EQ(interpretAddString(script, ""), 14u);
    EXPECT_EQ(interpretAddString(script, "f"), 18u);
    EXPECT_STREQ(interpretGetString(script, tagDynamicString, 8), "de");
    EXPECT_EQ(interpretGetString(script, tagInt, 8), nullptr);
    // Texts that double end before their size overflows its 16 bits.
    const Script growing("var text = \"0123456789\"  critical { while 1 { text = text + text } }");
    EXPECT_THAT(scriptOutput(), HasSubstr("too long"));
}

TEST_F(Scripts, UnknownInstructionsAreTold) {
    const struct {
        uint16_t word;
        std::string message;
    } cases[] = {{0x0041, "Bad opcode 41 A 65."},
                 {0x8300, "Undefined opcode 8300."},
                 {0x8265, "Undefined opcode 8265."}};
    for (const auto& row : cases) {
        Bytes code = make::assembleScript("", "x").code;
        code[0] = uint8_t(row.word >> 8), code[1] = uint8_t(row.word);
        scriptOutput().clear();
        interpretListProgram(interpretMakeProgram("x.int", code));
        EXPECT_THAT(scriptOutput(), HasSubstr(row.message));
    }
}

// The clock goes on by half a second whenever it is read.
TEST_F(Scripts, OneThatKeepsTheGameWaitingIsNamedOnce) {
    static std::vector<std::string> lines;
    lines.clear();
    logSetListener([](Complaint, std::string_view line) { lines.emplace_back(line); });
    uint32_t now = 0;
    interpretSetClock([&now] { return now += 500; }, 1000);
    const Script script("critical proc spin { for i = 1 to 100000 { } }  spin()  spin()",
                        "spin.int");
    interpretSetClock([] { return tickCount(); }, 1000);
    logSetListener({});
    EXPECT_THAT(lines, testing::ElementsAre(testing::HasSubstr("spin.int::spin")));
}

TEST(Assembler, TellsWhereTheSourceIsWrong) {
    const struct {
        const char* source;
        const char* error;
    } cases[] = {
        {"var a\nb = 1", "x:2: There is no variable b"},
        {"gotoxy(1)", "x:1: gotoxy takes 2 values, not 1"},
        {"var a\nif a = 2 {}", "x:2: = sets a variable; == asks whether two values are equal"},
        {"proc print(a) {}", "x:1: print is a builtin of the game"},
        {"critical { wait 5 }",
         "x:1: What is critical can't wait: nothing else would run meanwhile"},
        {"\n\nnosuch(1)", "x:3: There is no nosuch"},
        {"\nif 1 {\n\n", "x:2: This { has no }"},
        {"var t = \"abc", "x:1: This text has no end"},
        {"proc a {}\nproc A {}", "x:2: A stands here twice"},
        {"proc a {}\nvar a", "x:2: a stands here twice"},
        {"var end = 1", "x:1: end is a word of the language and can't be a name"},
        {"fillWin(1, 0, 0)", "x:1: There is no fillWin, but fillwin"},
        {"print(", "x:1: Here should be a value, not the end of the file"},
        {"if 1 { break }", "x:1: There is no loop around this"},
        {"import proc a\nproc b {}\nwhen a() do b",
         "x:3: A condition can't wait for another script's a"},
    };
    for (const auto& row : cases) EXPECT_EQ(make::assembleScript(row.source, "x").error, row.error);
}
