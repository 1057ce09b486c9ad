#include "game/screen/screenstart.h"
#include "game/script/interpret.h"
#include "tests/game/screen/layer.h"
#include "tests/support/script.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class NamedButtons : public ScreenLayer {
protected:
    NamedButtons() { open("w"); }
    void listen(std::string_view name) {
        EXPECT_EQ(
            nwinSetButtonCallback(
                name, [this](int value, int event) { heard.push_back(value * 10 + event); }, 1),
            1);
    }
    void click() {
        mouse(15, 15, true);
        mouse(15, 15, false);
    }

    std::vector<int> heard;
};

}  // namespace

TEST_F(NamedButtons, TellEventsToTheirCallback) {
    EXPECT_EQ(nwinAddButton("ok", 10, 10, 30, 20, {}), 1);
    listen("OK");
    mouse(15, 15);
    click();
    mouse(80, 80);
    EXPECT_THAT(heard, ElementsAre(12, 10, 11, 13));
    heard.clear();
    nwinEnableButton("ok", 0);
    mouse(15, 15);
    click();
    EXPECT_THAT(heard, IsEmpty());
    nwinEnableButton("ok", 1);
    click();
    EXPECT_THAT(heard, ElementsAre(10, 11));
}

TEST_F(NamedButtons, AddingAgainReplacesAndOutsideOnesKeepTheirName) {
    nwinAddButton("a", 0, 0, 10, 10, {});
    nwinAddButton("b", 20, 0, 10, 10, {});
    nwinAddButton("A", 40, 0, 10, 10, {});
    EXPECT_EQ(nwinCurrentWindow()->buttons.size(), 2u);
    EXPECT_EQ(winsysFindButton(nwinFindButton("a"))->rect.x1, 40);
    EXPECT_EQ(nwinAddButton("far", 90, 0, 20, 10, {}), 0);
    EXPECT_EQ(nwinAddButton("flat", 0, 0, -3, 10, {}), 0);
    EXPECT_EQ(nwinSetButtonText("far", "Far away"), 1);
    EXPECT_EQ(nwinSetButtonFlag("flat", 4), 1);
    EXPECT_EQ(nwinFindButton("far"), -1);
    EXPECT_EQ(nwinDeleteButton("b"), 1);
    EXPECT_EQ(nwinDeleteButton("b"), 0);
    EXPECT_EQ(nwinDeleteAllButtons(), 1);
    EXPECT_TRUE(winsysWindowFind(nwinGetWbxId())->buttons.empty());
    for (int size = 1; size < 9; ++size) nwinAddButton("tiny", 0, 0, size, 9 - size, {});
}

TEST_F(NamedButtons, LabelsMoveWithThePressedPicture) {
    nwinAddButton("ok", 0, 0, 40, 20, {});
    const NamedButton& button = *nwinGetButton("ok");
    const std::vector<uint8_t> plain = button.upImage, sunken = button.downImage;
    nwinSetTextFlags(textNoBackground);
    EXPECT_EQ(nwinSetButtonText("ok", "Go"), 1);
    const auto corner = [](const std::vector<uint8_t>& now, const std::vector<uint8_t>& before) {
        for (size_t i = 0; i < now.size(); ++i)
            if (now[i] != before[i]) return std::pair(i % 40, i / 40);
        return std::pair<size_t, size_t>();
    };
    EXPECT_EQ(corner(button.upImage, plain), std::pair(size_t{13}, size_t{5}));
    EXPECT_EQ(corner(button.downImage, sunken), std::pair(size_t{14}, size_t{7}));
    EXPECT_EQ(at(13, 5), white) << "and the window shows it";
}

TEST_F(NamedButtons, TransparentButtonsAreHitWhereTheyArePainted) {
    nwinAddButton("t", 10, 10, 20, 20, ButtonFlag::transparent);
    listen("t");
    mouse(15, 15);
    EXPECT_THAT(heard, IsEmpty());
    const std::vector<uint8_t> half{0, 5};
    nwinSetButtonImages("t", half.data(), half.data(), nullptr, 2, 1, 2);
    mouse(16, 15);
    EXPECT_THAT(heard, IsEmpty());
    mouse(25, 15);
    EXPECT_THAT(heard, ElementsAre(12));
}

TEST_F(NamedButtons, AFlagLetsTheWindowShowThroughTheirPictures) {
    const std::vector<uint8_t> half{0, white};
    for (const bool flagFirst : {true, false}) {
        nwinDeleteAllButtons();
        nwinFill(1, 0, 0);
        const int red = at(50, 50);
        nwinAddButton("t", 10, 10, 20, 20, {});
        if (flagFirst) nwinSetButtonFlag("t", namedButtonTransparent);
        nwinSetButtonImages("t", nullptr, half.data(), nullptr, 2, 1, 2);
        if (!flagFirst) nwinSetButtonFlag("t", namedButtonTransparent);
        click();
        EXPECT_EQ(at(15, 15), red) << flagFirst;
        EXPECT_EQ(at(25, 15), white) << flagFirst;
        if (flagFirst) continue;
        nwinResize("w", 0, 0, 200, 200);
        nwinSetButtonImages("t", nullptr, half.data(), nullptr, 2, 1, 2);
        EXPECT_EQ(at(30, 30), red);
        EXPECT_EQ(at(50, 30), white);
    }
}

TEST_F(NamedButtons, TheRightButtonIsToldWhenAskedFor) {
    nwinAddHotButton("area", 10, 10, 20, 20, {});
    listen("area");
    mouse(15, 15);
    mouse(15, 15, false, true);
    mouse(15, 15);
    EXPECT_THAT(heard, ElementsAre(12));
    nwinSetButtonRightCallback(
        "area", [this](int value, int event) { heard.push_back(value + event); }, 70);
    mouse(15, 15, false, true);
    mouse(15, 15);
    EXPECT_THAT(heard, ElementsAre(12, 70, 71));
}

TEST_F(NamedButtons, CallbacksMayCloseTheWindowAndOpenTheNext) {
    nwinAddButton("ok", 10, 10, 30, 20, {});
    nwinSetButtonCallback(
        "ok",
        [this](int, int event) {
            heard.push_back(event);
            if (event != eventPress) return;
            open("w");
            nwinAddButton("ok", 10, 10, 30, 20, {});
        },
        0);
    mouse(15, 15);
    click();
    EXPECT_THAT(heard, ElementsAre(eventEnter, eventPress));
}

TEST_F(NamedButtons, ScriptsHearOfThemUntilTheyDie) {
    scriptTestStart();
    Script script(
        "var presses  var releases  proc main { wait 100000 }"
        " proc pressed { presses = presses + 1 }  proc released { releases = releases + 1 }");
    nwinAddButton("ok", 10, 10, 30, 20, {});
    listen("ok");
    nwinSetButtonProc("ok", script, 0, 0, script.number("pressed"), script.number("released"));
    const auto run = [] {
        for (int i = 0; i < 20; ++i) interpretRunAll();
    };
    mouse(15, 15);
    click();
    run();
    EXPECT_EQ(script.global(0), 1) << scriptOutput();
    EXPECT_EQ(script.global(1), 1);
    nwinOnProgramKill(script);
    click();
    run();
    EXPECT_EQ(script.global(0), 1);
    EXPECT_THAT(heard, ElementsAre(12, 10, 11, 10, 11));
    interpretFreeAll();
}
