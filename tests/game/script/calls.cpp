// Procedures that run over other code of their program: calls by the game and by other scripts,
// interrupts, and what the code below them waits for meanwhile.
#include "game/script/exports.h"
#include "game/script/interpret.h"
#include "tests/support/script.h"

#include <functional>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

constexpr unsigned withoutResult = 0x8079, withResult = 0x812A;  // stopmovie(), getversion()

std::function<void(ScriptProgram*)> builtin;

class Calls : public ScriptTest {
protected:
    // What the two builtins do; the second one answers 9 afterwards.
    Calls() {
        builtin = [](ScriptProgram* program) { program->flags.set(ProgramFlag::yield); };
        interpretAddOpcode(withoutResult, [](ScriptProgram* program) { builtin(program); });
        interpretAddOpcode(withResult, [](ScriptProgram* program) {
            builtin(program);
            program->data.push(ScriptValue::of(9));
        });
    }

    static int ask(const Script& script, const char* procedure, ScriptArg* result = nullptr) {
        return interpretCallProcedureResult(script, script.number(procedure), result, {});
    }
};

}  // namespace

TEST_F(Calls, AProcedureThatYieldsGoesOnInItsOwnTime) {
    const Script script(R"(
        var step
        wait 100000
        proc work { step = 1  stopmovie()  step = 2  return 5 }
        proc quick { return 7 }
    )");
    const uint32_t top = script.program()->data.top;
    ScriptArg result;
    EXPECT_EQ(ask(script, "work", &result), 0);
    EXPECT_EQ(result.argType, ScriptArg::none);
    EXPECT_EQ(script.global(0), 1);
    EXPECT_EQ(ask(script, "quick"), 7);  // over the one that sleeps
    run(5);
    EXPECT_EQ(script.global(0), 2);
    EXPECT_EQ(script.program()->data.top, top);  // nobody took the late result
    EXPECT_TRUE(script.program()->flags.has(ProgramFlag::waiting));
}

TEST_F(Calls, ABuiltinKeepsItsResultWhateverBeginsMeanwhile) {
    static ScriptProgram* self;
    builtin = [](ScriptProgram* program) {
        self = program;
        interpretStartInterrupt(program, interpretFindProcedure(program, "interrupt"));
        interpretRunAll();  // as a tick in a dialog of this builtin
        EXPECT_EQ(interpretCallProcedureResult(program, interpretFindProcedure(program, "ask"),
                                               nullptr, {}),
                  3);
        EXPECT_EQ(program->opcode, withResult);  // by which it names itself in a complaint
    };
    const Script script(R"(
        var order = ""  var answer
        answer = 1 + getversion()
        order = order + "after "
        proc interrupt { order = order + "interrupt "  wait 30 }
        proc ask { order = order + "ask "  return 3 }
    )");
    run(40);
    EXPECT_EQ(scriptOutput(), "");
    EXPECT_EQ(script.global(1), 10);
    const ScriptValue order = self->data.read(static_cast<uint32_t>(self->globalBase));
    EXPECT_STREQ(interpretGetString(self, order.tag, order.payload), "ask interrupt after ");
}

TEST_F(Calls, AProgramMayEndInsideItsOwnBuiltin) {
    builtin = [](ScriptProgram* program) {
        interpretProgramKilled(program);
        interpretRunAll();
        EXPECT_EQ(program->data.top,
                  ScriptStack::valueSize);  // the memory stays until the builtin returns
        EXPECT_FALSE(ProcRef(program, 1));
    };
    const Script script("var a = getversion()");
    run(1);
    EXPECT_EQ(script.program(), nullptr);
}

TEST_F(Calls, AnInterruptHasAWaitOfItsOwn) {
    const Script script(R"(
        var done  var interrupted
        wait 1000
        done = 1
        proc interrupt { wait 50  interrupted = 1 }
    )");
    interpretStartInterrupt(script, script.number("interrupt"));
    run(30);
    EXPECT_EQ(script.global(1), 1);
    EXPECT_EQ(script.global(0), 0);
    run(40);
    EXPECT_EQ(script.global(0), 1);
}

TEST_F(Calls, ACallerGetsAnAnswerFromEveryEndOfTheExporter) {
    const struct {
        const char* end;
        int answer;
    } cases[] = {{"return 4", 4}, {"end", 0},
                 {"exit", 0},     {"a = 1 / 0", 0},
                 {"wait 1.5", 0}, {"stopmovie()  return 6", 6},
                 {"wait 50", 0},  {"return a + \"\"", 0}};
    for (const auto& row : cases) {
        const Script exporter(std::string("export proc work(a) { ") + row.end + " }",
                              "exporter.int");
        const Script caller(R"(
            import proc work(a)
            var before = 11  var answer = 5  var later = 12  var seen
            answer = work(1)
            answer = answer + 0
            later = later + 1
            proc look { seen = seen + 1 }
        )",
                            "caller.int");
        for (int i = 0; i < 20; ++i) {
            if (i % 5 == 1) interpretStartInterrupt(caller, caller.number("look"));
            run(1);
        }
        if (std::string(row.end) != "return a + \"\"") {
            EXPECT_EQ(caller.global(1), row.answer) << row.end;
        }
        EXPECT_EQ(caller.global(0), 11) << row.end;
        EXPECT_EQ(caller.global(2), 13) << row.end;
        EXPECT_EQ(caller.global(3), 4) << row.end;
        interpretFreeAll();
    }
}

TEST_F(Calls, AnExporterFinishesWithoutItsCaller) {
    const Script exporter(R"(
        var rounds  var finished
        export proc work(a) { wait 50  finished = finished + 1  return a + "!" }
        while 1 { rounds = rounds + 1 }
    )",
                          "exporter.int");
    const Script caller("import proc work(a)  work(1)", "caller.int");
    run(2);
    interpretProgramKilled(caller);
    run(10);
    EXPECT_EQ(caller.program(), nullptr);
    EXPECT_EQ(exporter.global(1), 1);
    const int rounds = exporter.global(0);
    run(10);
    EXPECT_GT(exporter.global(0), rounds);
}

TEST_F(Calls, ImportedProceduresServeTheGameToo) {
    const Script exporter(R"(
        var calls
        export proc ask(a, b) { calls = calls + 1  return b + a }
        export proc poke { calls = calls + 100 }
        wait 100000
    )",
                          "exporter.int");
    const Script script(R"(
        import proc ask(a, b)
        import proc poke
        import proc nowhere
        var own
        after 1 do poke
        own = ask(1, 2)
        cancel all
        own = own + ask(1, 2)
        after 1 do poke
        wait 100000
    )");
    run(20);
    EXPECT_EQ(script.global(0), 6);
    EXPECT_EQ(exporter.global(0), 2);
    ScriptArg result;
    const ScriptArg values[] = {"x", 1.5f};
    interpretCallProcedureResult(script, script.number("ask"), &result, values);
    EXPECT_EQ(result.text, "1.50000x");
    interpretCallInterrupt(script, script.number("poke"));
    EXPECT_EQ(exporter.global(0), 103);
    run(80);  // the second "after"
    EXPECT_EQ(exporter.global(0), 203);
    EXPECT_EQ(scriptOutput(), "");

    interpretStartInterrupt(script, script.number("ask"));
    interpretCallProcedure(script, script.number("ask"), {});
    interpretCallInterrupt(script, script.number("nowhere"));
    EXPECT_EQ(scriptOutput(),
              "External procedure cannot take arguments in interrupt context\n"
              "Wrong number of arguments given to ask\n"
              "External procedure nowhere not found\n");
}

TEST_F(Calls, AScriptMayImportWhatItExports) {
    // As compiled scripts do whose procedures are all called by name.
    const Script other("export proc twice(a) { return a * 2 }", "other.int");
    const Script script(R"(
        import proc twice(a)
        var result
        result = twice(twice(3)) + 1
    )");
    run(20);
    EXPECT_EQ(script.global(0), 13);
}

TEST_F(Calls, WhileScriptsAreOffOnlyQuestionsAreRefused) {
    const Script script(R"(
        var calls
        wait 100000
        proc ask { return 8 }
        proc act { calls = calls + 1 }
    )");
    const uint32_t top = script.program()->data.top;
    interpretSetEnabled(0);
    ScriptArg result;
    EXPECT_EQ(ask(script, "ask", &result), 0);
    EXPECT_EQ(result.argType, ScriptArg::none);
    EXPECT_EQ(script.program()->data.top, top);
    interpretCallInterrupt(script, script.number("act"));
    EXPECT_EQ(script.global(0), 0);
    interpretSetEnabled(1);
    run(3);
    EXPECT_EQ(script.global(0), 1);
    EXPECT_EQ(script.program()->data.top, top);
}

TEST_F(Calls, DelaysAskedForInAPauseBeginAfterIt) {
    const Script script(R"(
        var fired
        proc ask { after 2 do fire }
        proc fire { fired = 1 }
    )");
    interpretPauseClock();
    interpretPauseClock();
    run(50, 100);
    interpretCallInterrupt(script, script.number("ask"));
    run(50, 100);
    interpretResumeClock();
    run(50, 100);
    interpretResumeClock();
    interpretResumeClock();  // one too many does nothing
    run(19, 100);
    EXPECT_EQ(script.global(0), 0);
    run(5, 100);
    EXPECT_EQ(script.global(0), 1);
}

TEST_F(Calls, PredicatesRunNoScriptsAndMayFail) {
    const Script script("var a  proc ask { a = a + 1  return 1 }  wait 1");
    run(2);
    static int asked;
    asked = 0;
    const auto question = [](ScriptProgram& program) {
        ++asked;
        interpretCallProcedureResult(&program, interpretFindProcedure(&program, "ask"), nullptr,
                                     {});
        return 1;
    };
    ScriptProgram* program = script;
    program->flags = {};
    interpretBlock(program, question);
    interpret(program, 10);
    EXPECT_EQ(asked, 10);
    EXPECT_EQ(script.global(0), 0);
    interpretBlock(program, [](ScriptProgram&) -> int {
        interpretError("broken");
        return 0;
    });
    interpret(program, 10);
    EXPECT_THAT(scriptOutput(), HasSubstr("broken"));
    EXPECT_EQ(ask(script, "ask"), 1);  // scripts still run
}

TEST_F(Calls, ACriticalProcedureIsDoneWhenItsStartReturns) {
    const Script script(R"(
        var sum
        wait 100000
        critical proc add { for i = 1 to 100 { sum += i } }
    )");
    const uint32_t top = script.program()->data.top;
    interpretStartInterrupt(script, script.number("add"));
    EXPECT_EQ(script.global(0), 5050);
    EXPECT_EQ(script.program()->data.top, top);
    EXPECT_TRUE(script.program()->frames.empty());
}

TEST_F(Calls, CriticalSectionsAreNotCounted) {
    const Script script(
        "var i  while 1 { critical { while i % 100 != 99 { i = i + 1 }  i = i + 1 } }");
    const int before = script.global(0);
    EXPECT_EQ(before % 100, 0);
    EXPECT_GT(before, 0);
    interpret(script, 0);
    EXPECT_EQ(script.global(0), before);
}
