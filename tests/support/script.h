// A script for tests, from its source:
//
//     Script script("var calls  proc passed { calls = calls + 1 }");
//     clockSetDeadlineHandler(script.proc("passed"));
//     ...
//     EXPECT_EQ(script.global(0), 1);
#pragma once

#include "game/script/procref.h"
#include "game/script/program.h"
#include "platform/fakes.h"
#include "tests/support/datafolder.h"

#include <gtest/gtest.h>
#include <string>
#include <string_view>

// The interpreter as the game starts it. What it prints, errors above all, goes to scriptOutput().
void scriptTestStart();
std::string& scriptOutput();

class Script {
public:
    // Lists the program and runs its first instructions; a test fails when the source is wrong.
    explicit Script(std::string_view source, std::string_view name = "test.int");

    ScriptProgram* program() const { return program_.get(); }  // null once it is freed
    operator ScriptProgram*() const { return program(); }
    int number(std::string_view procedure) const;
    ProcRef proc(std::string_view procedure) const { return {program(), number(procedure)}; }
    int global(int slot) const;  // the first variable outside all procedures is 0

private:
    Ref<ScriptProgram> program_;
};

// A game that runs nothing but scripts.
class ScriptTest : public testing::Test {
protected:
    ScriptTest() { scriptTestStart(); }
    ~ScriptTest() override;

    void run(int frames, uint64_t milliseconds = 16);

    FakeClock clock;
    Installed<Clock> installed{clock};
};

// The same with game files.
class ScriptFilesTest : public ScriptTest {
protected:
    ScriptFilesTest();
    ~ScriptFilesTest() override;

    DataFolder folder;
};
