// Scroll bars and lists.
#include "game/screen/editkeys.h"
#include "game/screen/listdevice.h"
#include "game/screen/sheet.h"
#include "tests/game/screen/layer.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Upright, with 90 pixels of travel from y 20 on, and positions from 0 to 30.
class ScrollBar : public ScreenLayer {
protected:
    ScrollBar() {
        open("bar", {0, 0, 199, 199});
        const std::vector<uint8_t> normal(100, 5), pressed(100, 6), thumb(100, 7);
        scrollDevSetRect(bar, 10, 20, 10, 100);
        scrollDevSetFlags(bar, scrollVertical);
        scrollDevSetUpArrow(bar, normal.data(), pressed.data(), 10, 10, 10, 10, 10);
        scrollDevSetDownArrow(bar, normal.data(), pressed.data(), 10, 120, 10, 10, 10);
        scrollDevSetThumb(bar, thumb.data(), 10, 10, 10);
        scrollDevSetRange(bar, 30, 5);
        scrollDevSetPos(bar, 0);
        scrollDevSetCallbacks(bar, [this](int position) { told.push_back(position); }, {}, {});
    }
    void pass(int y, bool down, uint32_t milliseconds = 16) {
        sleepMilliseconds(milliseconds);
        mouse(15, y, down);
        scrollDevMouse(bar);
    }

    ScrollDevicePtr bar = scrollDevNew();
    std::vector<int> told;
};

TEST_F(ScrollBar, HeldArrowStepsOnceThenRepeatsWhileThePointerIsOnIt) {
    pass(125, true);
    pass(125, true, 450);
    EXPECT_THAT(told, ElementsAre(1));
    EXPECT_EQ(at(15, 125), 6);
    pass(125, true, 60);
    pass(125, true, 30);
    pass(125, true, 40);
    EXPECT_THAT(told, ElementsAre(1, 2, 3));
    pass(150, true, 100);
    EXPECT_EQ(told.size(), 3u);
    EXPECT_EQ(at(15, 125), 5);
}

TEST_F(ScrollBar, TrackPagesUntilTheThumbIsUnderThePointer) {
    for (int i = 0; i < 8; ++i) pass(55, true, 300);
    EXPECT_THAT(told, ElementsAre(5, 10));
    EXPECT_EQ(at(15, 50), 7);
}

TEST_F(ScrollBar, NarrowThumbIsAlsoGrabbedBesideIt) {
    const std::vector<uint8_t> thumb(50, 7);
    scrollDevSetThumb(bar, thumb.data(), 10, 5, 10);
    scrollDevSetPos(bar, 10);
    told.clear();
    for (const int y : {59, 20}) pass(y, true);  // it reaches from 51 to 55
    EXPECT_THAT(told, ElementsAre(0));
}

TEST_F(ScrollBar, DraggedThumbSnapsAndStopsAtTheLimits) {
    scrollDevSetLimits(bar, -1, 20);
    for (const int y : {24, 55, 190, 2}) pass(y, true);
    EXPECT_THAT(told, ElementsAre(10, 20, 0));
    EXPECT_TRUE(scrollDevThumbHeld(bar));
    pass(2, false);
    pass(2, false);
    EXPECT_FALSE(scrollDevIsHeld(bar));
}

TEST_F(ScrollBar, ThumbEndsWhereTheMouseLetsItGo) {
    pass(24, true);
    pass(55, false);
    EXPECT_THAT(told, ElementsAre(10));
}

TEST_F(ScrollBar, TakesOnlyTheKeysThatItIsGiven) {
    const auto key = [&](int code, int accepted) {
        sleepMilliseconds(100);
        scrollDevKey(bar, code, accepted);
    };
    key(editDown, devicePageKeys);
    key(editRight, deviceArrowKeys);
    EXPECT_THAT(told, IsEmpty());
    key(editPageDown, devicePageKeys);
    key(editPageDown, devicePageKeys);  // too early for a repeat
    key(editEnd, deviceHomeEnd);        // while another is held
    key(-1, 0);
    key(editEnd, deviceHomeEnd);
    EXPECT_THAT(told, ElementsAre(5, 30));
}

TEST_F(ScrollBar, WithoutRangeTheThumbStandsAtTheStart) {
    scrollDevSetRange(bar, 0, 5);
    scrollDevDraw(bar);
    EXPECT_EQ(at(15, 20), 7);
    pass(125, true);
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(ScrollBar, CallbackMayFreeIt) {
    scrollDevSetCallbacks(bar, [this](int) { bar.reset(); }, {}, {});
    pass(125, true);
    EXPECT_EQ(scrollDevCurrent(), nullptr);
}

// Three lines of ten pixels, and ten letters wide.
class List : public ScreenLayer {
protected:
    List() {
        open("list");
        listDevSetRect(list, 0, 0, 60, 30);
        listDevSetItems(list, items, 0, 2, 9, white);
        listDevSetCallbacks(list, note("select"), {}, {});
        listDevSetActivateCb(list, note("commit"));
        listDevSetCursorCb(list, note("double"));
        listDevSetScrollCb(list, note("top"));
        listDevSetDrawDoneCb(list, [this] { told.emplace_back("outside"); });
    }
    ListCallback note(const std::string& what) {
        return [=, this](int item) { told.push_back(what + ' ' + std::to_string(item)); };
    }
    void click(int y, uint32_t after) {
        sleepMilliseconds(after);
        for (const bool down : {true, false, false}) {
            mouse(5, y, down);
            listDevMouse(list);
        }
    }
    void type(std::string_view letters) {
        for (const char letter : letters) listDevKey(list, letter, deviceSearch);
    }
    void pause() {
        sleepMilliseconds(1001);
        listDevKey(list, -1, 0);
    }

    std::vector<std::string> items{"Anvil", "B", "Bell", "Brass", "Crane", "Dromery"}, told;
    ListDevicePtr list = listDevNew();
};

TEST_F(List, ClicksSelectAndOnlyQuickOnesAreDouble) {
    listDevDraw(list);  // its top is still -1
    EXPECT_EQ(at(0, 0), 9);
    click(12, 0);
    EXPECT_EQ(at(0, 10), white);
    click(12, 250);
    click(12, 100);
    click(60, 0);
    EXPECT_THAT(told, ElementsAre("select 1", "double 1", "outside"));
}

TEST_F(List, TypingSearchesAndAPauseCommits) {
    listDevSetTop(list, 0);
    type("bR");
    pause();
    EXPECT_THAT(told, ElementsAre("select 1", "top 1", "select 3", "commit 3"));
    type("ara");  // "Brass" has the second letter, but not the first
    EXPECT_EQ(listDevGetSelected(list), 0);
}

TEST_F(List, SelectionIsScrolledIntoViewBeforeAnythingWasDrawn) {
    EXPECT_TRUE(listDevSelect(list, 5));
    EXPECT_EQ(listDevGetTop(list), 3);
    EXPECT_FALSE(listDevKey(list, editDown, deviceArrowKeys));
    listDevKey(list, -1, 0);
    EXPECT_TRUE(listDevKey(list, editUp, deviceArrowKeys));
    EXPECT_FALSE(listDevSelect(list, 6));
    EXPECT_EQ(listDevGetSelected(list), 4);
}

TEST_F(List, WrappedItemsTakeTheRoomOfTheirLines) {
    EXPECT_EQ(listDevMaxTop(list), 3);
    items[4] = "Crane and another";
    listDevSetFlags(list, listWrapped);
    EXPECT_EQ(listDevItemLines(list, 4), 2);
    EXPECT_EQ(listDevMaxTop(list), 2);
    listDevSetTop(list, 4);
    click(12, 0);
    click(20, 0);
    EXPECT_THAT(told, ElementsAre("select 4", "select 5"));
}

TEST_F(ScreenLayer, ColumnOfButtonsIsCutOnlyFromWithinItsSheet) {
    open("column", {0, 0, 639, 479});
    ImageRec sheet;
    sheet.width = 113;
    sheet.height = 31;  // a row short for the picture of a button that is up
    sheet.pixels.assign(113 * 31, 77);
    const std::vector<std::string> names{"a", "b", "c"};
    stationButtonColumnFixed(names, 10, 20, sheet, {}, ButtonFlag::twoState);
    EXPECT_EQ(nwinGetButton("a")->downImage[0], 77);
    EXPECT_NE(nwinGetButton("a")->upImage[0], 77);
    const NamedButton& back = *nwinGetButton("Back");
    EXPECT_EQ(std::tuple(back.x, back.y, back.callbackValue), std::tuple(127, 34, 89));
}

}  // namespace
