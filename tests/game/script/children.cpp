// Scripts that start other scripts, from files.
#include "game/script/interpret.h"
#include "game/script/opcodes.h"
#include "tests/support/script.h"
#include "tools/script/assembler.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

class Children : public ScriptFilesTest {
protected:
    void file(const char* name, const char* source) const {
        const make::AssembledScript script = make::assembleScript(source, name);
        EXPECT_EQ(script.error, "");
        folder.put(name, script.code);
    }
};

}  // namespace

TEST_F(Children, ReleaseTheirParents) {
    // Whether the parent goes on: while the child still sleeps, and after it has woken up.
    const struct {
        const char *start, *child;
        bool early, late;
    } cases[] = {
        {"run", "wait 100  exit", false, true},
        {"run", "wait 100  end", false, true},
        {"run", "wait 100  var a = 1 / 0", false, true},
        {"run", "wait 100  fork \"next.int\"", false, false},  // now it waits for the next one
        {"run", "wait 100  fork \"brief.int\"", false, true},
        {"run", "wait 100  fork \"free.int\"", false, true},
        {"run", "exit", true, true},
        {"run", "detach  wait 100", true, true},
        {"run", "wait 100  detach  wait 10000", false, true},
        {"spawn", "wait 100  exit", false, true},
        {"spawn", "wait 100  detach  wait 10000", false, true},
        {"spawn", "wait 100  end", false, false},
        {"launch", "wait 100  end", true, true},
        {"run", "wait 100  run \"nowhere.int\"", false, true},
        {"run", "wait 100  run \"gone.int\"  exit", false, true},
    };
    file("next.int", "wait 10000");
    file("brief.int", "exit");
    file("free.int", "detach  wait 10000");
    file("gone.int", "wait 50  var a = 1 / 0");
    for (const auto& row : cases) {
        SCOPED_TRACE(std::string(row.start) + ": " + row.child);
        file("child.int", row.child);
        const Script parent(std::string("var steps  proc work { steps = steps + 10 }  ") +
                            row.start + " \"child.int\"  steps = steps + 1  wait 100000");
        run(4, 10);
        EXPECT_EQ(parent.global(0), row.early ? 1 : 0);
        // An interrupt runs over the wait, and the child may end meanwhile.
        interpretStartInterrupt(parent, parent.number("work"));
        run(30, 10);
        EXPECT_EQ(parent.global(0), 10 + (row.late ? 1 : 0)) << scriptOutput();
        interpretFreeAll();
        EXPECT_EQ(parent.program(), nullptr);
    }
}

TEST_F(Children, MayEndWhileAnInterruptOfTheirParentSleeps) {
    file("child.int", "wait 100  exit");
    const Script parent(R"(
        var done  var slept
        run "child.int"
        done = 1
        wait 100000
        proc sleep { wait 500  slept = 1 }
    )");
    run(2, 10);
    interpretStartInterrupt(parent, parent.number("sleep"));
    run(30, 10);
    EXPECT_EQ(parent.global(0), 0);
    run(40, 10);
    EXPECT_EQ(parent.global(1), 1);
    EXPECT_EQ(parent.global(0), 1);
}

TEST_F(Children, RunToTheirEndInACriticalSection) {
    file("child.int", R"(
        export var rounds
        for i = 1 to 50 { rounds = rounds + 1 }
        exit
    )");
    const Script parent(R"(
        var seen
        critical {
            spawn "child.int"
            import var rounds
            seen = rounds
            spawn "child.int"
            seen = seen + rounds
        }
        wait 100000
    )");
    run(3);
    EXPECT_EQ(scriptOutput(), "");
    EXPECT_EQ(parent.global(0), 100);

    // However short they are, the section is not interrupted.
    file("short.int", "exit");
    const Script other(R"(
        var done
        critical { spawn "short.int"  spawn "short.int"  done = 1 }
        wait 100000
    )");
    EXPECT_EQ(other.global(0), 1);
}

TEST_F(Children, BeginInTheWindowOfTheirStarter) {
    constexpr unsigned selectWindow = 0x8079;  // stopmovie()
    interpretAddOpcode(selectWindow, [](ScriptProgram* program) { ++program->selectedWindow; });
    file("child.int", "stopmovie()  wait 10000");
    for (const char* start : {"run", "spawn", "launch", "fork"}) {
        const Script parent(std::string("stopmovie()  ") + start + " \"child.int\"");
        static std::vector<int> windows;
        windows.clear();
        const auto note = [](ScriptProgram* program) {
            windows.push_back(program->selectedWindow);
        };
        interpretAddKillCallback(note);
        interpretFreeAll();
        interpretRemoveKillCallback(note);
        EXPECT_THAT(windows, testing::Contains(2)) << start;
    }
}

TEST_F(Children, DieWithTheirParents) {
    file("child.int", "run \"grandchild.int\"");
    file("grandchild.int", "wait 100000");
    const Script parent("run \"child.int\"");
    static int killed;
    killed = 0;
    interpretAddKillCallback([](ScriptProgram*) { ++killed; });
    run(2);
    interpretProgramKilled(parent);
    run(2);
    EXPECT_EQ(killed, 3);
    EXPECT_EQ(parent.program(), nullptr);
}

TEST_F(Children, AreNotStartedWithoutAFile) {
    for (const auto& [start, message] :
         {std::pair("run", "Couldn't open nowhere.int for read"), {"launch", "Couldn't open"}}) {
        scriptOutput().clear();
        const Script parent(std::string(start) + " \"nowhere.int\"");
        EXPECT_THAT(scriptOutput(), HasSubstr(message));
        EXPECT_TRUE(parent.program()->flags.has(ProgramFlag::failed));
    }
    EXPECT_EQ(interpretRunScript("nowhere.int"), nullptr);
    EXPECT_THAT(scriptOutput(), HasSubstr("No current script"));
}
