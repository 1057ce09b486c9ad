#include "game/frontend/screenblit.h"
#include "game/screen/screenstart.h"
#include "tests/game/screen/layer.h"

#include <cmath>

namespace {

using testing::ElementsAre;

using NamedWindows = ScreenLayer;

}  // namespace

TEST_F(NamedWindows, ANewWindowTakesTheSlotOfItsNamesake) {
    std::vector<std::string> closed;
    nwinSetHooks({.close = [&](int, std::string_view name) { closed.emplace_back(name); }});
    EXPECT_EQ(open("first"), 0);
    EXPECT_EQ(open("Second"), 1);
    nwinDelete("first");
    EXPECT_EQ(open("SECOND"), 1);
    EXPECT_THAT(closed, ElementsAre("first", "Second"));
    for (int i = 0; i < 15; ++i) EXPECT_NE(open("w" + std::to_string(i)), -1);
    EXPECT_EQ(nwinCreate("one too many", 0, 0, 10, 10, 0, {}), -1);
    EXPECT_TRUE(nwinExists("w14"));
    EXPECT_EQ(winsysWindowCount(), 17);
}

TEST_F(NamedWindows, AWindowThatCantBeMadeLeavesItsSlotFree) {
    EXPECT_EQ(nwinCreate("huge", 0, 0, 10000, 10, 0, {}), -1);
    EXPECT_FALSE(nwinExists("huge"));
    open("small");
    EXPECT_EQ(nwinResize("small", 0, 0, 0, 10), -1);
    EXPECT_EQ(nwinScale("small", 0, 0, 10000, 10), -1);
    EXPECT_EQ(nwinGetWidth(), 100);
    EXPECT_EQ(nwinResize("none", 0, 0, 10, 10), -1);
}

TEST_F(NamedWindows, HooksChangeFlagsAndHearOfSelections) {
    std::vector<int> selected;
    nwinSetHooks({.create =
                      [](int, std::string_view, WindowFlags& flags) {
                          EXPECT_EQ(flags.word(), 0x101u);
                          flags = WindowFlag::neverRaised;
                      },
                  .select = [&](int index, NamedWindow&) { selected.push_back(index); }});
    nwinSetHooks({});
    open("a");
    EXPECT_EQ(winsysWindowFind(nwinGetWbxId())->flags.word(), 2u);
    open("b");
    EXPECT_EQ(nwinSelectByName("B"), 1);
    EXPECT_EQ(nwinSelectByName("A"), 0);
    EXPECT_EQ(nwinSelectByName("c"), -1);
    EXPECT_EQ(nwinSelect(7), 0);
    EXPECT_THAT(selected, ElementsAre(0, 1, 0));
}

TEST_F(NamedWindows, SelectionsComeBack) {
    for (const char* name : {"a", "b", "c"}) open(name);
    nwinSelectByName("a");
    EXPECT_EQ(nwinPushSelect("b"), 1);
    EXPECT_EQ(nwinPushSelect("none"), -1);
    EXPECT_EQ(nwinPushSelect("c"), 2);
    EXPECT_EQ(nwinPushSelect("a"), 0);
    EXPECT_EQ(nwinPushSelect("b"), 1) << "a is on the stack already and moves to its top";
    nwinDelete("c");
    open("d");
    open("c");
    EXPECT_EQ(nwinPopSelect(), 0);
    EXPECT_STREQ(nwinGetName(), "a");
    nwinDelete("a");
    EXPECT_EQ(nwinGetName(), nullptr);
    EXPECT_EQ(nwinFill(1, 1, 1), 0);
    EXPECT_EQ(nwinPopSelect(), 2) << "the window that has the slot now";
    EXPECT_EQ(nwinPopSelect(), 1);
    EXPECT_EQ(nwinPopSelect(), -1);
    EXPECT_STREQ(nwinGetName(), "b");
}

TEST_F(NamedWindows, ScalingKeepsTheDesignsUnits) {
    open("screen", {10, 10, 109, 59});
    nwinFillRect(50, 0, 50, 50, 1, 1, 1);
    nwinAddButton("ok", 10, 10, 20, 10, {});
    nwinRegionBegin(4);
    nwinRegionAddRect(10, 10, 20, 20, 1);
    nwinRegionSetName("area");
    nwinRegionEnd();
    ASSERT_EQ(nwinScale("screen", 20, 20, 200, 100), 0);
    EXPECT_EQ(at(99, 99), black);
    EXPECT_EQ(at(100, 0), white);
    EXPECT_EQ(nwinGetButton("ok")->width, 40);
    EXPECT_EQ(winsysButtonGetWindow(nwinFindButton("ok")), nwinGetWbxId());
    EXPECT_TRUE(regionContainsPoint(nwinGetRegion("area"), 38, 38));
    nwinFill(0, 0, 0);
    nwinFillRect(10, 10, 5, 5, 1, 1, 1);
    EXPECT_EQ(std::vector({at(19, 20), at(20, 20), at(29, 29), at(30, 29)}),
              std::vector({black, white, white, black}));
    nwinScale("screen", 0, 0, 400, 400);
    EXPECT_EQ(nwinCurrentWindow()->scaleX, 4);
    EXPECT_EQ(nwinCurrentWindow()->scaleY, 8);
}

TEST_F(NamedWindows, ColoursOutsideTheirRangeAreBroughtIntoIt) {
    open("w");
    nwinFill(7, 1e30f, 2);
    EXPECT_EQ(at(0, 0), white);
    nwinFill(-1, std::nanf(""), -0.5f);
    EXPECT_EQ(at(0, 0), black);
}

TEST_F(NamedWindows, StartingTellsWhyItFails) {
    winsysExit();
    const auto failing = [&](int mode) {
        try {
            nwinStartVideo(mode, {});
            return 0;
        } catch (const ProcessExit& exit) {
            return exit.code;
        }
    };
    EXPECT_EQ(failing(2), 1);
    EXPECT_EQ(system.process.errors.back(),
              "Test: Error initializing hardware D3D video mode 640x240\n");
    EXPECT_EQ(failing(7), 0);
    EXPECT_EQ(nwinScreenWidth(), 800);
    EXPECT_EQ(nwinGetTextFlags(), textShadow | textNoBackground);
    EXPECT_EQ(failing(7), 1);
    EXPECT_EQ(system.process.errors.back(), "Test: Attempt to initialize window system twice\n");

    std::vector<std::string> closed;
    nwinSetHooks({.close = [&](int, std::string_view name) { closed.emplace_back(name); }});
    open("a");
    open("b");
    nwinShutdown();
    EXPECT_THAT(closed, ElementsAre("a", "b"));
    EXPECT_FALSE(winsysIsRunning());
}
