#include "Wbx/entry.h"

#include "base/state.h"
#include "platform/fakes.h"
#include "tests/support/datafolder.h"
#include "Wbx/debug.h"
#include "Wbx/input.h"

#include <cstdlib>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

std::vector<std::string> received;
void game(int argc, const char* const* argv) { received.assign(argv, argv + argc); }

struct EntryTest : testing::Test {
    EntryTest() { received.clear(); }
    FakeProcess process;
    FakeWindow window;
    Installed<Process> installedProcess{process};
    Installed<Window> installedWindow{window};
};

TEST_F(EntryTest, TheGameGetsItsArgumentsCutAtBlanks) {
    EXPECT_EQ(WinMain(" -s  \"C:\\My Games\"\t-n x ", game), 1);
    EXPECT_THAT(received, ElementsAre(process.path, "-s", "\"C:\\My", "Games\"", "-n", "x"));
    EXPECT_THAT(process.loaded, IsEmpty());
    stateReset(StateLife::program);
    EXPECT_EQ(WinMain("", game), 1);
    EXPECT_THAT(received, ElementsAre(process.path));
}

TEST_F(EntryTest, ItRefusesToStartWithoutLeavingAnythingBehind) {
    *process.heldNames = {"WBX95MUTEX"};
    EXPECT_EQ(WinMain("", game), 0);
    EXPECT_THAT(process.errors, IsEmpty());

    process.heldNames->clear();
    process.version = {2, 3};
    EXPECT_EQ(WinMain("", game), 0);
    EXPECT_THAT(process.errors, ElementsAre(HasSubstr("Wrong Windows Version")));

    process.version = {};
    process.missing = {Library::sound};
    EXPECT_EQ(WinMain("", game), 0);
    EXPECT_THAT(process.errors.back(), HasSubstr("Could not load DirectX"));

    process.missing.clear();
    process.path.clear();
    EXPECT_EQ(WinMain("", game), 0);
    EXPECT_THAT(process.loaded, IsEmpty());
    EXPECT_THAT(*process.heldNames, IsEmpty());
    EXPECT_THAT(received, IsEmpty());
}

struct DebugTest : testing::Test {
    std::string row(int number) {
        std::string text;
        for (int i = 0; i < monoColumns; ++i) text += debugMonoCharAt(i, number);
        return text.substr(0, text.find_last_not_of(' ') + 1);
    }
    DataFolder folder;
};

TEST_F(DebugTest, TheEnvironmentChoosesTheSink) {
    const std::pair<const char*, DebugSink> cases[] = {
        {"MONO", debugMonoWrite},      {"mono2", nullptr}, {"Log", debugLogWrite}, {"", nullptr},
        {"screen", debugConsoleWrite},
    };
    for (const auto& [value, sink] : cases) {
        debugSetOutput(nullptr);
        setenv("DEBUGACTIVE", value, 1);
        debugInitFromEnv();
        EXPECT_EQ(debugGetOutput(), sink) << value;
    }
    unsetenv("DEBUGACTIVE");
}

TEST_F(DebugTest, TheLogKeepsEveryMessageWhole) {
    EXPECT_EQ(debugPrintString("nobody listens"), -1);
    debugOpenLogFile("my.log", "w");
    EXPECT_EQ(debugGetOutput(), nullptr);
    debugOpenLogFile("my.log", "wt");
    const std::string longText(1000, 'x');
    EXPECT_EQ(debugPrintf("%s 100%%\n", longText.c_str()), 0);
    EXPECT_EQ(debugPrintString("%s%n"), 0);
    EXPECT_EQ(folder.written("my.log"), longText + " 100%\n%s%n");
    debugOpenLogFile("my.log", "at");
    debugPrintString("!");
    debugSetOutput(nullptr);
    EXPECT_TRUE(folder.written("my.log").ends_with("%n!"));
    EXPECT_EQ(debugLogWrite("late"), 0);
}

TEST_F(DebugTest, TheMonoScreenMovesItsCursorAndScrolls) {
    debugUseMono();
    debugPrintString("\ta\tb\rc\b\bd\nlast");
    EXPECT_EQ(row(0), "da   b");
    debugPrintString("\r" + std::string(81, 'x'));
    EXPECT_EQ(row(2), "x");
    for (int i = 0; i < 23; ++i) debugPrintString("\n");
    EXPECT_EQ(row(0), std::string(80, 'x'));
    EXPECT_EQ(row(1), "x");
    EXPECT_EQ(debugClearScreen(), 0);
    EXPECT_EQ(row(0), "");
}

}  // namespace
